/*
 * Supplies SHA-1's start values and its step for one block, which updates m_state through
 * velkor::compress.
 */
#include "hash/sha.h"

const std::uint32_t CSHA160::arIV[5] = {start[0], start[1], start[2], start[3], start[4]};

CSHA160::CSHA160() = default;

CSHA160::~CSHA160() = default;

const std::uint32_t* CSHA160::IV() const { return arIV; }

void CSHA160::Transform(const unsigned char* block) { velkor::compress(m_state, block, 1); }
