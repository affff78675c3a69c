#pragma once

#include <cstddef>
#include <functional>

/// Calls `work` for each index below the count, on as many processors as are idle; such calls may nest.
/// Throws what the lowest index threw, once all are done.
void ForEachInParallel(size_t count, const std::function<void(size_t)>& work);
