/*
 * Builds a parameter object from a row of the library's curve tables by passing each value through
 * SetSpecParam, as a caller with a curve of his own would. The algorithm identifier selects the
 * table and the key size selects the row.
 */
#pragma once

#include <algorithm>

#include <gtest/gtest.h>

#include <velkor/algorithm.h>
#include <velkor/params.h>

#include "handle.h"

// The library's own curves as a caller would describe them.

/// The curve of a row of the library's tables, value by value.
template <class Row>
Handle<ICommonSystemParams> describeRow(unsigned algId, const Row& row) {
    Handle<ICommonSystemParams> params;
    EXPECT_EQ(createCommonSystemParams(algId, row.nKeyBitSize, params.out()), 0);
    params->SetSpecParam(0, row.pBaseModule, row.nBaseModuleLen, 1);
    params->SetSpecParam(1, row.pBasePointOrder, row.nBasePointOrderLen, 1);
    params->SetSpecParam(2, row.pBasePointX, row.nBasePointXLen, 11);
    params->SetSpecParam(2, row.pBasePointY, row.nBasePointYLen, 12);
    params->SetSpecParam(3, &row.nCoFactor, 4, 0);
    // The tables have different row types, so the members that exist decide at compile time how a
    // coefficient is passed: as bytes with their length or as a 4-byte integer.
    if constexpr (requires { row.pA; })
        params->SetSpecParam(4, row.pA, row.nALen, 1);
    else if constexpr (requires { row.nA; })
        params->SetSpecParam(4, &row.nA, 4, 0);
    if constexpr (requires { row.pB; })
        params->SetSpecParam(5, row.pB, row.nBLen, 1);
    else
        params->SetSpecParam(4, &row.nB, 4, 0); // secp...k1: y^2 = x^3 + b
    return params;
}

// bits must be the size of a row in the table; of several such rows the first is taken.
template <class Row, std::size_t n>
const Row& rowOf(const Row (&table)[n], std::size_t bits) {
    return *std::find_if(table, table + n, [&](const Row& row) { return row.nKeyBitSize == bits; });
}

inline Handle<ICommonSystemParams> describe(unsigned algId, std::size_t bits) {
    // The third byte from the right names the family of curves: 0x12345678 gives 0x34.
    switch (algId >> 16 & 0xff) {
    case velkor::curves::DSTU4145:
        return describeRow(algId, rowOf(g_aDSTU4145SystemParams, bits));
    case velkor::curves::FIPS186_F2M:
        return describeRow(algId, rowOf(g_aFIPS1863F2mSystemParams, bits));
    case velkor::curves::FIPS186_FP:
        return describeRow(algId, rowOf(g_aFIPS1863FpSystemParams, bits));
    case velkor::curves::RFC5639_R1:
        return describeRow(algId, rowOf(g_aRFC5639FpRSystemParams, bits));
    case velkor::curves::RFC5639_T1:
        return describeRow(algId, rowOf(g_aRFC5639FpTSystemParams, bits));
    default:
        return describeRow(algId, rowOf(g_aSEC2SystemParams, bits));
    }
}
