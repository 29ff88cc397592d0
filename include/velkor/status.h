#pragma once

/// Return codes of the whole library: 0 is success, every failure is a fixed negative number. Calls can also
/// raise std::bad_alloc when memory runs out, and std::bad_cast for a number, signature or key that does not
/// fit the object. A program with a C++ runtime of its own (-static-libstdc++ -static-libgcc) that loads the
/// library late, by dlopen, may be unable to catch them. Before you ask for a size, set len to 0: some calls
/// refuse a large one and tell nothing.
///
/// These can stop the process instead, in every build:
///
///   - a null pointer for an object, a generator, a size or a buffer of 1 byte or more;
///   - SetSpecParam with a number at or above GetSpecParamCount();
///   - sharing or restoring a secret for which all shares are needed, or more;
///   - a parallel type above 0 when the system has no thread to give.
///
/// Load the library before you set fork handlers (pthread_atfork) that lock what the program holds while it
/// calls the library: else fork can wait for ever.
namespace velkor {

constexpr int Ok = 0;
constexpr int ErrNotOffered = -1;        ///< identifier of another class, or operation not offered
constexpr int ErrNotCreated = -2;        ///< no memory for the object; curve family not offered
constexpr int ErrUnsupportedMode = -4;   ///< mode, second algorithm, curve or parallel type not offered
constexpr int ErrUnknownParam = -5;      ///< no spec parameter of this number
constexpr int ErrBadLength = -6;         ///< wrong length, or buffer too small (the size is written back)
constexpr int ErrBadFormat = -7;         ///< unknown format code
constexpr int ErrBadParamValue = -8;     ///< spec-parameter value empty, of the wrong size or unusable
constexpr int ErrBadKeySize = -9;        ///< key size not offered, message or requested key too long
constexpr int ErrMissingParam = -10;     ///< required parameter (salt, iteration count, ...) never set
constexpr int ErrNoKey = -11;            ///< no key set, generated or loaded
constexpr int ErrWrongState = -12;       ///< blocks and bytes mixed in a message, or key in another state
constexpr int ErrUnknownAlgorithm = -13; ///< algorithm, scheme or padding number not offered
constexpr int ErrNullPointer = -14;      ///< null pointer or zero length (a size asked for is written back)
constexpr int ErrVerification = -15;     ///< signature, tag or integrity check failed
constexpr int ErrNotInitialised = -16;   ///< used before Init (ciphers without a tag go on), or no generator
constexpr int ErrWeakKey = -17;          ///< no PSS encoding; weak DES keys are not refused
constexpr int ErrEqualKeyParts = -18;    ///< not in use: such triple-DES keys are not refused
constexpr int ErrZeroSignature = -19;    ///< a DSTU 4145 signature value came out zero
constexpr int ErrOutOfRange = -20;       ///< value not below the modulus, index out of range
constexpr int ErrNotInGroup = -22;       ///< public key outside the group
constexpr int ErrNoSuchPoint = -23;      ///< no point of the curve has these coordinates
constexpr int ErrZeroValue = -24;        ///< zero value in minimal-length output, or an odd length
constexpr int ErrBadPoly1305Key = -25;   ///< Poly1305 key not of 256 bits
constexpr int ErrBadPrivateKey = -26;    ///< private key out of range, or its parts do not fit together
constexpr int ErrPointAtInfinity = -27;  ///< a shared secret or derived point is the neutral element
constexpr int ErrMonobitTest = -28;      ///< random output failed the monobit test
constexpr int ErrPokerTest = -29;        ///< random output failed the poker test
constexpr int ErrRunsTest = -30;         ///< random output failed the runs test
constexpr int ErrSelfTest = -31;         ///< a known-answer test failed
constexpr int ErrBadGroupElement = -32;  ///< a generated group element fails the curve or order check
constexpr int ErrNotSupported = -33;     ///< the object does not support this operation
constexpr int ErrBadPadding = -34;       ///< no end of the message found; faults in the padding can pass

} // namespace velkor
