/*
 * Declares library classes by hand, builds objects from these declarations and runs the library's
 * member functions on them. The order and size of the fields, the bases and the order of the
 * virtual functions therefore have to agree with the library, or a call reads the wrong memory or
 * reaches the wrong function. The simpler classes run inside fenced, which watches the memory
 * behind the object and what the destructor leaves; curves, rings and fields are checked by their
 * results.
 */
#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <malloc.h>
#include <new>
#include <type_traits>

// Programs have declarations of their own, like these, and make the objects from them. So the members have to
// stand in these places, and nothing may be written after the last.

struct CAesImpl {
    // The struct declares no virtual function, so the place of the table pointer is kept by an
    // ordinary member, which nothing here sets.
    void* virtualFunctions;
    unsigned keys[60];
    unsigned char state[16];
    unsigned char settings[56];

    void preset_key_256(const void* key);
    void inv_key(unsigned rounds);
    void encrypt_state_256();
    void decrypt_state_256();
};

struct CTripleDes {
    unsigned keys[32], right, left;
    unsigned char checks;
    unsigned keysOfPasses[3][32];
    std::size_t bits, bytes;

    CTripleDes();
    virtual ~CTripleDes();
    int SetKey(const void* key, std::size_t bits, bool encrypt);
    void crypt_state();
};

unsigned long desInitialPermutation(unsigned char, unsigned char, unsigned char, unsigned char, unsigned char,
                                    unsigned char, unsigned char, unsigned char);
unsigned long desFinalPermutation(unsigned char, unsigned char, unsigned char, unsigned char, unsigned char,
                                  unsigned char, unsigned char, unsigned char);

struct CGOST2814789 {
    unsigned keys[8], table[4][256], N1, N2;

    CGOST2814789();
    virtual ~CGOST2814789();
    void encrypt_state();
};

template <std::size_t N>
struct THashingCache {
    alignas(16) unsigned char buffer[N];
    std::size_t fill;

    virtual void ProcessBlocks(const unsigned char* blocks, std::size_t count) = 0;
    virtual ~THashingCache() {}
};
struct CHashUnifier {
    virtual int SetKey(const void*, std::size_t) { return 0; } // instead of which the library's is called

protected:
    // Objects cannot be deleted through this base, and SetKey is the only virtual function in its
    // table.
    ~CHashUnifier() = default;
};

// The second base brings a table pointer of its own, which stands between fill and state. IV and
// Transform are new virtual functions, so their order here decides their places in the table.
struct CSHA160 : THashingCache<64>, CHashUnifier {
    unsigned state[5], blocks[2];

    CSHA160();
    void ProcessBlocks(const unsigned char* blocks, std::size_t count) override;
    ~CSHA160() override;
    virtual const unsigned* IV() const;
    virtual void Transform(const unsigned char* block);
};

struct CGOST3431195 : THashingCache<32>, CHashUnifier {
    unsigned char sum[32], hash[32], length[32];
    CGOST2814789 cipher;

    CGOST3431195();
    void ProcessBlocks(const unsigned char* blocks, std::size_t count) override;
    ~CGOST3431195() override;
    int FinishBits(unsigned char lastByte, std::size_t nBits);
};

template <std::size_t N>
struct TBigReg {
    // Twice the limbs of N rounded up to 128 bits, and two more: 256 bits give 4 * 2 + 2 = 10, 163
    // bits the same, 512 bits 18. The count is even, so the size is a multiple of 16 without
    // filling.
    alignas(16) unsigned long limb[4 * ((N + 127) / 128) + 2];
};
// Never defined here: it only serves as a template argument, which is part of the names by which
// the library's functions are found.
template <std::size_t N>
class TBigNum;
template <std::size_t N>
class TBigPoly;

template <std::size_t N, class Number>
struct TBarrettReducer {
    TBigReg<N> registers[2];
    unsigned long lengths[5];
    virtual ~TBarrettReducer();
};
template <std::size_t N, class Number>
struct TBarrettReducerMx : TBarrettReducer<N, Number> {};
template <std::size_t N>
class TLargeNum2x;

template <std::size_t N, class Number>
struct IRing {
    virtual ~IRing() {}
};
// Each name in the long declaration is a virtual function of its own, overloads included, so
// moving one would shift the calls of those after it.
template <std::size_t N, class Reg, class Number, class Reducer>
struct TIntRing : IRing<N, Number>, Reducer {
    Reg exponent;
    bool hasExponent;

