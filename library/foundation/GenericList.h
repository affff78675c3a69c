#pragma once

#include <algorithm>
#include <any>
#include <cstdint>
#include <iterator>
#include <memory>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "library/foundation/Array.h"
#include "library/foundation/Error.h"

namespace vorel {

class PlainList;

/// The elements behind a list, as a `PlainList` reaches them whatever their type. The list that made them
/// knows the type and never comes this way.
class ListStorage {
public:
    virtual ~ListStorage() = default;
    virtual int32_t Size() const = 0;
    virtual std::any GetAny(int32_t index) const = 0;
    virtual void SetAny(int32_t index, const std::any& element) = 0;
    virtual void InsertAny(int32_t index, const std::any& element) = 0;
    virtual void Remove(int32_t index) = 0;

    uint32_t changes = 0;  // counts every change, so that a pass over the list can notice one
};

template <typename T>
class TypedListStorage final : public ListStorage {
public:
    int32_t Size() const override { return static_cast<int32_t>(elements.size()); }
    std::any GetAny(int32_t index) const override { return elements[static_cast<size_t>(index)]; }
    void SetAny(int32_t index, const std::any& element) override {
        elements[static_cast<size_t>(index)] = Cast(element);
        ++changes;
    }
    void InsertAny(int32_t index, const std::any& element) override {
        elements.insert(elements.begin() + index, Cast(element));
        ++changes;
    }
    void Remove(int32_t index) override {
        elements.erase(elements.begin() + index);
        ++changes;
    }

    std::vector<T> elements;

private:
    static const T& Cast(const std::any& element) {
        const T* typed = std::any_cast<T>(&element);
        if (!typed) throw FormatError("list: an element of another type");
        return *typed;
    }
};

/// One pass over a list, for `GetEnumerator` and for range loops. A change of the list ends it with an error.
template <typename T>
class GenericListIterator {
public:
    using iterator_concept = std::input_iterator_tag;
    using difference_type = std::ptrdiff_t;
    using value_type = T;

    explicit GenericListIterator(std::shared_ptr<TypedListStorage<T>> storage)
        : storage(std::move(storage)), changes(this->storage->changes) {}

    /// Steps to the next element, at first to element 0; false at the end.
    bool MoveNext() {
        if (!storage) return false;
        if (storage->changes != changes) throw Error("list: changed while a loop goes over it");
        if (static_cast<size_t>(++position) < storage->elements.size()) return true;
        storage = nullptr;
        return false;
    }
    const T& Current() const { return storage->elements[static_cast<size_t>(position)]; }

    const T& operator*() const { return Current(); }
    GenericListIterator& operator++() {
        MoveNext();
        return *this;
    }
    void operator++(int) { MoveNext(); }
    friend bool operator==(const GenericListIterator& iterator, std::default_sentinel_t) {
        return !iterator.storage;
    }

private:
    std::shared_ptr<TypedListStorage<T>> storage;  // null: the pass is over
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

public:
    GenericList() : storage(std::make_shared<Storage>()) {}
    GenericList(std::nullptr_t) {}
    explicit GenericList(int32_t capacity) : GenericList() {
        if (capacity < 0) throw IndexError("list: capacity " + std::to_string(capacity));
        EnsureCapacity(capacity);
    }
    GenericList(std::initializer_list<T> elements) : GenericList() { storage->elements = elements; }

    bool IsNull() const { return !storage; }
    int32_t Size() const { return static_cast<int32_t>(Elements().size()); }
    bool IsEmpty() const { return Elements().empty(); }

    const T& ElementAt(int32_t index) const {
        const std::vector<T>& elements = Elements();
        if (static_cast<uint32_t>(index) >= elements.size()) ThrowIndex(index);
        return elements[static_cast<uint32_t>(index)];
    }
    const T& Get(int32_t index) const { return ElementAt(index); }
    /// The elements in one piece, to read, sort or overwrite them in place.
    std::span<T> Span() const { return Elements(); }
    /// The default value of an empty list's end: null, or 0.
    T FirstElement() const { return IsEmpty() ? T() : Elements().front(); }
    T LastElement() const { return IsEmpty() ? T() : Elements().back(); }

    void Add(T element) { Change().push_back(std::move(element)); }
    void AddElement(T element) { Add(std::move(element)); }
    void AddAt(int32_t index, T element) {
        if (index != Size()) ElementAt(index);
        std::vector<T>& elements = Change();
        elements.insert(elements.begin() + index, std::move(element));
    }
    void InsertElementAt(T element, int32_t index) { AddAt(index, std::move(element)); }
    void SetElementAt(T element, int32_t index) {
        ElementAt(index);
        Change()[static_cast<size_t>(index)] = std::move(element);
    }

