#pragma once

#include <cstddef>

#include <velkor/export.h>

/// Elliptic-curve domain parameters of the caller's choice, for createDigitalSignatureCtxEx and
/// createKASCtxEx. Fill the object, hand it to the factory, and change or destroy it when the factory has
/// returned.
///
/// Spec parameters, with the format codes of SetSpecParam:
///
///     0    bytes     p, or the field polynomial (bit i = coefficient of x^i)
///     1    bytes     order n of the base point
///     2    point     base point
///     3    integer   cofactor; 1 if not set
///     4    integer   a, in 4 bytes if negative; for curves::RFC5639_R1 bytes, as a large one needs
///     5    bytes     b
///     6    bytes     free for the caller; handed back for the same format code
///     7    integer   m; the key size if not set
///     8    integer   k1,
///     9    integer   k2 and
///     10   integer   k3 <= k2 < k1: with m they set the polynomial x^m + x^k1 + x^k2 + x^k3 + 1,
///                    or a trinomial if k2 and k3 are 0; set 7 to 10 in this order
///     11   integer   curve family, a number of velkor::curves
///
/// Use only curves that you know: one out of a message or a certificate must equal one of them. The factories
/// take any, even one on which everybody can compute the private keys. Nor do they notice a wrong order or
/// cofactor: a signature of your own that you verify shows a slip in the order, no more.
///
/// Koblitz curves (curves::SEC2_KOBLITZ) have five: 0 to 3 as above and 4 = b, an integer.
///
/// Format codes of bytes: 0 = big-endian, 1 = little-endian. Integers are little-endian and of 1 to 4 bytes;
/// their format code is not read.
///
/// Format codes of points, big-endian: 0 = x, y; 1 = 4, x, y; 2 = x with the compression bit packed in, as
/// public keys are saved in format 2; 3 = 2 or 3 for the compression bit, x; 4 = x alone, y set apart; 5 = y
/// alone; 6 = 1 or 3 by the first byte, not for x, y without one. 7 to 13 are the same, little-endian.
class VELKOR_API ICommonSystemParams {
public:
    virtual std::size_t GetKeyBitSize() const = 0;
    /// Hold a large table of multiples of the base point. Factories switch it on for curves with a stored
    /// table.
    virtual void SetPrecompute(bool precompute) = 0;
    virtual bool IsPrecompute() const = 0;
    /// 0, 1 or 4, see createDigitalSignatureCtx.
    virtual void SetParallelType(unsigned parallelType) = 0;
    virtual unsigned GetParallelType() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned format) = 0;
    /// Not offered: -1.
    virtual int GenerateSpecParam(unsigned nParam, const void* pParam, std::size_t size) = 0;
    /// Nothing to do: 0.
    virtual int Init(bool reserved) = 0;
    /// Bytes come back little-endian with format 1; the base point with 7 (x, y), 9 (packed) or 10 (2 or 3,
    /// x). Integers take 4 bytes. size: of the buffer, then of the value. There is no size query without a
    /// buffer.
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& format) const = 0;
    virtual int Destroy() = 0;

protected:
    virtual ~ICommonSystemParams() {}
};

extern "C" {
/// Makes an empty set of parameters for a signature or key-agreement scheme; algId is the identifier of the
/// scheme. For DSTU 4145 the curve family is always curves::DSTU4145. bits: a size of the family, which
/// createDigitalSignatureCtx lists. A binary field has exactly this size. A prime may be shorter if it has as
/// many 64-bit words, with x and y padded to the size. The factories refuse others with -8.
VELKOR_API int createCommonSystemParams(unsigned algId, std::size_t bits, ICommonSystemParams** ppParams);
}

/// The library's own curves. Numbers are little-endian byte strings; pPrecomp is a table of multiples of the
/// base point or null.
struct SECCommonSystemParams {
    std::size_t nKeyBitSize;
    int nA;
    const unsigned char* pB;
    std::size_t nBLen;
    unsigned nCoFactor;
    const unsigned char* pBasePointX;
    std::size_t nBasePointXLen;
    const unsigned char* pBasePointY;
    std::size_t nBasePointYLen;
    const unsigned char* pBasePointOrder;
    std::size_t nBasePointOrderLen;
    const unsigned char* pBaseModule; ///< p, or the field polynomial
    std::size_t nBaseModuleLen;
    const unsigned char* pPrecomp;
};

