/*
 * Wraps the classes that implement the library's interfaces, so that chosen virtual calls run
 * inside sealed(). The interface that T derives from selects a specialization of Sealed, whose
 * overrides pass their arguments on to T's own method and return its status unchanged. The
 * wrappers hold no data; what they share is the thread's stack mark, which sealed() sets before
 * the call and restores after it. Methods that a specialization does not override are inherited
 * and run without clearing. create() ties this together by choosing between Sealed<T> and plain T
 * when it is compiled.
 */
#pragma once

#include <concepts>

#include <velkor/agreement.h>
#include <velkor/cipher.h>
#include <velkor/encoding.h>
#include <velkor/encryption.h>
#include <velkor/kdf.h>
#include <velkor/mac.h>
#include <velkor/password.h>
#include <velkor/sharing.h>
#include <velkor/signature.h>

#include "common/memory.h"
#include "common/stack.h"

/// The guard between callers and the objects that handle secrets: it clears the stack after every call that
/// it names. create() puts it around each new object, so nothing else needs to think of it.
namespace velkor {

/// T behind its guard. Objects that have none are made as they are.
template <class T>
class Sealed;

/// Made of all that T is made of, copies included.
template <class T>
class SealedObject : public T {
public:
    // Forwarding lets a wrapper be built from a plain T as well: given a T&, it runs T's copy
    // constructor, and the copy is guarded even if its source was not.
    template <class... Args>
    explicit SealedObject(Args&&... args) : T(std::forward<Args>(args)...) {}
};

/// What the private keys of all kinds have in common.
template <class T, class PublicKey>
class SealedPrivateKey : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    // The qualified T::Generate() is bound statically. A plain Generate() would dispatch back to
    // this override and recurse without end. T must leave the method overridable.
    int Generate() final {
        return sealed([&] { return T::Generate(); });
    }
    // The type of the public key is all that differs between the three kinds, hence the template
    // parameter. What ppPublicKey points to in a caller's frame lies above the cleared range and
    // survives.
    int GeneratePublicKey(PublicKey** ppPublicKey) final {
        return sealed([&] { return T::GeneratePublicKey(ppPublicKey); });
    }
};

// No constraint here refines another, so a T that derives from two of the named interfaces would
// match two specializations and be ambiguous.
template <std::derived_from<IDSPrivateKey> T>
class Sealed<T> final : public SealedPrivateKey<T, IDSPublicKey> {
public:
    using SealedPrivateKey<T, IDSPublicKey>::SealedPrivateKey;

    // Load is not in the shared base because its parameters differ: agreement keys take no format.
    int Load(const void* data, std::size_t len, bool check, unsigned format) override {
        return sealed([&] { return T::Load(data, len, check, format); });
    }
    int Sign(const void* digest, std::size_t len, ISignature& signature) override {
        return sealed([&] { return T::Sign(digest, len, signature); });
    }
};

template <std::derived_from<IEPrivateKey> T>
class Sealed<T> final : public SealedPrivateKey<T, IEPublicKey> {
public:
    using SealedPrivateKey<T, IEPublicKey>::SealedPrivateKey;

    int Load(const void* data, std::size_t len, bool check, unsigned format) override {
        return sealed([&] { return T::Load(data, len, check, format); });
    }
    // The lambda captures by reference, so what T writes to len reaches the caller. It has
    // finished before the override returns, so the references stay valid.
    int Decrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) override {
        return sealed([&] { return T::Decrypt(data, dataLen, out, len); });
    }
};

template <std::derived_from<IKASPrivateKey> T>
class Sealed<T> final : public SealedPrivateKey<T, IKASPublicKey> {
public:
    using SealedPrivateKey<T, IKASPublicKey>::SealedPrivateKey;

    int Load(const void* data, std::size_t len, bool check) override {
        return sealed([&] { return T::Load(data, len, check); });
    }
    int DeriveSecret(IKASPublicKey* other) override {
        return sealed([&] { return T::DeriveSecret(other); });
    }
    // Both overloads need their own override, as one that is left out would still work but run
    // unsealed.
    int DeriveSecret(IKASPrivateKey* ownSession, IKASPublicKey* ownSessionPublic, IKASPublicKey* other,
                     IKASPublicKey* otherSession) override {
        return sealed([&] { return T::DeriveSecret(ownSession, ownSessionPublic, other, otherSession); });
    }
    // Reading the secret out is sealed like deriving it, since copying or formatting it may leave
    // parts on the stack.
    int GetSecret(unsigned format, void* out, std::size_t& len) const override {
        return sealed([&] { return T::GetSecret(format, out, len); });
    }
};

