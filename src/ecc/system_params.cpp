/*
 * Implements the curve interface once for each supported size and picks the size at run time.
 * buildCurve makes the field arithmetic for the family, and make adds the base point and stores
 * the finished object in out. From then on calls convert the general numbers to registers of N
 * bits, compute with the curve or the group, and convert back. Public points carry a table holder
 * beside their coordinates, which several threads may use at once.
 */
#include "ecc/system_params.h"

#include <atomic>

#include "common/memory.h"
#include "curve/binary_curve.h"
#include "curve/group.h"
#include "curve/prime_curve.h"
#include "ecc/curve_values.h"

using namespace velkor;

namespace {

/// The domain parameters over a curve of N bits.
template <std::size_t N>
class TECSystemParams final : public IECSystemParams {
public:
    using Affine = WeierstrassPoint<N>;
    using Reg = TBigReg<N>;
    using Curve = WeierstrassCurve<N>;
    using Table = typename Curve::Table;

    /// Completes a curve with what else values has. -23 for a base point that is not on it.
    static int make(const CurveValues& values, std::shared_ptr<const Curve> curve, SharedCurve& out);

    // The members are built in the order of their declaration: the group needs m_curve, since the
    // parameter has been moved from, and the cofactor needs the group. Ready-made multiples are
    // taken only if they begin with this G. If G fails the group test, the cofactor counts as
    // unknown.
    TECSystemParams(std::shared_ptr<const Curve> curve, const Affine& G, const CurveValues& values)
        : IECSystemParams(N, values.n, values.cofactor), m_curve(std::move(curve)),
          m_group(G, reg(values.n), m_curve, values.cofactor, values.precompute,
                  values.multiples && startsWith(values.multiples, G) ? values.multiples : nullptr),
          m_provenCofactor(m_group.isGroupElement(G) ? values.provenCofactor() : 0) {}

    Point getBasePoint() const override {
        Point G;
        store(m_group.getBaseElement(), G);
        return G;
    }
    void mul(const Number& k, Point& R) const override {
        Reg scalar = reg(k);
        // The result is secret if k is, so both are wiped on every way out, also when mul throws.
        Affine product;
        WipeAtExit guardScalar(scalar), guardProduct(product);
        m_group.mul(scalar, product);
        store(product, R);
    }
    void mul(const Number& k, const Point& Q, Point& R) const override {
        Reg scalar = reg(k);
        Affine product;
        WipeAtExit guardScalar(scalar), guardProduct(product);
        // Q is copied and the product is kept apart until the end, which is what lets R be the
        // same object as Q.
        m_curve->mul(affine(Q), scalar, product);
        store(product, R);
    }
    void add(const Point& P, const Point& Q, Point& R) const override {
        Affine sum;
        WipeAtExit guard(sum);
        m_curve->add(affine(P), affine(Q), sum);
        store(sum, R);
    }
    void mulAddPublic(const Number& u, const PublicPoint& Q, const Number& v, Point& R) const override {
        const Affine P = affine(Q);
        Affine sum;
        // The cast relies on multiples coming from parameters of the same N. Once a table is ready
        // it is used whatever Q holds, so the coordinates of a public point must not change while
        // its multiples stay.
        if (const Table* table = Q.multiples ? static_cast<Multiples*>(Q.multiples.get())->use(P) : nullptr)
            m_group.mulAddPublic(reg(u), *table, reg(v), sum);
        else
            m_group.mulAddPublic(reg(u), P, reg(v), sum);
        store(sum, R);
    }
    std::shared_ptr<void> prepareMultiples() const override { return std::make_shared<Multiples>(*m_curve); }
    bool contains(const Point& Q) const override { return m_curve->check(affine(Q)) == Ok; }
    bool isOwnNegative(const Point& Q) const override {
        Affine negative = affine(Q);
        // On a prime curve only y changes sign, so a point with y = 0 equals its negative. On a
        // binary curve y becomes x + y, so that happens when x = 0.
        m_curve->neg(negative);
        return number(negative.x) == Q.x && number(negative.y) == Q.y;
    }
    int randomPoint(IRNG* rng, Point& R) const override {
        Affine P;
        const int code = m_group.generateElementLargeOrder(rng, m_group.getGroupOrder(), P);
        if (code == Ok)
            store(P, R);
        return code;
    }
    void mulCoordinates(Number& r, const Number& a, const Number& b) const override {
        Reg product;
        m_curve->mulCoordinates(reg(a), reg(b), product);
        r = number(product);
    }