    TIntRing(const Reg& n, const Reg& e);
    ~TIntRing() override;
    virtual const Reg& getModule();
    virtual unsigned long getModuleBitSize();
    virtual void modReduce(const Reg&, Reg&), modMul(const Reg&, const Reg&, Reg&),
        modMul(const Reg&, unsigned long, Reg&), modSqr(const Reg&, Reg&),
        modShl(const Reg&, unsigned long, Reg&), modShr(const Reg&, unsigned long, Reg&),
        modShl(const Reg&, Reg&), modShr(const Reg&, Reg&), modAdd(const Reg&, const Reg&, Reg&),
        modSelfAdd(const Reg&, Reg&), modAdd(const Reg&, unsigned long, Reg&),
        modSelfAdd(unsigned long, Reg&), modSub(const Reg&, const Reg&, Reg&), modSelfSub(const Reg&, Reg&),
        modSub(const Reg&, unsigned long, Reg&), modSelfSub(unsigned long, Reg&),
        modInverse(const Reg&, Reg&), rand(class IRNG*, Reg&), rand(Reg&), modNeg(Reg&),
        modNeg(const Reg&, Reg&), modPow(const Reg&, const Reg&, Reg&), modPow(const Reg&, Reg&),
        modPow(const Reg&, unsigned long, Reg&);
};
template <std::size_t N, unsigned t, unsigned c>
struct TGMersenneReducer {
    TBigReg<N> module;
    unsigned long lengths[2], factor;
    virtual ~TGMersenneReducer();
};
template <std::size_t N, unsigned>
struct TMersenneReducer {
    TBigReg<N> module;
    unsigned long lengths[2];
    virtual ~TMersenneReducer();
};
template <std::size_t m, unsigned k>
struct TPolynomialReducer {
    // With k = 255 there are 65 registers, otherwise one, so the two kinds differ much in size.
    TBigReg<m> registers[k == 255 ? 65 : 1];
    unsigned long lengths[2];
    virtual ~TPolynomialReducer();
};

template <std::size_t N>
struct IField;
template <std::size_t N, class Number>
struct TAffineECPoint final {
    unsigned char form = 4;
    TBigReg<N> x, y;
    virtual void Infinity();
};
template <std::size_t N, class Number>
struct TPrjECPoint final {
    TBigReg<N> X, Y, Z;
    virtual void Infinity();
    virtual bool IsInfinity() const;
};
template <std::size_t N, class Number>
struct IKoblitzCurveEquation {
    using Affine = TAffineECPoint<N, Number>;
    using Projective = TPrjECPoint<N, Number>;
    // The order of these functions is the order of the table, and overloads of one name do not
    // stand together throughout; they must not be sorted.
    virtual ~IKoblitzCurveEquation();
    virtual IField<N>* getBaseField() const;
    virtual IField<N>* getOrderField() const;
    virtual void toAffine(const Projective&, Affine&);
    virtual void add(const Affine&, const Affine&, Affine&);
    virtual void sub(const Affine&, const Affine&, Affine&);
    virtual void dbl(const Affine&, Affine&);
    virtual void add(const Projective&, const Projective&, Projective&);
    virtual void dbl(const Projective&, Projective&);
    virtual void addmx(const Projective&, const Projective&, Projective&);
    virtual void addmx(const Projective&, const Affine&, Projective&);
    virtual void neg(Affine&);
    virtual void neg(Projective&);
    virtual unsigned char compress(const Affine&, TBigReg<N>& out, bool prefixed);
    virtual int restore(const TBigReg<N>&, Affine&, unsigned kind);
    virtual void randPoint(void* rng, Affine&);
    virtual int check(const Projective&) const;
    virtual int check(const Affine&) const;
    virtual void phi(const Affine&, TBigReg<N>&);
    virtual void mul(const Affine&, const TBigReg<N>& k, Affine&);
    virtual void mul(const Affine&, unsigned long k, Affine&);
};
template <std::size_t N, class Number>
struct TFpKoblitzCurveEquation : virtual IKoblitzCurveEquation<N, Number> {
    unsigned long b;
    IField<N>*baseField, *orderField;

