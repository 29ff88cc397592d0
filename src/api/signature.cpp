#include <velkor/signature.h>

#include <algorithm>

#include "api/identifier.h"
#include "common/check.h"
#include "curve/caller_params.h"
#include "ecc/curve_values.h"
#include "ecc/keys.h"

using namespace velkor;

namespace {

using Schemes = std::initializer_list<unsigned>;

unsigned curvesOf(unsigned algId) { return algId >> 16 & 0xff; }

int checkRequest(Schemes schemes, unsigned algId, unsigned parallelType) {
    if (parallelType != 0 && parallelType != 1 && parallelType != 4)
        return ErrUnsupportedMode;
    return std::find(schemes.begin(), schemes.end(), algId & 0xff) != schemes.end() ? Ok
                                                                                    : ErrUnknownAlgorithm;
}

int createKey(unsigned algId, IRNG* rng, SharedCurve curve, IDSPrivateKey** ppPrivateKey) {
    switch (algId & 0xff) {
    case alg::DSTU4145:
        return create<TECSigner<DSTU4145>>(ppPrivateKey, algId, rng, std::move(curve));
    case alg::ECDSA:
        return create<TECSigner<ECDSA>>(ppPrivateKey, algId, rng, std::move(curve));
    default:
        return create<TECSigner<ECGDSA>>(ppPrivateKey, algId, rng, std::move(curve));
    }
}

/// On a curve of the library's own.
int createKey(const CurveFamily& family, Schemes schemes, unsigned algId, IRNG* rng, std::size_t bits,
              bool precompute, unsigned parallelType, IDSPrivateKey** ppPrivateKey,
              Location where = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    *ppPrivateKey = nullptr;
    if (curvesOf(algId) != family.standard)
        return ErrUnsupportedMode;
    SharedCurve curve;
    if (const int code = getCurve(family, bits, precompute, curve, parallelType))
        return code;
    if (const int code = checkRequest(schemes, algId, parallelType))
        return code;
    return createKey(algId, rng, std::move(curve), ppPrivateKey);
}

/// On a curve of the caller's choice, of a size that the library has one of.
int createKey(const CurveFamily& family, Schemes schemes, unsigned algId, IRNG* rng,
              ICommonSystemParams* pCSysParams, IDSPrivateKey** ppPrivateKey,
              Location where = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    check(pCSysParams != nullptr, "pCSysParams != nullptr", where);
    *ppPrivateKey = nullptr;
    const unsigned standard = curvesOf(algId);
    if (standard != family.standard && standard != family.custom)
        return ErrUnsupportedMode;
    const std::size_t bits = pCSysParams->GetKeyBitSize();
    const bool longOrder = isSecp224k1(standard, bits);
    const auto own = CCommonSystemParams::ofLibrary(family.standard, longOrder ? 224 : bits);
    if (!own)
        return ErrBadKeySize;
    if (own->IsPrecompute() && (standard == family.standard || family.kind == CurveFamily::DSTU4145))
        pCSysParams->SetPrecompute(true);
    if (const int code = checkRequest(schemes, algId, pCSysParams->GetParallelType()))
        return code;
    SharedCurve curve;
    if (const int code = makeCurve(family, *pCSysParams, longOrder ? 225 : bits, curve))
        return code;
    return createKey(algId, rng, std::move(curve), ppPrivateKey);
}

} // namespace

int createDigitalSignatureCtxDSTU4145(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                      unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(dstu4145Curves, {alg::DSTU4145}, algId, rng, bits, precompute, parallelType,
                     ppPrivateKey);
}

int createDigitalSignatureCtxFIPS186_Fp(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                        unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(fips186FpCurves, {alg::ECDSA, alg::ECGDSA}, algId, rng, bits, precompute, parallelType,
                     ppPrivateKey);
}

int createDigitalSignatureCtxFIPS186_F2m(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                         unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(fips186F2mCurves, {alg::ECDSA}, algId, rng, bits, precompute, parallelType,
                     ppPrivateKey);
}

int createDigitalSignatureCtxRFC5639_Fp_R(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                          unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(rfc5639RCurves, {alg::ECDSA, alg::ECGDSA}, algId, rng, bits, precompute, parallelType,
                     ppPrivateKey);
}

int createDigitalSignatureCtxRFC5639_Fp_T(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                          unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(rfc5639TCurves, {alg::ECDSA, alg::ECGDSA}, algId, rng, bits, precompute, parallelType,
                     ppPrivateKey);
}

