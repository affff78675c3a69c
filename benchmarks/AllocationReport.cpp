#include "benchmarks/AllocationReport.h"

#include <cstddef>

// In place of those of the C library, so that its own users are counted too.
extern "C" {
void* __libc_malloc(size_t size);
void* __libc_calloc(size_t count, size_t size);
void* __libc_realloc(void* memory, size_t size);

void* malloc(size_t size) {
    ++AllocationReport::count;
    return __libc_malloc(size);
}
void* calloc(size_t count, size_t size) {
    ++AllocationReport::count;
    return __libc_calloc(count, size);
}
void* realloc(void* memory, size_t size) {
    ++AllocationReport::count;
    return __libc_realloc(memory, size);
}
}