    void RemoveElementAt(int32_t index) {
        ElementAt(index);
        std::vector<T>& elements = Change();
        elements.erase(elements.begin() + index);
    }
    /// Removes the first equal element; false when there is none.
    bool Remove(const T& element) {
        const int32_t index = IndexOf(element);
        if (index < 0) return false;
        RemoveElementAt(index);
        return true;
    }
    bool RemoveElement(const T& element) { return Remove(element); }
    void Clear() { Change().clear(); }
    void RemoveAllElements() { Clear(); }
    /// Grows with default elements, or drops the last ones.
    void SetSize(int32_t size) {
        Change().resize(static_cast<size_t>(std::max(size, 0)));
        if (size < 0) throw IndexError("list: size " + std::to_string(size));
    }

    bool Contains(const T& element) const { return IndexOf(element) >= 0; }
    int32_t IndexOf(const T& element) const { return IndexOfFrom(element, 0); }
    int32_t IndexOfFrom(const T& element, int32_t start) const {
        if (start != Size()) ElementAt(start);
        const std::vector<T>& elements = Elements();
        const auto found = std::find(elements.begin() + start, elements.end(), element);
        return found == elements.end() ? -1 : static_cast<int32_t>(found - elements.begin());
    }
    int32_t LastIndexOf(const T& element) const {
        return IsEmpty() ? -1 : LastIndexOfFrom(element, Size() - 1);
    }
    int32_t LastIndexOfFrom(const T& element, int32_t start) const {
        ElementAt(start);
        const std::vector<T>& elements = Elements();
        while (start >= 0 && !(elements[static_cast<size_t>(start)] == element)) --start;
        return start;
    }

    int32_t Capacity() const { return static_cast<int32_t>(Elements().capacity()); }
    void EnsureCapacity(int32_t capacity) {
        if (capacity > Capacity()) storage->elements.reserve(static_cast<size_t>(capacity));
    }
    void TrimToSize() { Elements().shrink_to_fit(); }

    /// Copies as many elements as the array takes.
    void CopyInto(const Array<T>& target) const {
        if (target.IsNull()) return;
        const std::vector<T>& elements = Elements();
        std::copy_n(elements.begin(), std::min(Size(), target.Length()), target.begin());
    }
    Array<T> ToArray() const { return Array<T>::Of(Elements()); }
    GenericList Copy() const {
        GenericList copy;
        copy.storage->elements = Elements();
        return copy;
    }
    /// The same elements under no particular type: what is changed in one list changes in the other.
    PlainList ToPlainList() const;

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

    friend bool operator==(const GenericList&, const GenericList&) = default;

private:
    using Storage = TypedListStorage<T>;

    std::vector<T>& Elements() const {
        if (!storage) throw NullError("list: none where one is needed");
        return storage->elements;
    }
    std::vector<T>& Change() {
        std::vector<T>& elements = Elements();
        ++storage->changes;
        return elements;
    }
    [[noreturn]] void ThrowIndex(int32_t index) const {
        throw IndexError("list: index " + std::to_string(index) + " of size " + std::to_string(Size()));
    }

    std::shared_ptr<Storage> storage;
};

/// A list of values of any type: of its own, or another list's elements seen without their type.
class PlainList {
public:
    PlainList() : storage(std::make_shared<TypedListStorage<std::any>>()) {}
    explicit PlainList(std::shared_ptr<ListStorage> storage) : storage(std::move(storage)) {}

    int32_t Size() const { return storage->Size(); }
    bool IsEmpty() const { return Size() == 0; }
    std::any ElementAt(int32_t index) const { return storage->GetAny(Check(index, Size())); }
    void Add(const std::any& element) { storage->InsertAny(Size(), element); }
    void AddAt(int32_t index, const std::any& element) {
        storage->InsertAny(Check(index, Size() + 1), element);
    }
    void SetElementAt(const std::any& element, int32_t index) {
        storage->SetAny(Check(index, Size()), element);
    }
    void RemoveElementAt(int32_t index) { storage->Remove(Check(index, Size())); }

    /// Whether both name the same elements.
    friend bool operator==(const PlainList&, const PlainList&) = default;

private:
    static int32_t Check(int32_t index, int32_t limit) {
        if (index < 0 || index >= limit)
            throw IndexError("list: index " + std::to_string(index) + " of size " + std::to_string(limit));
        return index;
    }

    std::shared_ptr<ListStorage> storage;
};

template <typename T>
PlainList GenericList<T>::ToPlainList() const {
    Elements();
    return PlainList(storage);
}

template <typename T>
bool operator==(const GenericList<T>& list, const PlainList& plain) {
    return list.ToPlainList() == plain;
}

}  // namespace vorel
