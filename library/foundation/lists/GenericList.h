#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <memory>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/values/Error.h"

namespace vorel {

class AnyValue;
class PlainStorage;

/// The elements behind a list. It checks no index: the list does.
template <typename T>
struct ListStorage {
    static std::shared_ptr<ListStorage> Create() { return std::make_shared<ListStorage>(); }

    int32_t Size() const { return static_cast<int32_t>(elements.size()); }
    const T& At(int32_t index) const { return elements[static_cast<uint32_t>(index)]; }
    std::span<T> Span() { return elements; }

    void Add(T element) { Change().push_back(std::move(element)); }
    void Insert(int32_t index, T element) { Change().insert(elements.begin() + index, std::move(element)); }
    void Set(int32_t index, T element) { Change()[static_cast<uint32_t>(index)] = std::move(element); }
    void Erase(int32_t first, int32_t end) {
        Change().erase(elements.begin() + first, elements.begin() + end);
    }
    void Resize(int32_t size) { Change().resize(static_cast<size_t>(size)); }

    int32_t Capacity() const { return static_cast<int32_t>(elements.capacity()); }
    void Reserve(int32_t capacity) { elements.reserve(static_cast<size_t>(capacity)); }
    void Trim() { elements.shrink_to_fit(); }

    uint32_t Changes() const { return changes; }
    const void* Identity() const { return this; }

private:
    std::vector<T>& Change() {
        ++changes;
        return elements;
    }

    std::vector<T> elements;
    uint32_t changes = 0;  // so that a pass over the list can notice one
};

template <typename T>
using StorageOf = std::conditional_t<std::is_same_v<T, AnyValue>, PlainStorage, ListStorage<T>>;

/// One pass over a list, for `GetEnumerator` and for range loops. A change of the list ends it with an error.
template <typename T>
class GenericListIterator {
public:
    using iterator_concept = std::input_iterator_tag;
    using difference_type = std::ptrdiff_t;
    using value_type = T;

    explicit GenericListIterator(std::shared_ptr<StorageOf<T>> storage)
        : storage(std::move(storage)), changes(this->storage->Changes()) {}

    /// Steps to the next element, at first to element 0; false at the end.
    bool MoveNext() {
        if (!storage) return false;
        const bool wasChanged = storage->Changes() != changes;
        if (!wasChanged && ++position < storage->Size()) return true;
        storage = nullptr;
        if (wasChanged) throw Error("list: changed while a loop goes over it");
        return false;
    }
    decltype(auto) Current() const { return storage->At(position); }

    decltype(auto) operator*() const { return Current(); }
    GenericListIterator& operator++() {
        MoveNext();
        return *this;
    }
    void operator++(int) { MoveNext(); }
    friend bool operator==(const GenericListIterator& iterator, std::default_sentinel_t) {
        return !iterator.storage;
    }

private:
    std::shared_ptr<StorageOf<T>> storage;  // null: the pass is over
    uint32_t changes;
    int32_t position = -1;
};

/// The everyday list: a handle on growable storage. Copying it gives a second name for the same list, not a
/// snapshot; `Copy` gives a list of its own. Two lists are equal when they are the same one.
///
/// References to elements hold until the next change of the list.
template <typename T>
class GenericList {
    static_assert(!std::is_same_v<T, bool>, "flags are kept as uint8_t");
    using Storage = StorageOf<T>;
    using Reference = std::conditional_t<std::is_same_v<T, AnyValue>, T, const T&>;

public:
    GenericList() : storage(Storage::Create()) {}
    GenericList(std::nullptr_t) {}
    explicit GenericList(int32_t capacity) : GenericList() {
        if (capacity < 0) throw IndexError("list: capacity " + std::to_string(capacity));
        EnsureCapacity(capacity);
    }
    GenericList(std::initializer_list<T> elements) : GenericList(static_cast<int32_t>(elements.size())) {
        for (const T& element : elements) Add(element);
    }

    bool IsNull() const { return !storage; }
    int32_t Size() const { return Elements().Size(); }
    bool IsEmpty() const { return Size() == 0; }

    Reference ElementAt(int32_t index) const {
        CheckIndex(index);
        return storage->At(index);
    }
    Reference Get(int32_t index) const { return ElementAt(index); }
    /// The elements in one piece, to read, sort or overwrite them in place.
    std::span<T> Span() const { return Elements().Span(); }
    /// The default value of an empty list's end: null, or 0.
    T FirstElement() const { return IsEmpty() ? T() : storage->At(0); }
    T LastElement() const { return IsEmpty() ? T() : storage->At(Size() - 1); }

