#include <velkor/signature.h>

#include <algorithm>

#include "api/curves.h"
#include "api/routes.h"
#include "common/check.h"
#include "common/identifier.h"
#include "ecc/keys.h"

using namespace velkor;

namespace {

using Schemes = std::initializer_list<unsigned>;

bool offers(Schemes schemes, unsigned algId) {
    return std::find(schemes.begin(), schemes.end(), algorithmOf(algId)) != schemes.end();
}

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
int createKey(const CurveFamily& family, Schemes schemes, unsigned algId, IRNG* rng, std::size_t bits,
              bool precompute, unsigned parallelType, IDSPrivateKey** ppPrivateKey,
              Location where = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    *ppPrivateKey = nullptr;
    if (modeOf(algId) != family.standard)
        return ErrUnsupportedMode;
    SharedCurve curve;
    const std::size_t kept = isSecp224k1(family.standard, bits) ? 225 : bits;
    if (const int code = findCurve(family, offers(schemes, algId), kept, precompute, parallelType, curve))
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
    const unsigned standard = modeOf(algId);
    if (standard != family.standard && standard != family.custom)
        return ErrUnsupportedMode;
    SharedCurve curve;
    if (const int code = findCurve(family, offers(schemes, algId), standard, *pCSysParams, curve))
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
    const unsigned standard = modeOf(algId);
    return standard == sec2Curves.standard || standard == sec2Curves.custom ? code : ErrBadKeySize;
}

int createDigitalSignatureCtx(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                              unsigned parallelType, IDSPrivateKey** ppPrivateKey) {
    static constexpr Route<decltype(createDigitalSignatureCtxDSTU4145)> byCurve[] = {
        {curves::DSTU4145, createDigitalSignatureCtxDSTU4145},
        {curves::FIPS186_F2M, createDigitalSignatureCtxFIPS186_F2m},
        {curves::FIPS186_FP, createDigitalSignatureCtxFIPS186_Fp},
        {curves::RFC5639_R1, createDigitalSignatureCtxRFC5639_Fp_R},
        {curves::RFC5639_T1, createDigitalSignatureCtxRFC5639_Fp_T},
        {curves::RFC8032, createDigitalSignatureCtxRFC8032},
        {curves::SEC2_KOBLITZ, createDigitalSignatureCtxSEC2},
    };
    static constexpr Route<decltype(createDigitalSignatureCtxRSA1S)> rsa[] = {
        {alg::RSA1S, createDigitalSignatureCtxRSA1S},
        {alg::RSA2S, createDigitalSignatureCtxRSA2S},
    };
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    if (classOf(algId) != Class::Signature)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    const bool isRSA = modeOf(algId) == 0;
    const auto factory = isRSA ? findRoute(rsa, algorithmOf(algId)) : findRoute(byCurve, modeOf(algId));
    if (!factory)
        return isRSA ? ErrUnknownAlgorithm : ErrUnsupportedMode;
    return factory(algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxEx(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                IDSPrivateKey** ppPrivateKey) {
    static constexpr Route<decltype(createDigitalSignatureCtxExDSTU4145)> byCurve[] = {
        {curves::DSTU4145, createDigitalSignatureCtxExDSTU4145},
        {curves::DSTU4145_CUSTOM, createDigitalSignatureCtxExDSTU4145},
        {curves::FIPS186_F2M, createDigitalSignatureCtxExFIPS186_F2m},
        {curves::FIPS186_F2M_CUSTOM, createDigitalSignatureCtxExFIPS186_F2m},
        {curves::FIPS186_FP, createDigitalSignatureCtxExFIPS186_Fp},
        {curves::FIPS186_FP_CUSTOM, createDigitalSignatureCtxExFIPS186_Fp},
        {curves::RFC5639_R1, createDigitalSignatureCtxExRFC5639_R},
        {curves::RFC5639_R1_CUSTOM, createDigitalSignatureCtxExRFC5639_R},
        {curves::RFC5639_T1, createDigitalSignatureCtxExRFC5639_T},
        {curves::RFC5639_T1_CUSTOM, createDigitalSignatureCtxExRFC5639_T},
        {curves::SEC2_KOBLITZ, createDigitalSignatureCtxExSEC2},
        {curves::SEC2_KOBLITZ_CUSTOM, createDigitalSignatureCtxExSEC2},
    };
    static constexpr Route<decltype(createDigitalSignatureCtxExRSA1S)> rsa[] = {
        {alg::RSA1S, createDigitalSignatureCtxExRSA1S},
        {alg::RSA2S, createDigitalSignatureCtxExRSA2S},
    };
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pCSysParams != nullptr, "pCSysParams != nullptr");
    if (classOf(algId) != Class::Signature)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    const bool isRSA = modeOf(algId) == 0;
    const auto factory = isRSA ? findRoute(rsa, algorithmOf(algId)) : findRoute(byCurve, modeOf(algId));
    if (!factory)
        return isRSA ? ErrUnknownAlgorithm : ErrUnsupportedMode;
    return factory(algId, rng, pCSysParams, ppPrivateKey);
}
