#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <utility>
#include <variant>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/images/ImagePackLoadRequest.h"

namespace vorel {

/// Loads several things at once, on workers.
class ParallelLoadBatch {
public:
    using Field = ImagePackLoadRequest::Field;

    /// The callback gets the name. Takes the place of the callback with the same name, if there is one.
    void AddCallback(ImagePackLoadRequest::Callback callback, const Text& name);

    /// Runs what has not succeeded yet, and returns when all of it has ended. Raises the error of the first
    /// entry that failed. On the main thread, what others post there goes on meanwhile.
    void RunAll();

    // Nothing asks for these now

    // A pack for a field that has none when the batch runs; loaded into `pack`, or a new one. Takes the place
    // of what was to be loaded for the same field.
    void AddImagePack(const Field& field, const Text& fileName, const Ref<ImagePack>& pack = nullptr);
    void AddImagePack(const Field& field, int32_t dataIndex, const Ref<ImagePack>& pack = nullptr);

    /// How many of the entries are done. Any thread, once all are added.
    int32_t GetProgressPercent() const;

private:
    enum class State { New, Running, Done, Failed };
    /// What tells entries apart: a callback's name, or the field for a pack.
    using Key = std::variant<Text, Field>;
    struct Entry {
        Entry(Key key, ImagePackLoadRequest request) : key(std::move(key)), request(std::move(request)) {}

        Key key;
        ImagePackLoadRequest request;
        std::atomic<State> state = State::New;
        std::exception_ptr error = nullptr;  // of the last run; read once it has ended

        void Run();
    };

    void AddEntry(const Key& key, ImagePackLoadRequest request);

    std::vector<Ref<Entry>> entries;  // shared with the workers
};

}  // namespace vorel