    void Add(T element) { Elements().Add(std::move(element)); }
    void AddElement(T element) { Add(std::move(element)); }
    void AddAt(int32_t index, T element) {
        if (index != Size()) CheckIndex(index);
        storage->Insert(index, std::move(element));
    }
    void InsertElementAt(T element, int32_t index) { AddAt(index, std::move(element)); }
    void SetElementAt(T element, int32_t index) {
        CheckIndex(index);
        storage->Set(index, std::move(element));
    }

    void RemoveElementAt(int32_t index) {
        CheckIndex(index);
        storage->Erase(index, index + 1);
    }
    /// Removes the first equal element; false when there is none.
    bool Remove(const T& element) {
        const int32_t index = IndexOf(element);
        if (index < 0) return false;
        RemoveElementAt(index);
        return true;
    }
    bool RemoveElement(const T& element) { return Remove(element); }
    /// For elements that can't be compared, such as `Weak`s. Returns how many it has removed.
    template <typename Condition>
    int32_t RemoveIf(Condition condition) {
        const int32_t sizeBefore = Size();
        for (int32_t i = sizeBefore - 1; i >= 0; --i)
            if (condition(storage->At(i))) storage->Erase(i, i + 1);
        return sizeBefore - Size();
    }
    void Clear() { Elements().Erase(0, Size()); }
    void RemoveAllElements() { Clear(); }
    /// Grows with default elements, or drops the last ones.
    void SetSize(int32_t size) {
        Elements().Resize(std::max(size, 0));
        if (size < 0) throw IndexError("list: size " + std::to_string(size));
    }

    bool Contains(const T& element) const { return IndexOf(element) >= 0; }
    int32_t IndexOf(const T& element) const { return IndexOfFrom(element, 0); }
    int32_t IndexOfFrom(const T& element, int32_t start) const {
        const int32_t size = Size();
        if (start != size) CheckIndex(start);
        for (int32_t i = start; i < size; ++i)
            if (storage->At(i) == element) return i;
        return -1;
    }
    template <typename Condition>
    int32_t FindIndex(Condition condition) const {
        for (int32_t i = 0; i < Size(); ++i)
            if (condition(storage->At(i))) return i;
        return -1;
    }
    int32_t LastIndexOf(const T& element) const {
        return IsEmpty() ? -1 : LastIndexOfFrom(element, Size() - 1);
    }
    int32_t LastIndexOfFrom(const T& element, int32_t start) const {
        CheckIndex(start);
        while (start >= 0 && !(storage->At(start) == element)) --start;
        return start;
    }

    int32_t Capacity() const { return Elements().Capacity(); }
    void EnsureCapacity(int32_t capacity) {
        if (capacity > Capacity()) storage->Reserve(capacity);
    }
    void TrimToSize() { Elements().Trim(); }

    /// Copies as many elements as the array takes.
    void CopyInto(const Array<T>& target) const {
        if (target.IsNull()) return;
        T* const first = target.begin();
        for (int32_t i = 0, count = std::min(Size(), target.Length()); i < count; ++i)
            first[i] = storage->At(i);
    }
    Array<T> ToArray() const {
        const auto array = Array<T>::Uninitialized(Size());
        CopyInto(array);
        return array;
    }
    GenericList Copy() const {
        GenericList copy(Size());
        for (Reference element : *this) copy.Add(element);
        return copy;
    }
    /// The same elements under no particular type: what is changed in one list changes in the other. Comes
    /// with `PlainList.h`.
    GenericList<AnyValue> ToPlainList() const;

    GenericListIterator<T> GetEnumerator() const {
        Elements();
        return GenericListIterator<T>(storage);
    }
    GenericListIterator<T> begin() const {
        GenericListIterator<T> iterator = GetEnumerator();
        iterator.MoveNext();
        return iterator;
    }
    std::default_sentinel_t end() const { return {}; }

    friend bool operator==(const GenericList& a, const GenericList& b) {
        return a.Identity() == b.Identity();
    }

private:
    template <typename>
    friend class GenericList;

    Storage& Elements() const {
        if (!storage) throw NullError("list: none where one is needed");
        return *storage;
    }
    const void* Identity() const { return storage ? storage->Identity() : nullptr; }
    void CheckIndex(int32_t index) const {
        if (static_cast<uint32_t>(index) >= static_cast<uint32_t>(Size())) ThrowIndex(index);
    }
    [[noreturn]] void ThrowIndex(int32_t index) const {
        throw IndexError("list: index " + std::to_string(index) + " of size " + std::to_string(Size()));
    }

    std::shared_ptr<Storage> storage;
};

}  // namespace vorel
