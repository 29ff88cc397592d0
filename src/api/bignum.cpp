/*
 * Makes big-number objects whose storage is a register of fixed size inside the object, picked by
 * the requested bit count.
 */
#include <velkor/bignum.h>

#include <utility>

#include "bignum/register.h"
#include "ring/number.h"

using namespace velkor;

template <std::size_t N>
class VELKOR_API CBigNum final : public Number {
public:
    CBigNum() : Number(m_reg.limb, m_reg.value, m_reg.size) {}

private:
    TBigReg<N> m_reg = {};
};

int createBigNum(std::size_t bits, IBigNum** ppNumber) {
    if (!ppNumber)
        return ErrNullPointer;
    *ppNumber = nullptr;
    int code = ErrBadKeySize;
    // The fold stops at the first register with exactly the wanted limb count: 4 limbs pick 256
    // bits, while 9 match nothing and ErrBadKeySize stands.
    auto tryAll = [&]<std::size_t... N>(std::index_sequence<N...>) {
        (void)((limbsFor(bits) == N / 64 && (code = create<CBigNum<N>>(ppNumber), true)) || ...);
    };
    tryAll(std::index_sequence<64, 128, 192, 256, 320, 384, 448, 512, 1024, 1536, 2048, 3072, 3584, 3840,
                               4096, 7168, 8192, 15360, 16384>());
    return code;
}
