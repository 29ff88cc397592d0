/*
 * Plays back a given buffer as if it were random. Init sets the data, and every draw moves
 * m_nPosition forward through GetBuf.
 */
#include "rng/fixed_data.h"

#include <string.h>

using namespace velkor;

CTestRand::CTestRand(unsigned algId) : m_uAlgId(algId) {}

int CTestRand::Init(const void* data, std::size_t len) {
    // Without data the call succeeds and keeps the present buffer and position.
    if (!data || len == 0)
        return Ok;
    m_data = SecureBuffer(data, len);
    m_nPosition = 0;
    return Ok;
}

int CTestRand::Destroy() {
    delete this;
    return Ok;
}

int CTestRand::GetBuf(void* out, std::size_t len) {
    // All or nothing: with 2 bytes left, a request for 3 fails and uses up none.
    if (len > m_data.size() - m_nPosition)
        return ErrBadLength;
    if (len > 0)
        memcpy(out, m_data.data() + m_nPosition, len);
    m_nPosition += len;
    return Ok;
}

unsigned char CTestRand::GetByte() {
    unsigned char byte = 0;
    return GetBuf(&byte, 1) == Ok ? byte : 0;
}

// Uses up a whole byte for one bit.
bool CTestRand::GetBit() { return GetByte() & 1; }

CTestRand::~CTestRand() = default;
int CTestRand::IsInit() { return Ok; }
unsigned CTestRand::GetAlgId() const { return m_uAlgId; }
std::size_t CTestRand::GetBlockSize() const { return 0; }
std::size_t CTestRand::GetKeySize() const { return 0; }
std::size_t CTestRand::GetSpecParamCount() const { return 0; }
int CTestRand::SetSpecParam(unsigned, const void*, std::size_t, unsigned) { return Ok; }
