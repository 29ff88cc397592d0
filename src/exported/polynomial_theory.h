#pragma once

#include "exported/binary_field.h"

template <std::size_t m, class Number>
class TPolynomialTheory;

/// Equations in GF(2^m) for an odd m.
template <std::size_t m>
class TPolynomialTheory<m, TBigPoly<m>> {
public:
    using Reg = TBigReg<m>;

    /// The field has to outlive the object.
    explicit TPolynomialTheory(IField<m>* field) : field_(field) {}

    /// z^2 + z = beta. The other root is z + 1. False if there is none, or if the field has an even degree
    /// and beta is not 0; z is then as it was.
    bool sqe(const Reg& beta, Reg& z) const;
    /// r^3 = a, which has one root for every a.
    bool cubeRoot(const Reg& a, Reg& r) const;

    // As programs link to them.
    bool sqe(const Reg& beta, Reg& z) { return std::as_const(*this).sqe(beta, z); }
    bool cubeRoot(const Reg& a, Reg& r) { return std::as_const(*this).cubeRoot(a, r); }

private:
    IField<m>* const field_;
};
