#pragma once

#include <vector>

#include "game/windows/GameWindow.h"
#include "game/windows/stages/SaveFirst.h"

namespace vorel {
class TextBox;
}

namespace game {

struct StageCommentDefinition;
struct StageDefinition;

/// Lets the player choose the station to play, from a row of posters.
class StageSelectWindow : public GameWindow {
public:
    explicit StageSelectWindow(SaveFirst saveFirst);
    ~StageSelectWindow() override;

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    bool OnBackKey() override;

    void BeginAtRunningStation();
    bool IsRunning(int stage) const;
    void UpdatePoints(const StageDefinition& stage) const;
    const StageCommentDefinition* PickComment(const StageDefinition& stage) const;
    void ShowComment(const StageCommentDefinition* comment);
    void ReportAchievements() const;
    void MoveCursor();
    void Choose(int stage);
    void LeafThroughComments();

    void DrawNames(vorel::Graphics2D& g) const;
    void DrawPosters(vorel::Graphics2D& g) const;
    void DrawStageCard(vorel::Graphics2D& g, int x, int y, int stage) const;
    void DrawComment(vorel::Graphics2D& g) const;
    void DrawCommentNumber(vorel::Graphics2D& g) const;
    void DrawPrize(vorel::Graphics2D& g) const;

    const SaveFirst saveFirst;
    const std::unique_ptr<vorel::TextBox> speech;
    std::vector<const StageCommentDefinition*> comments;  // by stage; null: it has none
    const StageCommentDefinition* shownComment = nullptr;
    int firstVisible = 0;
    int commentNumber = 0;  // for developers
};

vorel::Ref<StageSelectWindow> CreateStageSelect(SaveFirst saveFirst);

}  // namespace game
