#pragma once

#include <cstdint>

#include "library/host/WidgetScreen.h"

namespace vorel {

/// For developers: reports values and progress to the services of the platform.
class PlatformServiceTestScreen : public WidgetScreen {
public:
    static constexpr int32_t Id = 206;

    PlatformServiceTestScreen() : WidgetScreen(Id) {}

    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;

private:
    enum Item : int32_t { SubmitValue, ReportProgress, ResetProgress, ItemCount };

    /// Of the list that the item works on; null: it needs none.
    int32_t* GetEntryIndex(int32_t item);
    static int32_t GetEntryCount(int32_t item);
    Text GetLabel(int32_t item);
    void ChangeEntry(int32_t step);
    void Run(int32_t item);

    int32_t valueIndex = 0, progressIndex = 0;
};

}  // namespace vorel
