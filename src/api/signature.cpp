/*
 * Creates private keys for digital signatures, choosing the key type by the algorithm number. That
 * number carries a class, an algorithm and a mode, and the mode names the curve family or is 0 for
 * RSA. The factories named after a standard fix the family themselves and demand a number that
 * agrees with it, while the two general ones read it from the number. Elliptic curve requests all
 * meet in the createKey overloads: one finds a curve of the library, one takes the caller's, and
 * both pass it to a third that builds the signer.
 */
#include <velkor/signature.h>

#include "common/check.h"
#include "common/identifier.h"
#include "ecc/keys.h"

using namespace velkor;

namespace {

/// EC-GDSA on binary curves is for callers who bring theirs.
bool isOffered(unsigned scheme, const CurveFamily& family, bool custom) {
    // DSTU 4145 and its curve family belong to each other alone: no other scheme runs on that
    // family, and it runs on no other. ECDSA takes all the remaining families. Any algorithm not
    // named here is refused on every curve.
    switch (scheme) {
    case alg::DSTU4145:
        return family.kind == CurveFamily::DSTU4145;
    case alg::ECDSA:
        return family.kind != CurveFamily::DSTU4145;
    case alg::ECGDSA:
        return family.kind == CurveFamily::Prime || family.kind == CurveFamily::PrimeAnyA ||
               (family.kind == CurveFamily::Binary && custom);
    default:
        return false;
    }
}

// The last step for both kinds of curve. The default stands for ECGDSA, so a caller must have put
// the algorithm through isOffered and the curve lookup first; another number would silently get an
// ECGDSA signer here.
int createKey(unsigned algId, IRNG* rng, SharedCurve curve, IDSPrivateKey** ppPrivateKey) {
    switch (algorithmOf(algId)) {
    case alg::DSTU4145:
        return create<TECSigner<DSTU4145>>(ppPrivateKey, algId, rng, std::move(curve));
    case alg::ECDSA:
        return create<TECSigner<ECDSA>>(ppPrivateKey, algId, rng, std::move(curve));
    default:
        return create<TECSigner<ECGDSA>>(ppPrivateKey, algId, rng, std::move(curve));
    }
}

/// On a curve of the library's own.
int createKey(unsigned standard, unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
              unsigned parallelType, IDSPrivateKey** ppPrivateKey, Location where = Location::current()) {
    // The default argument for where is evaluated at the call, so passing it on lets the check
    // name the factory that was called instead of this helper.
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    *ppPrivateKey = nullptr;
    const CurveFamily* const family = findFamily(standard);
    // The mode has to equal the standard exactly. An ECDSA number with the mode FIPS186_FP, given
    // to the SEC2 factory, ends here, with the caller's pointer already null.
    if (!family || modeOf(algId) != standard)
        return ErrUnsupportedMode;
    SharedCurve curve;
    // Any code but 0 ends the creation before a signer exists. The false says that the curve isn't
    // the caller's, which rules out ECGDSA on binary curves.
    if (const int code = libraryCurve(*family, isOffered(algorithmOf(algId), *family, false),
                                      family->orderSize(bits), precompute, parallelType, curve))
        return code;
    return createKey(algId, rng, std::move(curve), ppPrivateKey);
}

/// On the caller's own curve, for which the library must have one of the same size.
int createKey(unsigned standard, unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
              IDSPrivateKey** ppPrivateKey, Location where = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    check(pCSysParams != nullptr, "pCSysParams != nullptr", where);
    *ppPrivateKey = nullptr;
    const CurveFamily* const family = findFamily(standard, true);
    // Compares the families found, not the numbers as the overload above does, so a mode with
    // another number is accepted if it leads to the same family. A mode without a family gives
    // null and is refused.
    if (!family || findFamily(modeOf(algId), true) != family)
        return ErrUnsupportedMode;
    SharedCurve curve;
    // Here isOffered is told that the curve is the caller's, which opens binary curves to ECGDSA.
    if (const int code = callersCurve(*family, isOffered(algorithmOf(algId), *family, true), modeOf(algId),
                                      *pCSysParams, curve))
        return code;
    return createKey(algId, rng, std::move(curve), ppPrivateKey);
}

// RSA has no curve, so createDigitalSignatureCtx's precompute flag isn't handed down to here; both
// calls pass a fixed false.
int createRsaKey(unsigned algId, IRNG* rng, std::size_t bits, unsigned parallelType,
                 IDSPrivateKey** ppPrivateKey) {
    switch (algorithmOf(algId)) {
    case alg::RSA1S:
        return createDigitalSignatureCtxRSA1S(algId, rng, bits, false, parallelType, ppPrivateKey);
    case alg::RSA2S:
        return createDigitalSignatureCtxRSA2S(algId, rng, bits, false, parallelType, ppPrivateKey);
    default:
        return ErrUnknownAlgorithm;
    }
}

} // namespace

