#pragma once

#include <cstdint>

#include "library/device/screens/WidgetScreen.h"

namespace vorel {

/// For developers: reports values and progress to the services of the platform.
class PlatformServiceTestScreen : public WidgetScreen {
public:
    static constexpr int32_t Id = 206;

    PlatformServiceTestScreen() : WidgetScreen(Id) {}

    enum class View { Menu, FetchedValues, SubmittedValues, Waiting };
    void SetView(View newView);
    View GetView() const { return view; }

    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;

private:
    // The first three work on the `ValueList`, the others on the `ProgressList`.
    enum Item : int32_t {
        ShowValues,
        FetchValues,
        SubmitValue,
        ShowProgress,
        SyncProgress,
        ReportProgress,
        ResetProgress,
        ItemCount
    };

    static int32_t GetEntryCount(int32_t item);
    static bool NeedsEntry(int32_t item);
    Text GetLabel(int32_t item) const;
    void ChangeEntry(int32_t step);
    void Run(int32_t item);
    void StepMenu();
    void AwaitValues();
    void DrawMenu(Graphics2D& g) const;
    void DrawList(Graphics2D& g, Item item) const;
    void DrawItem(Graphics2D& g, int32_t item, int32_t x, int32_t top) const;

    View view = View::Menu;
    int32_t valueIndex = 0, progressIndex = 0;
};

}  // namespace vorel
