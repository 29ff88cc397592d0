#pragma once

#include <cstddef>

#include <velkor/export.h>

/// This encrypts with AES-256-GCM; examples/password.cpp does it with a file and a password:
///
///     ISymCipher* cipher = nullptr;
///     createSymCipherCtx(velkor::aeadId(velkor::alg::AES_256, velkor::mode::GCM), 0, &cipher);
///     cipher->SetKey(key, 256, true);                           // false to decrypt
///     cipher->Init(iv, 12);                                     // another IV for each message
///     int code = cipher->FinalBytes(out, outLen, message, len); // out: len + 16 bytes
///     cipher->Destroy();

namespace velkor {

/// How FinalBytes fills the last block of a message, with n bytes missing.
///
/// The plain types fill a block that the message began and add nothing to a message of whole blocks, so after
/// decryption such a message cannot be told from a padded one. The FORCE types add a block of padding to it.
/// Choose PKCS7_FORCE for what is usually called PKCS #7 padding, but NONE for stream ciphers and
/// authenticated modes: they add no such block, and RemovePadding can then cut the message, with code 0.
namespace padding {
constexpr unsigned NONE = 0;       ///< a mode that needs whole blocks refuses a message that ends inside one
constexpr unsigned PKCS7 = 1;      ///< n bytes of value n
constexpr unsigned FIPS80038A = 2; ///< a 1 bit after the last bit of the message, then 0 bits
constexpr unsigned X923 = 3;       ///< zeros, the last byte n
constexpr unsigned ZEROS = 4;      ///< removed together with zeros that end the message itself
constexpr unsigned SPACES = 5;     ///< removed as whatever byte comes last, with all its repetitions
constexpr unsigned DSTU7624 = 6;   ///< as FIPS80038A
constexpr unsigned COUNT = 7;      ///< as PKCS7
constexpr unsigned COUNT_MINUS_ONE = 8; ///< n bytes of value n - 1
constexpr unsigned PKCS7_FORCE = 9;
constexpr unsigned FIPS80038A_FORCE = 10;
constexpr unsigned X923_FORCE = 11;
constexpr unsigned ZEROS_FORCE = 12;
constexpr unsigned SPACES_FORCE = 13;
constexpr unsigned DSTU7624_FORCE = 14;
constexpr unsigned COUNT_FORCE = 15;
} // namespace padding

} // namespace velkor

