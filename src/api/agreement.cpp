#include <velkor/agreement.h>

#include "api/curves.h"
#include "common/check.h"
#include "common/identifier.h"
#include "ecc/agreement.h"
#include "ecc/rfc7748.h"

using namespace velkor;

namespace {

/// The families of RFC 5639 and SEC 2 answer the same mistakes by other codes.
bool hasOwnCodes(const CurveFamily& family) {
    return family.standard != curves::DSTU4145 && family.standard != curves::FIPS186_F2M &&
           family.standard != curves::FIPS186_FP;
}

int createKey(unsigned algId, IRNG* rng, SharedCurve curve, IKASPrivateKey** ppPrivateKey) {
    auto basePoint = std::make_shared<Guarded<IECSystemParams::Point>>(curve->getBasePoint());
    return create<CKASPrivateKey>(ppPrivateKey, algId, *AgreementScheme::find(algorithmOf(algId)), rng,
                                  std::move(curve), std::move(basePoint));
}

/// On a curve of the library's own.
int createKey(const CurveFamily& family, unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
              unsigned parallelType, IKASPrivateKey** ppPrivateKey, Location where = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    check(rng != nullptr, "pRNG != nullptr", where);
    *ppPrivateKey = nullptr;
    if (modeOf(algId) != family.standard)
        return hasOwnCodes(family) ? ErrUnknownAlgorithm : ErrUnsupportedMode;
    SharedCurve curve;
    const std::size_t kept = isSecp224k1(family.standard, bits) ? 224 : bits;
    if (const int code = findCurve(family, AgreementScheme::find(algorithmOf(algId)), kept, precompute,
                                   parallelType, curve))
        return code;
    return createKey(algId, rng, std::move(curve), ppPrivateKey);
}

/// On a curve of the caller's choice, of a size that the library has one of.
int createKey(const CurveFamily& family, unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
              IKASPrivateKey** ppPrivateKey, Location where = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    check(rng != nullptr, "pRNG != nullptr", where);
    check(pCSysParams != nullptr, "pCSysParams != nullptr", where);
    *ppPrivateKey = nullptr;
    const unsigned standard = modeOf(algId);
    if (standard != family.standard && (family.kind != CurveFamily::DSTU4145 || standard != family.custom))
        return hasOwnCodes(family) ? ErrWrongState : ErrUnsupportedMode;
    SharedCurve curve;
    if (const int code =
            findCurve(family, AgreementScheme::find(algorithmOf(algId)), standard, *pCSysParams, curve))
        return code == ErrBadKeySize && hasOwnCodes(family) ? ErrNotCreated : code;
    return createKey(algId, rng, std::move(curve), ppPrivateKey);
}

} // namespace

int createKASCtxDSTU4145(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute, unsigned parallelType,
                         IKASPrivateKey** ppPrivateKey) {
    return createKey(dstu4145Curves, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxFIPS186_F2m(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                            unsigned parallelType, IKASPrivateKey** ppPrivateKey) {
    return createKey(fips186F2mCurves, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxFIPS186_Fp(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                           unsigned parallelType, IKASPrivateKey** ppPrivateKey) {
    return createKey(fips186FpCurves, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxRFC5639_R(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                          unsigned parallelType, IKASPrivateKey** ppPrivateKey) {
    return createKey(rfc5639RCurves, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxRFC5639_T(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                          unsigned parallelType, IKASPrivateKey** ppPrivateKey) {
    return createKey(rfc5639TCurves, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxSEC2(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute, unsigned parallelType,
                     IKASPrivateKey** ppPrivateKey) {
    return createKey(sec2Curves, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxRFC7748(unsigned algId, IRNG* pRNG, std::size_t bits, bool, unsigned parallelType,
                        IKASPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    *ppPrivateKey = nullptr;
    if (modeOf(algId) != curves::RFC7748)
        return ErrUnknownAlgorithm;
    if (bits != 255 && bits != 448)
        return ErrBadKeySize;
    if (parallelType != 0)
        return ErrUnsupportedMode;
    if (algorithmOf(algId) != alg::XDH)
        return ErrUnknownAlgorithm;
    return bits == 255 ? create<TEdCKASDH1Initiator<255>>(ppPrivateKey, algId, pRNG)
                       : create<TEdCKASDH1Initiator<448>>(ppPrivateKey, algId, pRNG);
}

int createKASCtxExDSTU4145(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                           IKASPrivateKey** ppPrivateKey) {
    return createKey(dstu4145Curves, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExFIPS186_F2m(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                              IKASPrivateKey** ppPrivateKey) {
    return createKey(fips186F2mCurves, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExFIPS186_Fp(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                             IKASPrivateKey** ppPrivateKey) {
    return createKey(fips186FpCurves, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExRFC5639_R(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                            IKASPrivateKey** ppPrivateKey) {
    return createKey(rfc5639RCurves, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExRFC5639_T(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                            IKASPrivateKey** ppPrivateKey) {
    return createKey(rfc5639TCurves, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExSEC2(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                       IKASPrivateKey** ppPrivateKey) {
    return createKey(sec2Curves, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtx(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute, unsigned parallelType,
                 IKASPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    if (classOf(algId) != Class::Agreement)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    if (modeOf(algId) == curves::RFC7748)
        return createKASCtxRFC7748(algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
    const CurveFamily* family = findFamily(modeOf(algId));
    return family ? createKey(*family, algId, pRNG, bits, precompute, parallelType, ppPrivateKey)
                  : ErrUnsupportedMode;
}

int createKASCtxEx(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                   IKASPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    check(pCSysParams != nullptr, "pCSysParams != nullptr");
    if (classOf(algId) != Class::Agreement)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    const CurveFamily* family = findFamily(modeOf(algId));
    return family ? createKey(*family, algId, pRNG, pCSysParams, ppPrivateKey) : ErrUnsupportedMode;
}
