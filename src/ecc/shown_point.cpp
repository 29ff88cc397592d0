#include "ecc/shown_point.h"

velkor::ForkLock& velkor::shownPointsLock = *new ForkLock;
