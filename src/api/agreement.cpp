/*
 * Makes private-key objects for key agreement from an algorithm identifier, a random generator and
 * either a bit size or the caller's curve parameters. The factories tied to one standard and the
 * two general ones, which take the standard from the identifier's mode, meet in two createKey
 * overloads that check the request and obtain a curve; a third overload builds the object. RFC
 * 7748 keys leave this path, as they are built without a curve object. The result pointer is set
 * to null before the curve is sought, so a refusal there leaves no old pointer behind.
 */
#include <velkor/agreement.h>

#include "common/check.h"
#include "common/identifier.h"
#include "ecc/agreement.h"
#include "ecc/rfc7748.h"

using namespace velkor;

namespace {

int createKey(unsigned algId, IRNG* rng, SharedCurve curve, IKASPrivateKey** ppPrivateKey) {
    // Taken while curve still holds its object, because the next statement moves it away.
    CKASPrivateKey::BasePoint basePoint(curve->getBasePoint());
    // The scheme lookup is dereferenced untested, so an algorithm number unknown to find must be
    // turned away before this call.
    return create<CKASPrivateKey>(ppPrivateKey, algId, *AgreementScheme::find(algorithmOf(algId)), rng,
                                  std::move(curve), std::move(basePoint));
}

/// On a curve of the library's own.
int createKey(unsigned standard, unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
              unsigned parallelType, IKASPrivateKey** ppPrivateKey, Location where = Location::current()) {
    // As a default argument, where is evaluated at the call, so a failed check is given the place
    // in the calling function and not this one.
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    check(rng != nullptr, "pRNG != nullptr", where);
    *ppPrivateKey = nullptr;
    const CurveFamily* const family = findFamily(standard);
    // The identifier must name the same family as the factory: createKASCtxSEC2 with a mode of
    // curves::FIPS186_FP stops here with -13 or -4, as hasOwnCodes decides. From createKASCtx the
    // two values are equal by construction, so only an unknown family fails.
    if (!family || modeOf(algId) != standard)
        return family && family->hasOwnCodes ? ErrUnknownAlgorithm : ErrUnsupportedMode;
    SharedCurve curve;
    // Any nonzero code ends the call before an object is made, and *ppPrivateKey stays null.
    if (const int code = libraryCurve(*family, AgreementScheme::find(algorithmOf(algId)),
                                      family->coordinateSize(bits), precompute, parallelType, curve))
        return code;
    return createKey(algId, rng, std::move(curve), ppPrivateKey);
}

/// On the caller's own curve, for which the library must have one of the same size.
int createKey(unsigned standard, unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
              IKASPrivateKey** ppPrivateKey, Location where = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    check(rng != nullptr, "pRNG != nullptr", where);
    check(pCSysParams != nullptr, "pCSysParams != nullptr", where);
    *ppPrivateKey = nullptr;
    const CurveFamily* const family = findFamily(standard);
    const unsigned named = modeOf(algId);
    // DSTU 4145 alone accepts a second mode, the family's custom one: with named equal to custom
    // the first comparison is true but both inner ones are not, so the call goes on. Elsewhere the
    // identifier must match the standard exactly.
    if (!family || (named != standard && (standard != curves::DSTU4145 || named != family->custom)))
        return family && family->hasOwnCodes ? ErrWrongState : ErrUnsupportedMode;
    SharedCurve curve;
    // The mode from the identifier is passed on, since for DSTU 4145 it can differ from standard.
    // With hasOwnCodes, ErrBadKeySize (-9) comes out as ErrNotCreated (-2); other codes pass
    // unchanged.
    if (const int code =
            callersCurve(*family, AgreementScheme::find(algorithmOf(algId)), named, *pCSysParams, curve))
        return code == ErrBadKeySize && family->hasOwnCodes ? ErrNotCreated : code;
    return createKey(algId, rng, std::move(curve), ppPrivateKey);
}

} // namespace

int createKASCtxDSTU4145(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute, unsigned parallelType,
                         IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::DSTU4145, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxFIPS186_F2m(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                            unsigned parallelType, IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::FIPS186_F2M, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxFIPS186_Fp(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                           unsigned parallelType, IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::FIPS186_FP, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxRFC5639_R(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                          unsigned parallelType, IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::RFC5639_R1, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxRFC5639_T(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                          unsigned parallelType, IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::RFC5639_T1, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxSEC2(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute, unsigned parallelType,
                     IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::SEC2_KOBLITZ, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxRFC7748(unsigned algId, IRNG* pRNG, std::size_t bits, bool, unsigned parallelType,
                        IKASPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    *ppPrivateKey = nullptr;
    if (modeOf(algId) != curves::RFC7748)
        return ErrUnknownAlgorithm;
    // The accepted sizes are those of the curve fields, so 256 is refused although an X25519 key
    // fills 32 bytes. The first failing test decides the code: bits 256 with parallelType 1 gives
    // ErrBadKeySize.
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
    return createKey(curves::DSTU4145, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExFIPS186_F2m(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                              IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::FIPS186_F2M, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExFIPS186_Fp(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                             IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::FIPS186_FP, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExRFC5639_R(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                            IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::RFC5639_R1, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExRFC5639_T(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                            IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::RFC5639_T1, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtxExSEC2(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                       IKASPrivateKey** ppPrivateKey) {
    return createKey(curves::SEC2_KOBLITZ, algId, pRNG, pCSysParams, ppPrivateKey);
}

int createKASCtx(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute, unsigned parallelType,
                 IKASPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    // An identifier of another class is refused before *ppPrivateKey is touched, so the caller's
    // old value stays there with ErrNotOffered, while refusals further down leave null.
    if (classOf(algId) != Class::Agreement)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    if (modeOf(algId) == curves::RFC7748)
        return createKASCtxRFC7748(algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
    return createKey(modeOf(algId), algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}

int createKASCtxEx(unsigned algId, IRNG* pRNG, ICommonSystemParams* pCSysParams,
                   IKASPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    check(pCSysParams != nullptr, "pCSysParams != nullptr");
    if (classOf(algId) != Class::Agreement)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    return createKey(modeOf(algId), algId, pRNG, pCSysParams, ppPrivateKey);
}
