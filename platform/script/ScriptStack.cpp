// The bounds of the running thread's stack, asked for once a thread.
#include "platform/script/ScriptStack.h"

#include <pthread.h>

namespace {
constexpr quintptr Reserve = 256 * 1024;

quintptr StackEnd() { // the lowest address
    pthread_attr_t attributes;
    void* low = nullptr;
    std::size_t size = 0;
    if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
        pthread_attr_getstack(&attributes, &low, &size);
        pthread_attr_destroy(&attributes);
    }
    return quintptr(low);
}
} // namespace

bool ScriptStackLow() {
    thread_local const quintptr end = StackEnd();
#ifdef __GNUC__
    const quintptr here = quintptr(__builtin_frame_address(0)); // where a sanitizer moves local variables elsewhere too
#else
    char local;
    const quintptr here = quintptr(&local);
#endif
    return here < end + Reserve;
}