int createDigitalSignatureCtxDSTU4145(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                      unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    // The algorithm number must carry this very mode too, as createKey compares the two. The five
    // factories below work alike for their own standards.
    return createKey(curves::DSTU4145, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxFIPS186_Fp(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                        unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::FIPS186_FP, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxFIPS186_F2m(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                         unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::FIPS186_F2M, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxRFC5639_Fp_R(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                          unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::RFC5639_R1, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxRFC5639_Fp_T(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                          unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::RFC5639_T1, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxSEC2(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                  unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::SEC2_KOBLITZ, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxExDSTU4145(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                        IDSPrivateKey** ppPrivateKey) {
    // Both pointers are checked in createKey, so this and the other factories for callers' curves
    // need no checks of their own.
    return createKey(curves::DSTU4145, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExFIPS186_Fp(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                          IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::FIPS186_FP, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExFIPS186_F2m(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                           IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::FIPS186_F2M, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExRFC5639_R(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                         IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::RFC5639_R1, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExRFC5639_T(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                         IDSPrivateKey** ppPrivateKey) {
    return createKey(curves::RFC5639_T1, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExSEC2(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                    IDSPrivateKey** ppPrivateKey) {
    // Runs before the mode is judged, so that the pointers are checked and the caller's pointer is
    // cleared whatever the answer will be.
    const int code = createKey(curves::SEC2_KOBLITZ, algId, rng, pCSysParams, ppPrivateKey);
    // This factory answers a wrong curve family like a wrong size.
    const unsigned standard = modeOf(algId);
    return standard == curves::SEC2_KOBLITZ || standard == curves::SEC2_KOBLITZ_CUSTOM ? code : ErrBadKeySize;
}

int createDigitalSignatureCtx(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                              unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    // Returns before the caller's pointer is cleared: after ErrNotOffered it still holds its old
    // value, while the later errors leave it null.
    if (classOf(algId) != Class::Signature)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    if (modeOf(algId) == 0)
        return createRsaKey(algId, rng, bits, parallelType, ppPrivateKey);
    // Has to branch off before createKey, since isOffered knows only DSTU4145, ECDSA and ECGDSA.
    if (modeOf(algId) == curves::RFC8032)
        return createDigitalSignatureCtxRFC8032(algId, rng, bits, precompute, parallelType, ppPrivateKey);
    // With the number's own mode as the standard, the comparison in createKey always holds, and
    // ErrUnsupportedMode can only mean that no family was found.
    return createKey(modeOf(algId), algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxEx(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                IDSPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pCSysParams != nullptr, "pCSysParams != nullptr");
    if (classOf(algId) != Class::Signature)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    // For RSA the parameters serve only to give the key size and the parallel type.
    if (modeOf(algId) == 0)
        return createRsaKey(algId, rng, pCSysParams->GetKeyBitSize(), pCSysParams->GetParallelType(),
                            ppPrivateKey);
    return createKey(modeOf(algId), algId, rng, pCSysParams, ppPrivateKey);
}