/// Curves whose a is not a small number.
struct SECBrCommonSystemParams {
    std::size_t nKeyBitSize;
    const unsigned char* pA;
    std::size_t nALen;
    const unsigned char* pB;
    std::size_t nBLen;
    unsigned nCoFactor;
    const unsigned char* pBasePointX;
    std::size_t nBasePointXLen;
    const unsigned char* pBasePointY;
    std::size_t nBasePointYLen;
    const unsigned char* pBasePointOrder;
    std::size_t nBasePointOrderLen;
    const unsigned char* pBaseModule;
    std::size_t nBaseModuleLen;
    const unsigned char* pPrecomp;
};

/// Koblitz curves y^2 = x^3 + b.
struct SKCCommonSystemParams {
    std::size_t nKeyBitSize;
    unsigned nB;
    unsigned nCoFactor;
    const unsigned char* pBasePointX;
    std::size_t nBasePointXLen;
    const unsigned char* pBasePointY;
    std::size_t nBasePointYLen;
    const unsigned char* pBasePointOrder;
    std::size_t nBasePointOrderLen;
    const unsigned char* pBaseModule;
    std::size_t nBaseModuleLen;
    const unsigned char* pPrecomp;
};

/// Edwards curves x^2 + a y^2 = 1 + d x^2 y^2 modulo 2^N - c.
struct SEdCDSTU9041CommonSystemParams {
    std::size_t nKeyBitSize;
    int nA;
    int nD;
    int nC;
    unsigned char nCoFactor;
    const unsigned char* pBasePointX;
    std::size_t nBasePointXSize;
    const unsigned char* pBasePointY;
    std::size_t nBasePointYSize;
    const unsigned char* pNumModule; ///< order of the base point
    std::size_t nNumModuleSize;
    const unsigned char* pPrimeModule;
    std::size_t nPrimeModuleSize;
    const unsigned char* pPrecomp;
};

/// Edwards curves a x^2 + y^2 = 1 + d x^2 y^2.
struct SEdCRFC8032CommonSystemParams {
    std::size_t nKeyBitSize;
    int nA;
    const unsigned char* pD;
    std::size_t nDSize;
    int nC; ///< p = 2^N - c; 0 for 2^448 - 2^224 - 1
    unsigned char nCoFactor;
    const unsigned char* pBasePointX;
    std::size_t nBasePointXSize;
    const unsigned char* pBasePointY;
    std::size_t nBasePointYSize;
    const unsigned char* pNumModule; ///< order of the base point
    std::size_t nNumModuleSize;
    const unsigned char* pPrimeModule;
    std::size_t nPrimeModuleSize;
    const unsigned char* pPrecomp;
};

/// Montgomery curves v^2 = u^3 + A u^2 + u.
struct SMCRFC7748CommonSystemParams {
    std::size_t nKeyBitSize;
    int nA;
    int nA24; ///< (A + 2) / 4
    unsigned char nCoFactor;
    const unsigned char* pBasePointU;
    std::size_t nBasePointUSize;
    const unsigned char* pBasePointV;
    std::size_t nBasePointVSize;
    const unsigned char* pNumModule; ///< order of the base point
    std::size_t nNumModuleSize;
    const unsigned char* pPrimeModule;
    std::size_t nPrimeModuleSize;
    const unsigned char* pPrecomp;
};

extern "C" {
/// 163, 167, 173, 179, 191, 233, 257, 307, 367 and 431 bits.
extern VELKOR_API const SECCommonSystemParams g_aDSTU4145SystemParams[10];
/// B-163, B-233, B-283, B-409 and B-571.
extern VELKOR_API const SECCommonSystemParams g_aFIPS1863F2mSystemParams[5];
/// P-192, P-224, P-256, P-384 and P-521.
extern VELKOR_API const SECCommonSystemParams g_aFIPS1863FpSystemParams[5];
/// brainpoolP160r1, 192, 224, 256, 320, 384 and 512.
extern VELKOR_API const SECBrCommonSystemParams g_aRFC5639FpRSystemParams[7];
/// brainpoolP160t1, 192, 224, 256, 320, 384 and 512.
extern VELKOR_API const SECCommonSystemParams g_aRFC5639FpTSystemParams[7];
/// secp192k1, secp224k1 and secp256k1.
extern VELKOR_API const SKCCommonSystemParams g_aSEC2SystemParams[3];
/// Parameter sets 1 to 5 of 256 bits, then of 384, 512 and 768 bits.
extern VELKOR_API const SEdCDSTU9041CommonSystemParams g_aDSTU9041EdCSystemParams[20];
/// edwards25519 and edwards448.
extern VELKOR_API const SEdCRFC8032CommonSystemParams g_aRFC8032EdCSystemParams[2];
/// curve25519 and curve448.
extern VELKOR_API const SMCRFC7748CommonSystemParams g_aRFC7748MCSystemParams[2];
}
