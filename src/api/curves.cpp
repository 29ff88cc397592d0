/*
 * Finds a curve family by its number and then supplies a curve of it, either one of the library's
 * own or one that the caller describes. Both ways share checkRequest but run it at different
 * moments, which settles the code that a request with several errors gets.
 */
#include "api/curves.h"

#include "curve/caller_params.h"

namespace velkor {
namespace {

// The parallel type is judged first: type 2 for a scheme that is not offered gives
// ErrUnsupportedMode.
int checkRequest(bool schemeOffered, unsigned parallelType) {
    if (parallelType != 0 && parallelType != 1 && parallelType != 4)
        return ErrUnsupportedMode;
    return schemeOffered ? Ok : ErrUnknownAlgorithm;
}

} // namespace

const CurveFamily* findFamily(unsigned number, bool custom) {
    static constexpr const CurveFamily* families[] = {&dstu4145Curves, &fips186F2mCurves, &fips186FpCurves,
                                                      &rfc5639RCurves, &rfc5639TCurves,   &sec2Curves};
    for (const CurveFamily* family : families)
        if (number == family->standard || (custom && number == family->custom))
            return family;
    return nullptr;
}

int findCurve(const CurveFamily& family, bool schemeOffered, std::size_t bits, bool precompute,
              unsigned parallelType, SharedCurve& out) {
    if (const int code = getCurve(family, bits, precompute, out, parallelType))
        return code;
    return checkRequest(schemeOffered, parallelType);
}

int findCurve(const CurveFamily& family, bool schemeOffered, unsigned standard, ICommonSystemParams& from,
              SharedCurve& out) {
    const std::size_t bits = from.GetKeyBitSize();
    const bool longOrder = isSecp224k1(standard, bits);
    // The order of secp224k1 has 225 bits, one more than its field. So the library's row is looked
    // up under 224, while makeCurve below is told to keep numbers in 225.
    const auto own = CCommonSystemParams::ofLibrary(family.standard, longOrder ? 224 : bits);
    if (!own)
        return ErrBadKeySize;
    // This changes the caller's object before the request is checked, so the flag stays set even
    // if a later step refuses.
    if (own->IsPrecompute() && (standard == family.standard || family.kind == CurveFamily::DSTU4145))
        from.SetPrecompute(true);
    if (const int code = checkRequest(schemeOffered, from.GetParallelType()))
        return code;
    return makeCurve(family, from, longOrder ? 225 : bits, out);
}

} // namespace velkor