/// A cipher in one mode of operation.
///
/// A message: SetSpecParam as needed, SetKey, Init, then ProcessBlocks (whole blocks) or ProcessBytes (pieces
/// of any length), never both, and one FinalBytes; after decryption RemovePadding. FinalBytes alone does for
/// a message that is at hand as a whole. The next message starts with Init.
///
/// GCM, ChaCha20-Poly1305 and CCM of DSTU 7624 authenticate, and no other mode, even if made by aeadId. Make
/// these three by it: they write the tag after the ciphertext and take both together to decrypt. Plaintext is
/// written before the tag is checked: use none of it unless FinalBytes returned 0.
///
/// What single modes want besides:
///
/// - GCM of all ciphers and CCM of DSTU 7624, if made by cipherId, decrypt with the ciphertext alone counted
///   in len and read the tag after it: with both in len, past the buffer.
/// - CCM of AES: the MAC object of the mode (macId) makes the tag. Encrypt it first, filled up to one block,
///   then the message.
/// - GCM of DSTU 7624: neither make nor accept a message that ends inside a block, or an empty one without
///   associated data. Anybody can forge the former without a key, and the tags of both give away the
///   authentication key, with which others can be forged. Pad the message yourself, or use CCM. Old messages
///   that end inside a block open only with the padding type of their encryption. The tag does not cover the
///   IV: give that as associated data, too.
/// - CFB, GCM and CCM of DSTU 7624: other tools take whole blocks alone, of associated data as well. In CFB
///   fill up the last block and cut the result. Their CCM needs associated data, and 32 as parameter 8.
/// - KW and KW_P notice a change in RemovePadding alone, and KW only if that and FinalBytes are given
///   padding::DSTU7624: with another type a changed key comes back as if it were right, and the right one may
///   come back cut. KW is for whole blocks: other messages come back with what completed them.
class VELKOR_API ISymCipher {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    /// The numbers belong to the cipher and serve each of its modes, whether the mode reads the value or not.
    /// A wrong one often passes with code 0: given to ChaCha20 as 1, as AES has it, up to 4 bytes of
    /// associated data set the block counter, and nothing authenticates them.
    ///
    ///   AES            1 associated data
    ///                  3 tag length, 4 bytes: 1 to 16 (default); below 12 forgeries come through by trying
    ///   DSTU 7624      0, 1 S-boxes and their inverses, 1024 bytes each: set both
    ///                  2, 3 diffusion matrix and its inverse, 64 bytes each: set both
    ///                  5 associated data
    ///                  6 message length for CCM, 8 bytes
    ///                  7 tag length, 4 bytes: 1 to the block size (default); as for AES
    ///                  8 width of the CCM length field in bits, 8 bytes: 8, 16 ... 64, without default
    ///   DSTU 8845      0 S-boxes, 1024 bytes
    ///                  1 diffusion matrix, 64 bytes
    ///   GOST 28147-89  0 S-box in the format that flags names, default DKE 1
    ///   RC5            0 number of rounds, 4 bytes: 0 to 255, default 12
    ///   ChaCha20       0 associated data
    ///                  1 first block counter, 4 bytes
    ///
    /// Set associated data before Init: the tag does not cover later ones, and nothing tells. They stay for
    /// all further messages, until others come or Clear. DSTU 7624 in CCM needs the length of each message
    /// before Init and does not check it: a wrong one shows at a peer that sets the right one, as -15.
    ///
    /// S-boxes, matrices and rounds are in force from the next SetKey (GOST 28147-89: at once), a tag length
    /// at once, even for the message under way (in CCM set it before Init), and the rest from the next Init.
    ///
    /// Formats of the GOST 28147-89 S-box: 0 = one entry a byte, row after row (128 bytes); 1 = two entries a
    /// byte, the first in the high half (64 bytes); 2 = two rows side by side, the first in the low half (64
    /// bytes); 3 = as GetSpecParam returns it (4096 bytes); 4 = as 1, the first in the low half.
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) = 0;
    /// Offered for GOST 28147-89 and RC5.
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) = 0;
    virtual unsigned GetMode() const = 0;
    virtual std::size_t GetBlockSize() const = 0;
    virtual std::size_t GetIVSize() const = 0;
    virtual std::size_t GetKeySize() const = 0; ///< in bytes; for RC2 always 128
    /// The key lengths of the cipher, of which an object of DSTU 8845 takes one; any pointer may be null.
    virtual void GetKeyBitLens(std::size_t* min, std::size_t* max, std::size_t* step) const = 0;
    /// bits is 8 * sizeof key: given sizeof key, RC2, RC4 and RC5 may use an eighth of the key and return 0.
    virtual int SetKey(const void* key, std::size_t bits, bool encrypt) = 0;
    /// Copies the key out; its length comes in bits. key needs room for the longest key of the cipher.
    virtual int GetKey(void* key, std::size_t* bits) = 0;
    virtual bool IsEncryption() const = 0;
    /// Starts a message: call it for each one, after SetKey. Else modes with a tag answer -16 or -12; others
    /// may go on, with an old key or key stream, no IV, or ECB in place of XTS. Never give a key the same IV
    /// twice, or none (null, 0) twice.
    ///
    ///                                IV                        messages under           without one
    ///   GCM               AES        any, best 12 bytes        64 GiB                   -6
    ///                     DSTU 7624  one block                 no limit                 -6
    ///   CCM               AES        7 to 13 bytes             13: 64 KiB, 12: 16 MiB   the same each time
    ///                     DSTU 7624  one block                 2^(parameter 8) bytes    zeros
    ///   ChaCha20-Poly1305            12 bytes                  256 GiB                  the last one again
    ///   ChaCha20                     12 bytes                  256 GiB                  the last one again
    ///   DSTU 8845                    32 bytes                  no limit                 zeros after SetKey
    ///   CBC                          one block, at random      no limit                 zeros
    ///   CFB               DSTU 7624  one block, at random      no limit                 goes on
    ///                     others     one block, at random      no limit                 zeros
    ///   OFB                          one block                 no limit                 zeros
    ///   XTS                          one block                 no limit                 goes on
    ///   CTR               AES        one block, 2nd half 0     no limit                 zeros
    ///                     RC5_64     one block, 1st half 0     no limit                 zeros
    ///                     DSTU 7624  one block                 no limit                 goes on
    ///                     GOST       one block                 no limit                 the same each time
    ///                     others     one block, 2nd half 0     32 GiB                   zeros
    ///   RC4, ECB, KW, KW_P           none; RC4 needs a new key for each message
    ///
    /// Longer messages get -6 (in encryption alone), repeated key stream (CTR, ChaCha20), what no other tool
    /// reads (CCM of AES) or a tag for a cut length (CCM of DSTU 7624). With blocks of 8 bytes, CBC and CFB
    /// want another key long before 32 GiB in all, where equal blocks of ciphertext are likely and tell of
    /// the plaintext. "Goes on": from the last block, in a new object from zeros; decryption does not follow
    /// in XTS, nor in CFB after a message that ended inside a block. DSTU 8845 goes on until the next SetKey.
    virtual int Init(const void* iv = nullptr, std::size_t len = 0) = 0;
    /// Writes GetIVSize() bytes, whatever len says: the last IV, cut or with zeros after it if it had
    /// another length; after Init without an IV zeros, but for ChaCha20 the nonce in use.
    virtual int GetIV(void* iv, std::size_t* len) const = 0;
    virtual bool IsInit() const = 0;
    /// out may be in.
    virtual int ProcessBlocks(void* out, const void* in, std::size_t nBlocks) = 0;
    /// Writes the blocks that the bytes given so far complete and keeps the rest. out must not overlap in and
    /// needs room for len + GetBlockSize() bytes; outLen is not read.
    virtual int ProcessBytes(void* out, std::size_t& outLen, const void* in, std::size_t len) = 0;
    /// Ends the message with its last len bytes, 0 or more. out needs room for all that is not yet written,
    /// with padding and tag; key wrap returns the whole message with up to three blocks more. out may be in
    /// unless ProcessBytes came before; outLen is not read. lastBits: how many leading bits of the last byte
    /// belong to the message; 8 for padding by bits if that byte completes a block. -15: the tag is wrong, or
    /// a bit of the message, the IV or the associated data. A message decrypted in place is lost then.
    virtual int FinalBytes(void* out, std::size_t& outLen, const void* in, std::size_t len,
                           std::size_t lastBits = 8, unsigned padType = velkor::padding::NONE) = 0;
    /// Finds the end of the message in len decrypted bytes, not faults: long messages get 0 with a wrong key,
    /// too. Key wrap alone checks the integrity of the message here: -15. After ProcessBytes the padding may
    /// be in what that wrote: keep its last block. lastBits: 8 if the last byte is whole, with KW_P 0. DSTU
    /// 7624 in CFB pads in front of the last data (padding by bits excepted): give its last block alone, the
    /// data being its last outLen bytes.
    virtual int RemovePadding(std::size_t& outLen, std::size_t& lastBits, void* buf, std::size_t len,
                              unsigned padType) = 0;
    /// The message under way is given by ProcessBytes.
    virtual bool IsByteProcess() const = 0;
    /// Fixed answers of each mode, and no guide: ChaCha20-Poly1305 says true and takes any length.
    virtual bool IsBlockProcess() const = 0;
    virtual bool IsPaddingRequired() const = 0;
    /// Offered by no mode: does nothing.
    virtual int GoToStep(std::size_t nStep) = 0;
    /// Forgets all that was set or given, but the tables of GOST 28147-89 and DSTU 8845.
    virtual int Clear() = 0;

protected:
    ~ISymCipher() {}
};

extern "C" {
/// Makes the cipher object that cipherId(...) or aeadId(...) names; -4 for a mode that the cipher lacks.
/// reserved is not read: pass 0.
///
///     AES                                         ECB OFB CFB CBC CTR GCM CCM
///     DSTU 7624                                   the same, XTS, KW and KW_P
///     DES, triple DES, GOST 28147-89, RC2, RC5    ECB OFB CFB CBC CTR
///     ChaCha20                                    STREAM and CHACHA20_POLY1305
///     DSTU 8845, RC4                              any number: they have one mode
VELKOR_API int createSymCipherCtx(unsigned algId, unsigned reserved, ISymCipher** ppSymCipher);
}

/// The AES part of createSymCipherCtx. Takes any class byte, but only that of aeadId counts the tag in len.
VELKOR_API int parseCipherAesModes(unsigned algId, unsigned reserved, ISymCipher** ppSymCipher);
