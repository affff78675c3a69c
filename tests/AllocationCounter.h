#pragma once

#include <cstddef>
#include <stdexcept>

// Of the address sanitizer; g++ comes without its header.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*allocated)(const volatile void*, size_t),
                                                         void (*freed)(const volatile void*));

/// Counts what this thread allocates while one lives.
class AllocationCounter {
public:
    AllocationCounter() {
        static const int installed = __sanitizer_install_malloc_and_free_hooks(
            [](const volatile void*, size_t) { ++allocations; }, [](const volatile void*) {});
        if (!installed) throw std::runtime_error("The sanitizer doesn't tell of allocations");
        start = allocations;
    }
    int Count() const { return allocations - start; }

private:
    static inline thread_local int allocations = 0;
    int start;
};
