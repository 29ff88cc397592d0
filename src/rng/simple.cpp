/*
 * Fills buffers from the C library's rand under two locks, one for the sequence that all objects
 * share and one for the object. Init reseeds that sequence for everyone, and GetBit and GetByte
 * both draw through GetBuf. The locks are taken in the same order everywhere, as the reverse could
 * deadlock.
 */
#include "rng/simple.h"

#include <algorithm>
#include <ctime>

#include "common/fork_lock.h"

namespace {

/// Taken before the mutex of an object, so that a new process finds that open, too.
velkor::ForkLock& sequenceLock = *new velkor::ForkLock;

} // namespace

CSimpleRand::CSimpleRand(unsigned algId) : m_uAlgId(algId) {}

int CSimpleRand::Init(const void* data, std::size_t len) {
    const std::lock_guard sequence(sequenceLock);
    const std::lock_guard own(m_mutex);
    // Bytes that data does not supply stay zero: 01 02 gives the seed 0x0201, and length 0 with a
    // non-null pointer gives 0.
    unsigned seed = 0;
    if (data)
        memcpy(&seed, data, std::min(len, sizeof seed));
    else
        seed = unsigned(time(nullptr));
    srand(seed);
    return velkor::Ok;
}

int CSimpleRand::Destroy() {
    // The object must come from new, and nothing may touch it after this call.
    delete this;
    return velkor::Ok;
}

unsigned char CSimpleRand::GetByte() {
    unsigned char byte;
    GetBuf(&byte, 1);
    return byte;
}

bool CSimpleRand::GetBit() { return GetByte() & 1; }

int CSimpleRand::GetBuf(void* out, std::size_t len) {
    const std::lock_guard sequence(sequenceLock);
    const std::lock_guard own(m_mutex);
    auto to = static_cast<unsigned char*>(out);
    // With a null buffer nothing is drawn, yet the result is Ok.
    for (std::size_t i = 0; to && i < len; ++i)
        to[i] = static_cast<unsigned char>(rand());
    return velkor::Ok;
}

CSimpleRand::~CSimpleRand() = default;
// No Init is needed, since rand without srand runs as if seeded with 1.
int CSimpleRand::IsInit() { return velkor::Ok; }
unsigned CSimpleRand::GetAlgId() const { return m_uAlgId; }
std::size_t CSimpleRand::GetBlockSize() const { return 0; }
std::size_t CSimpleRand::GetKeySize() const { return 0; }
std::size_t CSimpleRand::GetSpecParamCount() const { return 0; }
int CSimpleRand::SetSpecParam(unsigned, const void*, std::size_t, unsigned) { return velkor::Ok; }
