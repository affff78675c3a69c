#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

class TemplateScene;
enum class TemplateLayout : int32_t;
struct Reward;

/// What an announcement says and pictures.
struct Announcement {
    TemplateLayout layout;
    vorel::Text title, body;
    std::vector<int32_t> data = {};  // what the layout asks for: a character, a type of object, a reward
    bool isFramed = true;
    bool followsReveal = false;  // a reward: comes out of the white in which `GoodsReveal` ends
    bool savesAfter = false;     // a reward: the game is saved once it is given
    int32_t entry = -1;          // its `TemplateId`, if it has one
};

/// An illustrated announcement. Its layout is a `TemplateScene`.
class TemplateWindow : public GameWindow {
public:
    explicit TemplateWindow(Announcement announcement);
    ~TemplateWindow() override;

    const Announcement& GetAnnouncement() const { return announcement; }

private:
    friend class TemplateScene;

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    const Announcement announcement;
    std::unique_ptr<TemplateScene> scene;  // from its start on
};

// The arguments, which tabs separate, fill the places in title and body.

vorel::Ref<TemplateWindow> CreateTemplateWindowFrom(Announcement announcement,
                                                    const vorel::Text& arguments = nullptr);
vorel::Ref<TemplateWindow> CreateFromMessageTemplate(int entry, const vorel::Text& arguments = nullptr,
                                                     std::vector<int32_t> data = {});

struct RewardNoticeOptions {
    bool followsReveal = false, savesAfter = false;  // see `Announcement`
};
/// The reward is given when the player confirms it.
vorel::Ref<TemplateWindow> CreateRewardNotice(const Reward& reward, RewardNoticeOptions options = {});

// Nothing asks for these now

// The arguments, which tabs separate, fill the places in title and body

/// From "layout|title|body|framed", the first and the last as numbers.
vorel::Ref<TemplateWindow> CreateTemplateWindow(const vorel::Text& templateText, const vorel::Text& arguments,
                                                std::vector<int32_t> data = {});

}  // namespace game
