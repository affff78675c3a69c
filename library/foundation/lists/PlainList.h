/*
 * Lets code handle a list without knowing its element type. PlainStorage offers the calls that
 * GenericList makes on its storage, and PlainStorageOver forwards each to a shared ListStorage,
 * turning elements into AnyValue on the way out and back on the way in. ToPlainList wraps the
 * storage of an existing list, so both lists work on the same elements. A new method that
 * GenericList calls on its storage must be added here as well as to ListStorage.
 */
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>

#include "library/foundation/lists/GenericList.h"
#include "library/foundation/values/AnyValue.h"

namespace vorel {

/// A list of values of any type: of its own, or another list's elements seen without their type. Then it
/// takes only values of that type, and has no `Span`: the other list is the one to sort.
using PlainList = GenericList<AnyValue>;

/// A `ListStorage` of whatever type, as a `PlainList` reaches it.
class PlainStorage {
public:
    static std::shared_ptr<PlainStorage> Create();
    virtual ~PlainStorage() = default;

    virtual int32_t Size() const = 0;
    virtual AnyValue At(int32_t index) const = 0;
    virtual std::span<AnyValue> Span() = 0;

    void Add(const AnyValue& element) { Insert(Size(), element); }
    virtual void Insert(int32_t index, const AnyValue& element) = 0;
    virtual void Set(int32_t index, const AnyValue& element) = 0;
    virtual void Erase(int32_t first, int32_t end) = 0;
    virtual void Resize(int32_t size) = 0;

    virtual int32_t Capacity() const = 0;
    virtual void Reserve(int32_t capacity) = 0;
    virtual void Trim() = 0;

    virtual uint32_t Changes() const = 0;
    virtual const void* Identity() const = 0;
};

template <typename T>
class PlainStorageOver final : public PlainStorage {
public:
    explicit PlainStorageOver(std::shared_ptr<ListStorage<T>> typed) : typed(std::move(typed)) {}

    int32_t Size() const override { return typed->Size(); }
    // Builds a fresh AnyValue for each call, which is why a PlainList hands out elements by value
    // and not by reference.
    AnyValue At(int32_t index) const override { return typed->At(index); }
    std::span<AnyValue> Span() override {
        if constexpr (std::same_as<T, AnyValue>)
            return typed->Span();
        else
            throw FormatError("list: its elements are those of a list of another type");
    }

    // The conversion runs before the typed storage is touched, so when it throws, the elements and
    // their change count stay as they were.
    void Insert(int32_t index, const AnyValue& element) override { typed->Insert(index, element.As<T>()); }
    void Set(int32_t index, const AnyValue& element) override { typed->Set(index, element.As<T>()); }
    void Erase(int32_t first, int32_t end) override { typed->Erase(first, end); }
    void Resize(int32_t size) override { typed->Resize(size); }

    int32_t Capacity() const override { return typed->Capacity(); }
    void Reserve(int32_t capacity) override { typed->Reserve(capacity); }
    void Trim() override { typed->Trim(); }

    // Shares the typed list's counter, so a loop over either list notices a change made through
    // the other.
    uint32_t Changes() const override { return typed->Changes(); }
    // Each ToPlainList call makes a new wrapper; comparing the storage beneath keeps two such
    // views equal.
    const void* Identity() const override { return typed->Identity(); }

private:
    std::shared_ptr<ListStorage<T>> typed;
};

inline std::shared_ptr<PlainStorage> PlainStorage::Create() {
    return std::make_shared<PlainStorageOver<AnyValue>>(ListStorage<AnyValue>::Create());
}

template <typename T>
PlainList GenericList<T>::ToPlainList() const {
    Elements();
    // Starts as null so that no empty storage is created only to be replaced.
    PlainList plain = nullptr;
    if constexpr (std::same_as<T, AnyValue>)
        plain = *this;
    else
        plain.storage = std::make_shared<PlainStorageOver<T>>(storage);
    return plain;
}

template <typename T>
requires(!std::same_as<T, AnyValue>) bool operator==(const GenericList<T>& list, const PlainList& plain) {
    // Null is settled first, because ToPlainList throws on a null list.
    return list.IsNull() ? plain.IsNull() : list.ToPlainList() == plain;
}

}  // namespace vorel
