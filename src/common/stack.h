#pragma once

#include <cstddef>
#include <utility>

/// Compilers spill secrets to places on the stack that have no name by which they could be wiped, and every
/// compiler to others. So calls that handle secrets are sealed: after them the stack is cleared as deep as
/// they went, which the functions that compute tell by markStack().
namespace velkor {

/// The lowest frame that was marked on this thread since the innermost sealed call began.
inline constinit thread_local char* lowestFrame = nullptr;

/// The lower end of the frame of the function that this becomes part of.
[[gnu::always_inline]] inline char* frameEnd() {
    char* end;
    char local; // without one, the frame may not be there yet
    asm volatile("movq %%rsp, %0" : "=r"(end), "=m"(local));
    return end;
}

/// More than any call takes. What is further away is another stack, like that of a signal handler.
constexpr std::size_t deepestCall = 256 << 10;

/// Whether frames that reach down to low can belong to a call made from top.
[[gnu::always_inline]] inline bool isWithinCall(char* top, char* low) {
    return std::size_t(top - low) < deepestCall; // what lies above is as far away as can be
}

[[gnu::always_inline]] inline void markFrame(char* end) {
    if (end < lowestFrame && isWithinCall(lowestFrame, end))
        lowestFrame = end;
}

/// Tells the sealed call around it that the stack is in use down to here. It stands in the functions that do
/// the work, after their arrays: below the lowest mark no more is cleared than the room of the call.
[[gnu::always_inline]] inline void markStack() { markFrame(frameEnd()); }

/// Calls an object that a caller of the library may have written. While it waits, its thread may work on
/// another stack, as coroutines and fibers do, and mark that one. So the mark is put back, whichever way the
/// call is left.
template <class Call>
auto outside(Call&& call) {
    markStack();
    const struct Mark {
        char* const lowest = lowestFrame;
        ~Mark() { lowestFrame = lowest; }
    } mark;
    return call();
}

template <class Call>
[[gnu::noinline]] auto inOwnFrame(Call& call) {
    return call();
}

/// For calls whose lowest frames may be without a mark: far more than these take.
constexpr std::size_t callRoom = 2048;
/// For calls that end in marked functions, below which there is but the red zone of the ABI.
constexpr std::size_t leafRoom = 128;

/// Makes a call and clears the stack after it.
template <std::size_t room = callRoom, class Call>
auto sealed(Call&& call) {
    struct Cleaner {
        char* const top = frameEnd();
        /// The frames down to top are for an outer call to clear.
        char* const outer = (markFrame(top), std::exchange(lowestFrame, top));

        [[gnu::always_inline]] ~Cleaner() {
            char* const low = (isWithinCall(top, lowestFrame) ? lowestFrame : top) - room;
            lowestFrame = outer;
            asm volatile("" : : "r"(__builtin_alloca(std::size_t(top - low) + 64)));
            char* at = top; // the array may begin lower and, with a sanitizer, is watched
            asm volatile("pxor %%xmm0, %%xmm0;"
                         "0: subq $64, %[at]; movups %%xmm0, (%[at]); movups %%xmm0, 16(%[at]);"
                         "movups %%xmm0, 32(%[at]); movups %%xmm0, 48(%[at]); cmpq %[low], %[at]; ja 0b"
                         : [at] "+r"(at)
                         : [low] "r"(low)
                         : "xmm0", "cc", "memory");
        }
    } cleaner;
    return inOwnFrame(call);
}

} // namespace velkor