    int loadPoint(PublicPoint& Q, const void* data, std::size_t len, PointCheck check,
                  bool prefixed) const override;
    int savePoint(const Point& Q, void* out, std::size_t& len, unsigned format) const override {
        return affine(Q).Store(out, len, m_curve.get(), format);
    }

    static Reg reg(const Number& value) {
        Reg r{};
        memcpy(r.limb, value.limb, sizeof value);
        return r;
    }

private:
    /// The table of a public key, made when the key has been used and is used again. Who comes while another
    /// thread makes it does without.
    class Multiples {
    public:
        explicit Multiples(const Curve& curve) : m_curve(curve) {}

        const Table* use(const Affine& Q) {
            // The first use counts 0 to 1 and gets null; the second sees 1 and makes the table. If
            // two threads come second together, fetch_add gives 1 to just one of them. The load in
            // front stops the counting, and the writes to shared memory, once 2 is reached.
            if (m_uses.load(std::memory_order_relaxed) < 2 && m_uses.fetch_add(1) == 1)
                make(Q);
            return m_ready.load(std::memory_order_acquire);
        }
        const Table* make(const Affine& Q) {
            // loadPoint calls this directly; the 2 keeps a later use from making the table again.
            // If makeTable gives null, use goes on returning null and the callers compute without
            // a table.
            m_uses = 2;
            m_table = m_curve.makeTable(Q, TableSize::Small);
            // Must follow the assignment to m_table: whoever reads the pointer with acquire then
            // sees the finished table.
            m_ready.store(m_table.get(), std::memory_order_release);
            return m_table.get();
        }

    private:
        // A reference, not a share: the curve must outlive each use of the holder.
        const Curve& m_curve;
        std::atomic<int> m_uses = 0;
        std::atomic<const Table*> m_ready = nullptr;
        std::unique_ptr<const Table> m_table;
    };

    static Number number(const Reg& r) {
        Number value{};
        memcpy(value.limb, r.limb, sizeof(Limb) * Reg::value);
        return value;
    }
    /// Straight to its place: a copy on the way would stay on the stack.
    static void store(const Affine& P, Point& R) {
        // Clears the limbs above the size of this curve, which the copies below do not reach. For
        // a PublicPoint this touches the coordinates alone and leaves multiples as they were.
        R = {};
        memcpy(R.x.limb, P.x.limb, sizeof(Limb) * Reg::value);
        memcpy(R.y.limb, P.y.limb, sizeof(Limb) * Reg::value);
    }
    static Affine affine(const Point& P) {
        Affine value;
        value.x = reg(P.x);
        value.y = reg(P.y);
        return value;
    }
    static bool startsWith(const unsigned char* multiples, const Affine& G) {
        // The table is expected to open with x and then y of G, for 521 bits 66 bytes each.
        constexpr std::size_t bytes = (N + 7) / 8;
        return memcmp(multiples, G.x.limb, bytes) == 0 && memcmp(multiples + bytes, G.y.limb, bytes) == 0;
    }
    /// Rebuilds a point that was loaded without y.
    static int complete(const Curve& curve, Affine& P) {
        // Form 4 brings its own y, and only the range of both coordinates is tested. Whether such
        // a point satisfies the equation is left to check, which the callers run afterwards,
        // loadPoint only for PointCheck::On.
        if (P.form != 4)
            return curve.restore(P.x, P, P.form);
        return curve.isCoordinate(P.x) && curve.isCoordinate(P.y) ? Ok : ErrNoSuchPoint;
    }

