#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <optional>
#include <vector>

#include "game/online/OnlineScreen.h"
#include "library/foundation/lists/Array.h"

namespace game {

class SaveTransfer;

/// Sends the player's saves to the server, with the report of an error if there was one, or fetches them.
class SaveTransferScreen : public OnlineScreen {
public:
    explicit SaveTransferScreen(const std::exception_ptr& error = nullptr);

    /// In place of all screens; runs the frames itself until that is closed, or the program ends.
    static void ShowFatalError(const std::exception_ptr& error);

    /// For a `TransferMode`, after the usual rows.
    void AddRow(int32_t mode, const vorel::Text& label);
    const vorel::Text& GetErrorReport() const { return errorReport; }  // null: there was no error

private:
    struct Row {
        int GetHeight() const { return mode >= 0 ? 32 : 16; }

        int32_t mode;
        vorel::Text label;
        bool isAvailable = true;
        std::optional<int64_t> size = {};  // bytes
        vorel::Text stationName = nullptr;
    };

    static vorel::Text ComposeErrorReport(const std::exception_ptr& error);

    void UpdateIdle() override;
    void DrawContent(vorel::Graphics2D& g) override;
    Labels GetIdleLabels() const override;

    void Choose(const Row& row);
    void AskConfirmation(const vorel::Text& question, std::function<void(bool yes)> onAnswer);
    void AskForCode();
    vorel::Text DescribeSender() const;
    void BeginUpload(int32_t mode);
    void BeginDownload(const vorel::Text& code);
    void RunTransfer();
    void OfferRetry(const JobFailure& failure);
    void FinishUpload();
    void FinishDownload(const vorel::Bytes& received);
    void ReturnToMenu(const vorel::Text& problem);

    void DrawRow(vorel::Graphics2D& g, int32_t index, const vorel::IntRect& box) const;
    void DrawMenu(vorel::Graphics2D& g, const CaptionLayout::Area& area) const;
    void DrawProgress(vorel::Graphics2D& g, const CaptionLayout::Area& area) const;

    const vorel::Text errorReport;
    std::vector<Row> rows;
    vorel::Ref<SaveTransfer> transfer;  // null: the menu is shown
    bool isFetching = false;
};

}  // namespace game