    TFpKoblitzCurveEquation(unsigned long b, IField<N>*, IField<N>*);
    ~TFpKoblitzCurveEquation() override;
};
template <std::size_t m, class Number>
struct TF2mEllipticCurveEquationW {
    TBigReg<m> b;
    IField<m>*baseField, *orderField;
    long a;

    TF2mEllipticCurveEquationW(bool a, const TBigReg<m>& b, IField<m>*, IField<m>*);
    virtual ~TF2mEllipticCurveEquationW();
    int check(const TAffineECPoint<m, Number>&) const;
};

template <std::size_t N>
struct IField {
    virtual ~IField() {}
    virtual const TBigReg<N>& getModule() = 0;
    virtual unsigned long getModuleBitSize() = 0;
};
template <std::size_t N, class Reducer>
struct TFpField : Reducer, virtual IField<N> {
    explicit TFpField(const TBigReg<N>& p);
    ~TFpField() override;
    const TBigReg<N>& getModule() override;
    unsigned long getModuleBitSize() override;
};
template <std::size_t m, class Reducer, class Number>
struct TF2mField : Reducer, virtual IField<m> {
    explicit TF2mField(const TBigReg<m>& f);
    ~TF2mField() override;
    const TBigReg<m>& getModule() override;
    unsigned long getModuleBitSize() override;
};

namespace {

const unsigned char key[32] = {0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 12, 13, 14, 15,
                               16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31};

/// The compiler knows where the interface of a local object stands, and does not ask the object.
template <class Field, std::size_t N>
void expectInterface(const TBigReg<N>& modulus) {
    Field field(modulus);
    IField<N>& interface = field;
    EXPECT_EQ(interface.getModuleBitSize(), N);
    EXPECT_EQ(interface.getModule().limb[0], modulus.limb[0]);
}

/// Through the second base of a hash, without the compiler knowing of which.
int setKey(CHashUnifier& hash) {
    // Because the pointer is volatile, the compiler has to call through the object's table. The
    // result tells which body ran: the one declared above returns 0, the tests expect -1.
    CHashUnifier* volatile object = &hash;
    return object->SetKey(key, 256);
}

/// Lets use(object) work on an object with a fence after it. A destructor of the library leaves no key.
template <class T, class Use>
void fenced(Use use) {
    // The bytes behind the object are counted after its destructor, so a write past the end by any
    // member, the destructor included, changes the count.
    constexpr std::size_t fence = 4096;
    alignas(16) unsigned char room[sizeof(T) + fence];
    std::fill(room, std::end(room), 0xa5);
    T* const object = new (room) T;
    use(*object);
    object->~T();
    EXPECT_EQ(std::count(room + sizeof(T), std::end(room), 0xa5), fence);
    // A type with a trivial destructor, such as CAesImpl, wipes nothing, so it is not searched for
    // the key.
    if (!std::is_trivially_destructible<T>::value) {
        EXPECT_EQ(std::search(room, std::end(room), key, std::end(key)), std::end(room));
    }
    if constexpr (std::has_virtual_destructor<T>::value)
        delete new (memalign(16, sizeof(T))) T; // the address sanitizer sees how it is freed
}

} // namespace

TEST(OwnDeclarations, Aes) {
    fenced<CAesImpl>([](CAesImpl& aes) { // FIPS 197, C.3
        for (int i = 0; i < 16; ++i)
            aes.state[i] = static_cast<unsigned char>(0x11 * i);
        aes.preset_key_256(key);
        aes.encrypt_state_256();
        EXPECT_EQ(aes.state[0], 0x8e);
        EXPECT_EQ(aes.state[15], 0x89);
        // Turns the round keys of encryption into those of decryption in place, so encryption has
        // to come first.
        aes.inv_key(14);
        aes.decrypt_state_256();
        EXPECT_EQ(aes.state[15], 0xff);
    });
}