    const std::shared_ptr<const Curve> m_curve;
    const TAdditiveGroup<N, Affine> m_group;
    const unsigned m_provenCofactor; ///< 0 if unknown
};

template <std::size_t N>
int TECSystemParams<N>::loadPoint(PublicPoint& Q, const void* data, std::size_t len, PointCheck check,
                                  bool prefixed) const {
    if (prefixed && len == 0)
        return ErrBadLength;
    Affine P;
    if (const int code = P.Load(static_cast<const unsigned char*>(data), len, prefixed))
        return code;
    if (const int code = complete(*m_curve, P))
        return code;
    const auto multiples = std::make_shared<Multiples>(*m_curve);
    if (check == PointCheck::On) {
        if (const int code = m_curve->check(P))
            return code;
        // An empty answer means that the quick test could not decide, and the multiplication by
        // the order must. The table made for that stays in the holder, so mulAddPublic has it from
        // the first use on.
        std::optional<bool> inGroup = m_curve->isInSubgroup(P, m_provenCofactor);
        if (!inGroup) {
            // The table makes up for its cost in the check alone.
            const Table* const table = multiples->make(P);
            inGroup = table ? m_group.isGroupElement(*table) : m_group.isGroupElement(P);
        }
        if (!*inGroup)
            return ErrNotInGroup;
    }
    // Q is first written here, after the last test. The new holder has to replace the old one
    // together with the coordinates, as a table belongs to one point.
    store(P, Q);
    Q.multiples = multiples;
    return Ok;
}

template <std::size_t N>
int TECSystemParams<N>::make(const CurveValues& values, std::shared_ptr<const Curve> curve,
                             SharedCurve& out) {
    Affine G;
    // A base point that cannot be read is a bad parameter; one that can be read but is not on the
    // curve gives ErrNoSuchPoint. out is assigned after both tests and keeps its value on failure.
    if (G.Load(values.basePoint, values.basePointLen, values.basePointPrefixed) != Ok)
        return ErrBadParamValue;
    if (complete(*curve, G) != Ok || curve->check(G) != Ok)
        return ErrNoSuchPoint;
    out = std::make_shared<const TECSystemParams>(std::move(curve), G, values);
    return Ok;
}

/// make.operator()<N>() for the N that equals bits; -9 if it is none of them.
template <std::size_t... sizes, class Make>
int forSize(std::size_t bits, Make make) {
    int code = ErrBadKeySize;
    (void)((bits == sizes && (code = make.template operator()<sizes>(), true)) || ...);
    return code;
}

} // namespace

int velkor::buildCurve(const CurveValues& values, const CurveFamily& family, SharedCurve& out) {
    if (family.isPrime())
        return forSize<160, 192, 224, 225, 256, 320, 384, 512, 521>(values.bits, [&]<std::size_t N>() {
            using Params = TECSystemParams<N>;
            auto curve = makePrimeCurve<N>(Params::reg(values.p), Params::reg(values.a),
                                           Params::reg(values.b), values.team);
            return Params::make(values, std::move(curve), out);
        });
    const auto form =
        family.kind == CurveFamily::DSTU4145 ? BinaryCurveForm::DSTU4145 : BinaryCurveForm::IEEE1363;
    return forSize<163, 167, 173, 179, 191, 233, 257, 283, 307, 367, 409, 431, 571>(
        values.bits, [&]<std::size_t m>() {
            using Params = TECSystemParams<m>;
            // Of a, only whether it is zero counts here.
            auto curve = makeBinaryCurve<m>(form, Params::reg(values.p), !values.a.isZero(),
                                            Params::reg(values.b), values.team);
            // makeBinaryCurve can refuse its values by returning null, which must be caught before
            // make uses the curve.
            return curve ? Params::make(values, std::move(curve), out) : ErrBadParamValue;
        });
}
