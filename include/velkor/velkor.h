#pragma once

#include <velkor/algorithm.h>
#include <velkor/hash.h>
#include <velkor/random.h>
#include <velkor/status.h>