// A public key holds no secret, but the plaintext given to Encrypt is one.
template <std::derived_from<IEPublicKey> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int Encrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) override {
        return sealed([&] { return T::Encrypt(data, dataLen, out, len); });
    }
};

template <std::derived_from<IKDF> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int DeriveKey(const void* secret, std::size_t secretLen, void* key, std::size_t keyLen) override {
        return sealed([&] { return T::DeriveKey(secret, secretLen, key, keyLen); });
    }
};

template <std::derived_from<IPBES> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int SetPassword(const void* password, std::size_t len, bool encryption) override {
        return sealed([&] { return T::SetPassword(password, len, encryption); });
    }
    int Init(const void* iv, std::size_t len) override {
        return sealed([&] { return T::Init(iv, len); });
    }
    // Unlike the plain ciphers below, this clears after each piece of data, so many short calls
    // pay at least callRoom, 2048 bytes or 32 steps of 64, every time.
    int Process(void* out, const void* in, std::size_t len) override {
        return sealed([&] { return T::Process(out, in, len); });
    }
};

template <std::derived_from<IPBKeyedDigest> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int SetPassword(const void* password, std::size_t len) override {
        return sealed([&] { return T::SetPassword(password, len); });
    }
    int Init(const void* iv, std::size_t len) override {
        return sealed([&] { return T::Init(iv, len); });
    }
    int Update(const void* data, std::size_t len) override {
        return sealed([&] { return T::Update(data, len); });
    }
    int Finish() override {
        return sealed([&] { return T::Finish(); });
    }
};

template <std::derived_from<IMEM> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override {
        return sealed([&] { return T::Encode(pSrc, srcLen, bits, pDst, dstLen); });
    }
    int Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override {
        return sealed([&] { return T::Decode(pSrc, srcLen, bits, pDst, dstLen); });
    }
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override {
        return sealed([&] { return T::Verify(pMsg, msgLen, pEMsg, emLen, bits); });
    }
};

template <std::derived_from<ISecretSharding> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int Init(std::size_t nN, std::size_t nK) override {
        return sealed([&] { return T::Init(nN, nK); });
    }
    int Split(const void* secret, std::size_t len, IChunks* chunks) override {
        return sealed([&] { return T::Split(secret, len, chunks); });
    }
};

template <std::derived_from<ISecretRecovery> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int Recover(const IChunks* chunks, void* secret, std::size_t& len) override {
        return sealed([&] { return T::Recover(chunks, secret, len); });
    }
};

/// Messages are not guarded here, as that would cost short ones too much: modes, hashes and MACs seal what
/// works on the blocks.
template <std::derived_from<ISymCipher> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int SetKey(const void* key, std::size_t bits, bool encrypt) override {
        return sealed([&] { return T::SetKey(key, bits, encrypt); });
    }
    // With leafRoom, only 128 bytes below the lowest mark are cleared. If that mark is 1000 bytes
    // down, the loop takes 18 steps and clears 1152 bytes; callRoom would take 48. This relies on
    // T::Init ending in functions that call markStack().
    int Init(const void* iv, std::size_t len) override {
        return sealed<leafRoom>([&] { return T::Init(iv, len); });
    }
};

template <std::derived_from<IKeyedDigest> T>
class Sealed<T> final : public SealedObject<T> {
public:
    using SealedObject<T>::SealedObject;

    int SetKey(const void* key, std::size_t bits) override {
        return sealed([&] { return T::SetKey(key, bits); });
    }
};

/// Makes a T and hands it out behind the interface I: 0, or -2 with *out null when there is no memory.
template <class T, class I, class... Args>
int create(I** out, Args&&... args) {
    // The primary template is only declared, so sizeof is ill-formed for a T that no
    // specialization matches, and the test is false. A specialization must therefore be visible
    // before create() is used with its T, which must not be final.
    if constexpr (requires { sizeof(Sealed<T>); })
        *out = new (std::nothrow) Sealed<T>(std::forward<Args>(args)...);
    else
        *out = new (std::nothrow) T(std::forward<Args>(args)...);
    return *out ? Ok : ErrNotCreated;
}

} // namespace velkor
