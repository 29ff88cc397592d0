#pragma once

#include <cstddef>

#include "cipher/dstu7624_tables.h"
#include "cipher/modes.h"

/// The keystream generator of DSTU 8845:2019 ("Strumok"): a shift register of sixteen words over GF(2^64) and
/// two words of a state machine, with one column of the DSTU 7624 layers as its nonlinear step.
template <unsigned bits>
class TDSTU88452019 : public TMemAligner<16> {
public:
    static constexpr std::size_t blockSize = 128;
    static constexpr std::size_t ivSize = 32;
    static constexpr velkor::KeyBits keyBits{256, 512, 256}; ///< of the family; setKey takes bits alone
    static constexpr unsigned specParamCount = 2;

    TDSTU88452019() = default;
    TDSTU88452019(const TDSTU88452019&) = default;
    TDSTU88452019& operator=(const TDSTU88452019&) = default;
    ~TDSTU88452019() { clear(); }

    std::size_t keySize() const { return sizeof m_key; }
    /// A keystream that is under way goes on until the next init.
    int setKey(const void* key, std::size_t keyLength);
    void clear();
    /// Without an IV a new key starts with an IV of zeros, and the state of an old one is stirred once more.
    int init(const void* iv, std::size_t len);
    void crypt(void* out, const void* in, std::size_t nBlocks);

    /// The 32 clocks of the initialisation over the state as it is.
    void next_state_init();

    /// 0: S-boxes, 1: matrix, both in force from the next setKey.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags);
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) const { return velkor::ErrNotSupported; }

private:
    using Word = unsigned long;

    struct State {
        Word cells[16], r1, r2;
    };

    void start(const void* iv);

    velkor::Dstu7624Layers m_layers, m_nextLayers;
    State m_state = {};
    Word m_key[bits / 64] = {};
    bool m_running = false; ///< m_state comes from a key
    bool m_newKey = false;  ///< m_key has not been used yet
};

using CDSTU8845_256 = TDSTU88452019<256>;
using CDSTU8845_512 = TDSTU88452019<512>;

extern template class TDSTU88452019<256>;
extern template class TDSTU88452019<512>;

namespace velkor {

template <class Core>
class T_DSTU8845 final : public ModeOver<Core, NoRegisters> {
    using Base = ModeOver<Core, NoRegisters>;

public:
    T_DSTU8845() : Base({Core::blockSize, Core::ivSize, Ending::stream}) {}
    int init(const void* iv, std::size_t len) override { return this->m_core.init(iv, len); }

protected:
    void encrypt(void* out, const void* in, std::size_t n) override { this->m_core.crypt(out, in, n); }
};

} // namespace velkor
