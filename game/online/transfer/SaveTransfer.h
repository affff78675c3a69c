#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "game/online/transfer/SaveTransferBlock.h"

namespace game {

/// Saves on their way to or from the server, piece by piece. After a failure, the next run goes on with the
/// piece that failed. One worker runs it at a time; its progress is for any thread.
class SaveTransfer {
public:
    virtual ~SaveTransfer() = default;

    virtual void Run() = 0;
    int32_t GetPercent() const { return percent; }

protected:
    void NoteProgress(size_t done, size_t all) { percent = static_cast<int32_t>(done * 100 / all); }

private:
    std::atomic<int32_t> percent = 0;
};

/// The stamp tells the server which parts belong together.
class SaveUpload : public SaveTransfer {
public:
    SaveUpload(int32_t mode, const vorel::Text& info, const vorel::Text& stamp)
        : mode(mode), info(info), stamp(stamp) {}

    void Run() override;

private:
    const int32_t mode;
    const vorel::Text info, stamp;
    std::vector<TransferPart> parts;
    size_t sentParts = 0;
};

/// Whoever runs the server knows the code of what has come there.
class SaveDownload : public SaveTransfer {
public:
    static constexpr size_t RangeBytes = 5'120'000, MostBytes = 64 << 20;

    explicit SaveDownload(const vorel::Text& code) : code(code) {}

    void Run() override;
    vorel::Bytes GetReceived() const { return vorel::Bytes::Of(received); }  // once it has run

private:
    vorel::Text GetAddress(const vorel::Text& action) const;
    size_t AskForSize() const;
    void FetchNextRange();

    const vorel::Text code;
    size_t size = 0;
    std::vector<uint8_t> received;  // grows with what comes
};

}  // namespace game
