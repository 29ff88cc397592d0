#pragma once

#include <velkor/kdf.h>

#include "common/bytes.h"
#include "common/check.h"
#include "common/object.h"
#include "hash/gost34311.h"
#include "hash/pieces.h"

namespace velkor {

/// What the derivation objects share. H is a hash core, or HMAC over one.
template <class H, unsigned paramCount>
class KdfObject : public IdentifiedObject<IKDF> {
public:
    static constexpr unsigned SPEC_PARAMS_COUNT = paramCount;
    /// S-boxes of a national hash, and the matrix of DSTU 7564. The other parameters of GOST are its state.
    static constexpr unsigned tableCount = H::specParamCount > 2 ? 1 : H::specParamCount;

    std::size_t GetSpecParamCount() const final { return paramCount; }
    std::size_t GetMaxIVSize() const final { return H::maxIVSize; }

protected:
    using IdentifiedObject::IdentifiedObject;

    static const void* checkParam(unsigned nParam, const void* pParam, std::size_t size) {
        check(nParam < SPEC_PARAMS_COUNT, "nParam < SPEC_PARAMS_COUNT");
        return checkBuffer(pParam, size, "pParam != nullptr");
    }

    int setTable(unsigned table, const void* pParam, std::size_t size, unsigned flags) {
        if constexpr (tableCount > 0)
            if (table < tableCount && size > 0)
                return m_hash.SetSpecParam(table, pParam, size, flags);
        return ErrBadParamValue;
    }

    static int setCount(std::uint32_t& count, const void* pParam, std::size_t size) {
        if (size != sizeof count)
            return ErrBadParamValue;
        count = load<std::uint32_t>(pParam);
        return Ok;
    }

    /// The start value, which only GOST 34.311-95 uses.
    int setStart(const void* pParam, std::size_t size) {
        if (size != H::maxIVSize)
            return ErrBadParamValue;
        m_start = SecureBuffer(pParam, size);
        return Ok;
    }

    /// The digest of a message by core, a copy of m_hash.
    void hash(H& core, void* out, Message message) const {
        if constexpr (requires { core.Init(m_start.data(), m_start.size()); })
            core.Init(m_start.data(), m_start.size());
        else
            core.Reset();
        finish(core, out, message);
    }

    /// Holds the tables alone. Each derivation works on a copy, which wipes the secret and the key it has
    /// seen.
    H m_hash;

private:
    SecureBuffer m_start;
};

} // namespace velkor
