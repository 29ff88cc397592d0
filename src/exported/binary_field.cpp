/*
 * Instantiates the reducer and the field for each pair in VELKOR_BINARY_FIELDS, the same instances
 * that the header declares extern.
 */
#include "exported/binary_field.h"

using namespace velkor;

#define VELKOR_BINARY_FIELD(m, source)                                                                       \
    template class TPolynomialReducer<m, from##source>;                                                      \
    template class TF2mField<m, TPolynomialReducer<m, from##source>, TBigPoly<m>>;
VELKOR_BINARY_FIELDS(VELKOR_BINARY_FIELD)
