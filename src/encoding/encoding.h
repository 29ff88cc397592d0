#pragma once

#include <span>

#include <velkor/encoding.h>
#include <velkor/hash.h>
#include <velkor/kdf.h>

#include "common/object.h"
#include "hash/pieces.h"

namespace velkor {

/// What a spec parameter holds. Each encoding numbers those that it has.
enum class Parameter {
    Start,   ///< of the hash
    Salt,    ///< as long as the digest
    Seed,    ///< the same; setting nothing changes nothing
    Padding, ///< without zeros; setting nothing changes nothing
    Label,
    Inside, ///< part of the message that the encoded message carries
    Beside, ///< and that it does not
    Extra,  ///< hashed too
    FirstLength,
    SecondLength, ///< bytes of the digest in use
    SBoxes,
    Matrix,
    Count
};

/// What all encodings share: parameters and hash. Encoded messages are built and read with the most
/// significant byte first; callers have the least significant one first, so turned() reverses theirs.
class Encoding : public IdentifiedObject<IMEM> {
public:
    int EncodeInit(const void*, std::size_t) override { return ErrNotSupported; }
    int EncodeUpdate(const void*, std::size_t) override { return ErrNotSupported; }
    int EncodeFinish(std::size_t, void*, std::size_t&) override { return ErrNotSupported; }
    int Decode(const void*, std::size_t, std::size_t, void*, std::size_t&) override {
        return ErrNotSupported;
    }
    std::size_t GetSpecParamCount() const override { return m_parameters.size(); }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override;

protected:
    static constexpr std::size_t maxDigest = 64;

    /// hash and mask generator (MGF1 over the same hash): null for encodings without them.
    Encoding(unsigned algId, std::span<const Parameter> parameters, Owned<IHash> hash = {},
             Owned<IKDF> mask = {})
        : IdentifiedObject(algId), m_parameters(parameters), m_hash(std::move(hash)), m_mask(std::move(mask)),
          m_nDigest(m_hash ? m_hash->GetDigestSize() : 0) {}

    static constexpr std::size_t bytesFor(std::size_t bits) { return bits / 8 + (bits % 8 != 0); }
    static SecureBuffer turned(const void* bytes, std::size_t len);

    bool has(Parameter p) const { return m_values[std::size_t(p)].set; }
    const SecureBuffer& value(Parameter p) const { return m_values[std::size_t(p)].bytes; }

    void startHash() { m_hash->Init(value(Parameter::Start).data(), value(Parameter::Start).size()); }
    /// out = the digest of a message, or its last bytes if DSTU 7564 is asked for fewer.
    void digest(unsigned char* out, std::size_t len, std::initializer_list<Piece> message);
    /// data = data xor MGF1(seed)
    void mask(unsigned char* data, std::size_t len, Piece seed);

    const std::span<const Parameter> m_parameters;
    const Owned<IHash> m_hash;
    const Owned<IKDF> m_mask;
    const std::size_t m_nDigest; ///< bytes of the digest

private:
    int setTable(bool matrix, const void* pParam, std::size_t size, unsigned flags);

    struct {
        bool set = false;
        SecureBuffer bytes;
    } m_values[std::size_t(Parameter::Count)];
};

/// Encodings that see the message through its digest alone, and so take it in pieces. The running hash tells
/// whether a message is under way.
class DigestEncoding : public Encoding {
public:
    int Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int EncodeInit(const void* pSrc, std::size_t srcLen) override;
    int EncodeUpdate(const void* pSrc, std::size_t srcLen) override;
    int EncodeFinish(std::size_t bits, void* pDst, std::size_t& dstLen) override;
    /// Encodes the message again and compares.
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override;

protected:
    using Encoding::Encoding;

    /// Bytes of the encoded message; 0 if bits are too few.
    virtual std::size_t length(std::size_t bits) const = 0;
    virtual void build(unsigned char* em, std::size_t emLen, std::size_t bits,
                       const unsigned char* digest) = 0;
    /// Whether the values that Encode needs are set.
    virtual bool ready() const { return true; }
    virtual int checkRoom(std::size_t bits, std::size_t& dstLen) const;

    bool m_bEmpty = true; ///< the message so far

private:
    void begin(const void* pSrc, std::size_t srcLen);
    SecureBuffer finish(std::size_t bits);
};

} // namespace velkor
