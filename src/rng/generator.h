#pragma once

#include <algorithm>

#include "common/bytes.h"
#include "common/fork_lock.h"
#include "common/stack.h"
#include "rng/entropy.h"
#include "rng/process_mark.h"
#include "rng/source.h"

/// The generator object over a mechanism (hash_drbg.h tells its shape). Any number of threads may draw from
/// it.
template <class Drbg, class Seeder = COSRandomize>
class TRNG final : public velkor::RandomSource {
public:
    using drbg_t = Drbg;
    static constexpr unsigned SPEC_PARAMS_COUNT = Drbg::specParamCount;

    using RandomSource::RandomSource;

    std::size_t GetBlockSize() const override { return Drbg::blockSize; }
    std::size_t GetKeySize() const override { return Drbg::keyBits; }
    std::size_t GetSpecParamCount() const override { return SPEC_PARAMS_COUNT; }

    /// 5: requests between two reseedings, up to 2^48; 6: largest request, up to 65536 (both 8 bytes). The
    /// others are the mechanism's.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override {
        using namespace velkor;
        check(nParam < SPEC_PARAMS_COUNT, "nParam < drbg_t::SPEC_PARAMS_COUNT");
        pParam = checkBuffer(pParam, len, "pParam != nullptr");
        std::lock_guard lock(m_mutex);
        if (nParam < 5) {
            forgetOutput(); // what comes next is to depend on the new value
            return m_drbg.SetSpecParam(nParam, pParam, len, flags);
        }
        if (len != 8)
            return ErrBadLength;
        const auto value = load<std::uint64_t>(pParam);
        if (value > (nParam == 5 ? maxInterval : maxRequest))
            return ErrBadParamValue;
        if (nParam == 5) // longer requests than the largest are served all the same
            m_nReseedInterval = value;
        return Ok;
    }

private:
    static constexpr std::uint64_t maxInterval = std::uint64_t(1) << 48;
    static constexpr std::uint64_t maxRequest = 65536;

    int seed(const void* data, std::size_t len) override {
        std::lock_guard lock(m_mutex);
        const int code = velkor::sealed([&] { return m_drbg.instantiate(m_seeder, data, len); });
        if (code == velkor::Ok)
            seeded();
        return code;
    }

    int draw(unsigned char* out, std::size_t len) override {
        std::lock_guard lock(m_mutex);
        // A forked process holds a copy of this state: it must not repeat what the other one draws.
        if (m_nRequests >= m_nReseedInterval || m_nProcess != velkor::processMark()) {
            const int code = velkor::sealed([&] { return m_drbg.reseed(m_seeder); });
            if (code != velkor::Ok)
                return code;
            seeded();
        } else {
            ++m_nRequests;
        }
        serve(out, len);
        return velkor::Ok;
    }

    void generate(unsigned char* out, std::size_t len) {
        velkor::sealed([&] { m_drbg.generate(out, len); });
    }

    void forgetOutput() {
        velkor::wipe(m_output);
        m_nLeft = 0;
    }

    void seeded() {
        forgetOutput();
        m_nRequests = 1;
        m_nProcess = velkor::processMark();
    }

    /// Hands out what is at hand, then makes more. No byte stays after it was handed out.
    void serve(unsigned char* out, std::size_t len) {
        while (len > 0) {
            std::size_t n = std::min(len, m_nLeft);
            unsigned char* const next = m_output + sizeof m_output - m_nLeft;
            memcpy(out, next, n);
            velkor::wipe(next, n);
            m_nLeft -= n;
            if (len - n >= sizeof m_output) {
                const std::size_t whole = std::min<std::size_t>(len - n, maxRequest);
                generate(out + n, whole);
                n += whole;
            } else if (len > n) {
                generate(m_output, sizeof m_output);
                m_nLeft = sizeof m_output;
            }
            out += n;
            len -= n;
        }
    }

    velkor::ForkLock m_mutex;
    Seeder m_seeder;
    Drbg m_drbg;
    std::uint64_t m_nReseedInterval = maxInterval;
    std::uint64_t m_nRequests = 0; ///< since the last seeding
    std::uint64_t m_nProcess = 0;  ///< where that was
    std::size_t m_nLeft = 0;
    unsigned char m_output[Drbg::batch] = {}; ///< the last m_nLeft bytes are still to be handed out
};
