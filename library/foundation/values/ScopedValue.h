#pragma once

#include <utility>

namespace vorel {

/// Gives a variable another value for as long as it lives.
template <typename T>
class ScopedValue {
public:
    [[nodiscard]] ScopedValue(T& variable, T value)
        : variable(variable), before(std::exchange(variable, std::move(value))) {}
    ~ScopedValue() { variable = std::move(before); }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;

private:
    T& variable;
    T before;
};

}  // namespace vorel