TEST(OwnDeclarations, TripleDes) {
    fenced<CTripleDes>([](CTripleDes& des) {
        EXPECT_EQ(des.checks & 3, 0);
        const auto permuted = [](auto permutation, unsigned long block) {
            unsigned char b[8];
            // The bytes go in memory order: the text below enters the permutation as 01 23 45 67
            // 89 ab cd ef.
            memcpy(b, &block, 8);
            return permutation(b[0], b[1], b[2], b[3], b[4], b[5], b[6], b[7]);
        };
        const auto crypt = [&](unsigned long block, bool encrypt) {
            const unsigned long halves = permuted(desInitialPermutation, block);
            des.right = static_cast<unsigned>(halves);
            des.left = static_cast<unsigned>(halves >> 32);
            // The halves are already in place here, so SetKey must leave right and left alone.
            EXPECT_EQ(des.SetKey(key, 192, encrypt), 0);
            des.crypt_state();
            return permuted(desFinalPermutation, des.right | static_cast<unsigned long>(des.left) << 32);
        };
        const unsigned long text = 0xefcdab8967452301, encrypted = 0x0cc06ecb8bdcf7a2; // by openssl des-ede3
        EXPECT_EQ(crypt(text, true), encrypted);
        EXPECT_EQ(crypt(encrypted, false), text);
        // The key is written into the fields in the clear, so that the search in fenced finds it
        // if the destructor leaves them.
        memcpy(des.keys, key, sizeof key);
        memcpy(des.keysOfPasses, key, sizeof key);
    });
}

TEST(OwnDeclarations, Gost28147) {
    fenced<CGOST2814789>([](CGOST2814789& gost) {
        // The or is 0 only if each of the fields is 0.
        EXPECT_EQ(gost.keys[7] | gost.N1 | gost.N2, 0u);
        EXPECT_EQ(gost.table[0][0], 0x00045000u);
        memcpy(gost.keys, key, sizeof key);
        gost.encrypt_state();
        EXPECT_NE(gost.N2, 0u);
    });
}

TEST(OwnDeclarations, Sha1) {
    fenced<CSHA160>([](CSHA160& sha) { // FIPS 180-4, the example "abc"
        unsigned char block[64] = {'a', 'b', 'c', 0x80};
        // The last byte holds the length of the message in bits, 3 * 8 = 24.
        block[63] = 24;
        EXPECT_EQ(sha.fill | sha.blocks[0] | sha.blocks[1], 0u);
        memcpy(sha.state, sha.IV(), sizeof sha.state);
        sha.Transform(block);
        EXPECT_EQ(sha.state[0], 0xa9993e36u);
        EXPECT_EQ(sha.state[4], 0x9cd0d89du);
        // The implicit copy constructor is compiled here and sets the table pointers itself; the
        // copy must reach the library's SetKey as well.
        CSHA160 copy(sha);
        EXPECT_EQ(setKey(sha), -1);
        EXPECT_EQ(setKey(copy), -1);
    });
}

TEST(OwnDeclarations, Gost34311) {
    fenced<CGOST3431195>([](CGOST3431195& gost) {
        memset(gost.hash, 0, sizeof gost.hash);
        gost.ProcessBlocks(key, 1);
        EXPECT_EQ(gost.sum[31], 31);
        EXPECT_EQ(gost.length[0], 1);
        EXPECT_EQ(gost.FinishBits(0, 0), 0);
        // One block of 32 bytes is 256 bits, 0x0100, so the 1 moves from byte 0 to byte 1.
        EXPECT_EQ(gost.length[1], 1); // in bits
        EXPECT_EQ(setKey(gost), -1);
    });
}

TEST(OwnDeclarations, CurvesThroughTheirInterface) {
    using Number = TBigNum<256>;
    const TBigReg<256> p = {{0xfffffffefffffc2f, ~0ul, ~0ul, ~0ul}};
    // One field serves as base and order field; the two getters only have to return the pointer
    // they were given.
    TFpField<256, TBarrettReducer<256, Number>> field(p);
    TFpKoblitzCurveEquation<256, Number> object(7, &field, &field), *pointer = &object;
    IKoblitzCurveEquation<256, Number>& curve = *pointer; // asks the object where the interface stands
    EXPECT_EQ(curve.getBaseField(), &field);
    EXPECT_EQ(curve.getOrderField(), &field);

    TAffineECPoint<256, Number> G, P, R;
    TBigReg<256> packed = {{1}};
    ASSERT_EQ(curve.restore(packed, G, 2), 0);
    EXPECT_EQ(curve.compress(G, packed, false), 0);
    EXPECT_EQ(packed.limb[0], 2u);
    curve.phi(G, packed);
    EXPECT_EQ(packed.limb[0], 1u);
    // Several calls from here on write to one of their own operands, which the functions have to
    // allow. P goes through 2G, 3G and 2G to -2G.
    curve.dbl(G, P);
    curve.add(P, G, P);
    curve.sub(P, G, P);
    curve.neg(P); // -2G

    TPrjECPoint<256, Number> Q, D;
    Q.X = G.x;
    Q.Y = G.y;
    Q.Z = {{1}};
    curve.dbl(Q, D);
    // Adding a point to itself has to work as doubling. D goes from 2G to 4G, then by one G each
    // to 6G.
    curve.add(D, D, D);
    Q.Z = {{5}}; // from here on it counts as 1
    curve.addmx(D, Q, D);
    curve.addmx(D, G, D);
    curve.neg(D); // -6G
    EXPECT_EQ(curve.check(D), 0);
    curve.toAffine(D, R);
    // -2G and -6G make -8G, while R becomes 2 * 4G = 8G. Opposite points share x and differ in y,
    // which the last two lines check.
    curve.add(P, R, P);
    curve.mul(G, 4, R);
    curve.mul(R, TBigReg<256>{{2}}, R);
    EXPECT_EQ(curve.check(R), 0);
    EXPECT_EQ(P.x.limb[0], R.x.limb[0]);
    EXPECT_NE(P.y.limb[0], R.y.limb[0]);
}

