/*
 * Creates one lock on the heap that is never deleted and hands out references to it.
 */
#include "ecc/shown_point.h"

static velkor::ForkLock& shownPoints = *new velkor::ForkLock;

velkor::ForkLock& velkor::shownPointsLock() { return shownPoints; }