int createDigitalSignatureCtxSEC2(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                  unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    return createKey(sec2Curves, {alg::ECDSA}, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxExDSTU4145(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                        IDSPrivateKey** ppPrivateKey) {
    return createKey(dstu4145Curves, {alg::DSTU4145}, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExFIPS186_Fp(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                          IDSPrivateKey** ppPrivateKey) {
    return createKey(fips186FpCurves, {alg::ECDSA, alg::ECGDSA}, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExFIPS186_F2m(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                           IDSPrivateKey** ppPrivateKey) {
    return createKey(fips186F2mCurves, {alg::ECDSA, alg::ECGDSA}, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExRFC5639_R(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                         IDSPrivateKey** ppPrivateKey) {
    return createKey(rfc5639RCurves, {alg::ECDSA, alg::ECGDSA}, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExRFC5639_T(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                         IDSPrivateKey** ppPrivateKey) {
    return createKey(rfc5639TCurves, {alg::ECDSA, alg::ECGDSA}, algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExSEC2(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                    IDSPrivateKey** ppPrivateKey) {
    const int code = createKey(sec2Curves, {alg::ECDSA}, algId, rng, pCSysParams, ppPrivateKey);
    // This factory answers a wrong curve family like a wrong size.
    const unsigned standard = curvesOf(algId);
    return standard == sec2Curves.standard || standard == sec2Curves.custom ? code : ErrBadKeySize;
}

int createDigitalSignatureCtx(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                              unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    if (algId >> 24 != 4)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    switch (curvesOf(algId)) {
    case 0:
        switch (algorithmOf(algId)) {
        case alg::RSA1S:
            return createDigitalSignatureCtxRSA1S(algId, rng, bits, precompute, parallelType, ppPrivateKey);
        case alg::RSA2S:
            return createDigitalSignatureCtxRSA2S(algId, rng, bits, precompute, parallelType, ppPrivateKey);
        default:
            return ErrUnknownAlgorithm;
        }
    case curves::DSTU4145:
        return createDigitalSignatureCtxDSTU4145(algId, rng, bits, precompute, parallelType, ppPrivateKey);
    case curves::FIPS186_F2M:
        return createDigitalSignatureCtxFIPS186_F2m(algId, rng, bits, precompute, parallelType, ppPrivateKey);
    case curves::FIPS186_FP:
        return createDigitalSignatureCtxFIPS186_Fp(algId, rng, bits, precompute, parallelType, ppPrivateKey);
    case curves::RFC5639_R1:
        return createDigitalSignatureCtxRFC5639_Fp_R(algId, rng, bits, precompute, parallelType,
                                                     ppPrivateKey);
    case curves::RFC5639_T1:
        return createDigitalSignatureCtxRFC5639_Fp_T(algId, rng, bits, precompute, parallelType,
                                                     ppPrivateKey);
    case curves::RFC8032:
        return createDigitalSignatureCtxRFC8032(algId, rng, bits, precompute, parallelType, ppPrivateKey);
    case curves::SEC2_KOBLITZ:
        return createDigitalSignatureCtxSEC2(algId, rng, bits, precompute, parallelType, ppPrivateKey);
    default:
        return ErrUnsupportedMode;
    }
}

int createDigitalSignatureCtxEx(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                IDSPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pCSysParams != nullptr, "pCSysParams != nullptr");
    if (algId >> 24 != 4)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    switch (curvesOf(algId)) {
    case 0:
        switch (algorithmOf(algId)) {
        case alg::RSA1S:
            return createDigitalSignatureCtxExRSA1S(algId, rng, pCSysParams, ppPrivateKey);
        case alg::RSA2S:
            return createDigitalSignatureCtxExRSA2S(algId, rng, pCSysParams, ppPrivateKey);
        default:
            return ErrUnknownAlgorithm;
        }
    case curves::DSTU4145:
    case curves::DSTU4145_CUSTOM:
        return createDigitalSignatureCtxExDSTU4145(algId, rng, pCSysParams, ppPrivateKey);
    case curves::FIPS186_F2M:
    case curves::FIPS186_F2M_CUSTOM:
        return createDigitalSignatureCtxExFIPS186_F2m(algId, rng, pCSysParams, ppPrivateKey);
    case curves::FIPS186_FP:
    case curves::FIPS186_FP_CUSTOM:
        return createDigitalSignatureCtxExFIPS186_Fp(algId, rng, pCSysParams, ppPrivateKey);
    case curves::RFC5639_R1:
    case curves::RFC5639_R1_CUSTOM:
        return createDigitalSignatureCtxExRFC5639_R(algId, rng, pCSysParams, ppPrivateKey);
    case curves::RFC5639_T1:
    case curves::RFC5639_T1_CUSTOM:
        return createDigitalSignatureCtxExRFC5639_T(algId, rng, pCSysParams, ppPrivateKey);
    case curves::SEC2_KOBLITZ:
    case curves::SEC2_KOBLITZ_CUSTOM:
        return createDigitalSignatureCtxExSEC2(algId, rng, pCSysParams, ppPrivateKey);
    default:
        return ErrUnsupportedMode;
    }
}
