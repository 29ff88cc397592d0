#pragma once

#include <cstddef>

#include <velkor/export.h>
#include <velkor/random.h>

/// An unsigned number of fixed size: N bits and 64 more above them, which take carries. Operations wrap
/// there. All numbers of one operation are of the same size, else std::bad_cast is thrown before anything
/// changes; any of them may be the same object. No operation runs in constant time.
class VELKOR_API IBigNum {
public:
    virtual void Zero() = 0;
    virtual bool IsZero() const = 0;
    virtual void One() = 0;
    virtual bool IsOne() const = 0;
    virtual bool IsEven() const = 0;
    /// Index of the highest and of the lowest set bit, -1 for zero.
    virtual int MSB() const = 0;
    virtual int LSB() const = 0;
    /// Bits 0 to N; -1 above.
    virtual int GetBit(std::size_t bit) const = 0;
    virtual void SetBit(std::size_t bit) = 0;
    virtual void ClearBit(std::size_t bit) = 0;
    /// Reads text in a radix from 2 to 63, small letters from a to f alone; what is no digit is skipped. With
    /// bigEndian false the bytes of the number are turned around, and zeros in front lost: use Load for
    /// bytes. False for another radix, a null text or a number of more than N bits, which is cut.
    virtual bool FromString(const char* text, std::size_t radix, bool bigEndian) = 0;
    /// Writes text with a final null character; zero is the empty text. The digits above 9 are the characters
    /// from 'A' on. len counts characters; if text is null or too short, the answer is false and len the
    /// length needed.
    virtual bool ToString(char* text, std::size_t& len, std::size_t radix) const = 0;
    virtual bool FromString(const wchar_t* text, std::size_t radix, bool bigEndian) = 0;
    virtual bool ToString(wchar_t* text, std::size_t& len, std::size_t radix) const = 0;
    /// Little-endian bytes: any number up to N/4 in, exactly N/8 out, without carries.
    virtual int Load(const unsigned char* bytes, std::size_t len) = 0;
    virtual int Save(unsigned char* bytes, std::size_t& len) const = 0;
    /// N.
    virtual std::size_t GetBitSize() const = 0;
    virtual void Add(IBigNum& result, const IBigNum& b) const = 0;
    virtual void Inc() = 0;
    virtual void Sub(IBigNum& result, const IBigNum& b) const = 0;
    virtual void Dec() = 0;
    /// The whole product of the low N bits of both numbers. Mod brings it back below a modulus; any other
    /// operation sees and keeps its low N + 64 bits alone.
    virtual void Mul(IBigNum& result, const IBigNum& b) const = 0;
    virtual void Sqr(IBigNum& result) const = 0;
    virtual void Shl(std::size_t count) = 0;
    virtual void Shr(std::size_t count) = 0;
    /// -1, 0 or 1 as this number is below, equal to or above b.
    virtual int Cmp(const IBigNum& b) const = 0;
    /// Nothing happens for m = 0.
    virtual void Mod(const IBigNum& m) = 0;
    /// result = the low N bits of this number to the power e, modulo m; 1 for e = 0. Else nothing happens
    /// where m is 0.
    virtual void Pow(IBigNum& result, const IBigNum& e, const IBigNum& m) const = 0;
    /// Replaces the low len bytes by random ones; on failure the number is unchanged.
    virtual int Rand(IRNG* rng, std::size_t len) = 0;
    /// Copies this number into the other one.
    virtual int Mov(IBigNum& to) = 0;
    /// Keeps bits 0 to top.
    virtual int ClearUpperBits(std::size_t top) = 0;
    /// Wipes and frees the object.
    virtual int Destroy() = 0;

protected:
    virtual ~IBigNum() {}
};

extern "C" {
/// Makes a zero of the given size in bits, rounded up to a multiple of 64: 64 to 512, 1024, 1536, 2048, 3072,
/// 3584, 3840, 4096, 7168, 8192, 15360 or 16384. -9 for other sizes.
VELKOR_API int createBigNum(std::size_t bits, IBigNum** ppNumber);
}