TEST(OwnDeclarations, BinaryCurvesReadAllOfA) {
    // With x = 2 and y = 0 the equation y^2 + xy = x^3 + ax^2 + b needs x^3 + ax^2 = b. As
    // polynomials x^3 is 8 and x^2 is 4, so b = 12 holds only if a counts as 1. The value 256 has
    // a zero low byte, so it counts only if more than that byte is read.
    const TBigReg<163> f = {{0xc9, 0, 1ul << 35}}, b = {{12}};
    TF2mField<163, TPolynomialReducer<163, 255>, TBigPoly<163>> field(f);
    TF2mEllipticCurveEquationW<163, TBigPoly<163>> curve(false, b, &field, &field);
    TAffineECPoint<163, TBigPoly<163>> P;
    P.x = {{2}};
    P.y = {};
    EXPECT_EQ(curve.check(P), -23);
    curve.a = 256;
    EXPECT_EQ(curve.check(P), 0);
}

TEST(OwnDeclarations, CopiedRing) {
    using Reg = TBigReg<512>;
    using Number = TLargeNum2x<512>;
    using Ring = TIntRing<512, Reg, Number, TBarrettReducerMx<512, Number>>;
    // The exponent is 5 + 2^448. Powers of 3 modulo 1000 repeat after 100, and 2^448 leaves 56, so
    // the result is 3^61 = 603. If the high limb were lost, it would be 3^5 = 243.
    const Reg n = {{1000}}, e = {{5, 0, 0, 0, 0, 0, 0, 1}}, base = {{3}};
    alignas(16) unsigned char room[sizeof(Ring)] = {};
    Ring* const ring = new (room) Ring(n, e);
    // The original is destroyed and searched for its secrets before the copy is used, so the copy
    // has to hold modulus and exponent itself.
    Ring copy = *ring;
    ring->~Ring();
    for (const Reg& secret : {n, e}) {
        const auto bytes = reinterpret_cast<const unsigned char*>(&secret);
        EXPECT_EQ(std::search(room, std::end(room), bytes, bytes + sizeof secret), std::end(room));
    }
    Reg power;
    copy.modPow(base, power);
    EXPECT_EQ(power.limb[0], 603u);
    EXPECT_TRUE(copy.hasExponent);
}

TEST(OwnDeclarations, Fields) {
    // The lowest limb is 2^64 - 435, which makes the modulus 2^256 - 435 and fits the 435 of the
    // second reducer.
    const TBigReg<256> p = {{~0ul - 434, ~0ul, ~0ul, ~0ul}};
    expectInterface<TFpField<256, TBarrettReducer<256, TBigNum<256>>>>(p);
    expectInterface<TFpField<256, TGMersenneReducer<256, 1, 435>>>(p);
    expectInterface<TFpField<256, TMersenneReducer<256, 0>>>(p);
    // The top bit is number 128 + 34 = 162, so the modulus is 163 bits long, which is what
    // expectInterface compares with N.
    const TBigReg<163> f = {{0xc9, 0, 1ul << 34}};
    expectInterface<TF2mField<163, TPolynomialReducer<163, 1>, TBigPoly<163>>>(f);
    expectInterface<TF2mField<163, TPolynomialReducer<163, 255>, TBigPoly<163>>>(f);
}
