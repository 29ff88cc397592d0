#pragma once

#include <algorithm>

#include "common/object.h"

/// The object behind IHash and IKeyedDigest: the order of calls, the checks on arguments and the return
/// codes, around a core that does the computing.
template <class Core, class Interface>
class TMsgDigest : public velkor::IdentifiedObject<Interface> {
protected:
    /// MACs: nothing is absorbed without a key, and nothing but a finished tag is shown or compared. A hash
    /// shows its running value, too.
    static constexpr bool keyed = requires(Core & core, const void* key) { core.SetKey(key, 0); };

public:
    std::size_t GetSpecParamCount() const final { return Core::specParamCount; }
    std::size_t GetBlockSize() const final { return Core::blockSize; }
    std::size_t GetDigestSize() const final { return Core::digestSize; }
    std::size_t GetMaxIVSize() const final { return Core::maxIVSize; }

    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) final {
        if constexpr (Core::specParamCount > 0) {
            if (nParam < Core::specParamCount)
                return pParam ? m_core.SetSpecParam(nParam, pParam, len, flags) : velkor::ErrNullPointer;
        }
        return velkor::ErrUnknownParam;
    }

    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) final {
        if constexpr (Core::specParamCount > 0) {
            if (nParam < Core::specParamCount)
                return m_core.GetSpecParam(nParam, pParam, len, flags);
        }
        return velkor::ErrUnknownParam;
    }

    int Init(const void* iv, std::size_t len) final {
        m_bReadable &= !keyed; // even if the message is refused, the last tag is not its own
        if constexpr (requires { m_core.Init(iv, len); }) {
            if (const int code = m_core.Init(iv, len); code != velkor::Ok)
                return code;
        } else {
            m_core.Reset();
        }
        m_bOpen = true;
        m_bReadable = !keyed;
        return velkor::Ok;
    }

    int Update(const void* data, std::size_t len) final {
        if (!m_bOpen)
            return velkor::ErrNotInitialised;
        if (keyed && !m_bKeyed)
            return velkor::ErrNoKey;
        if (!data && len > 0)
            return velkor::ErrNullPointer;
        if constexpr (requires { m_core.Update(data, len); })
            m_core.Update(data, len);
        else if (len > 0)
            return velkor::ErrNotOffered;
        return velkor::Ok;
    }

    int Finish() final { return FinishBits(0, 0); }

    int FinishBits(unsigned char lastByte, std::size_t nBits) final {
        const bool wasOpen = std::exchange(m_bOpen, false);
        if (nBits > 7)
            return velkor::ErrBadLength;
        if (!wasOpen)
            return velkor::ErrNotInitialised;
        if (keyed && !m_bKeyed)
            return velkor::ErrNoKey;
        const int code = m_core.FinishBits(lastByte, nBits);
        m_bReadable = code == velkor::Ok;
        return code;
    }

    int GetDigest(void* out, std::size_t len) const final {
        if (!out)
            return velkor::ErrNullPointer;
        if (!m_bReadable)
            return velkor::ErrNotInitialised;
        m_core.digest(out, std::min(len, Core::digestSize));
        return velkor::Ok;
    }

    int Verify(const void* expected, std::size_t len) const final {
        if (!expected || len == 0) // nothing to compare would pass for any message
            return velkor::ErrNullPointer;
        if (!m_bReadable)
            return velkor::ErrNotInitialised;
        unsigned char digest[Core::digestSize];
        velkor::WipeAtExit wiped(digest);
        len = std::min(len, Core::digestSize);
        m_core.digest(digest, len);
        return velkor::equalConstantTime(digest, expected, len) ? velkor::Ok : velkor::ErrVerification;
    }

protected:
    using velkor::IdentifiedObject<Interface>::IdentifiedObject;

    Core m_core;
    bool m_bKeyed = false;

private:
    bool m_bOpen = false;     ///< between Init and Finish
    bool m_bReadable = false; ///< the core holds a value to show
};
