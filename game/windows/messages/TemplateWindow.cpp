#include "game/windows/messages/TemplateWindow.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/ScenePicture.h"
#include "game/data/messages/Reward.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/windows/messages/TemplateScene.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/storage/files/TextTools.h"

namespace game {

using vorel::Ref;
using vorel::Text;

namespace {

constexpr int UpdatesAfterReveal = 2;

Announcement Announce(int entry, std::vector<int32_t> data) {
    const MessageTemplate& message = GameContext::Instance().tables.templates[entry];
    return {.layout = message.layout,
            .title = message.title,
            .body = message.body,
            .data = std::move(data),
            .isFramed = message.framed,
            .entry = entry};
}

}  // namespace

TemplateWindow::TemplateWindow(Announcement announcement)
    : GameWindow(WindowKind::Template), announcement(std::move(announcement)) {
    if (this->announcement.followsReveal) holdCount = UpdatesAfterReveal;
}

TemplateWindow::~TemplateWindow() = default;

void TemplateWindow::StartKind() {
    const LayoutTraits& traits = GetLayoutTraits(announcement.layout);
    scene = traits.createScene(*this);
    pendingSound = traits.openingSound;
}

void TemplateWindow::UpdateKind() {
    scene->Update();
}

void TemplateWindow::DrawKind(vorel::Graphics2D& g) {
    if (!announcement.isFramed) return scene->Draw(g);

    DrawTitleBar(g, announcement.title, announcement.followsReveal ? TitleFlag::Still : TitleFlag::None);
    const vorel::DrawingGuard origin = g.PushOriginBy(3, 28);
    const int32_t illustration = GetLayoutTraits(announcement.layout).illustration;
    scene->GetPictures().DrawAnimation(g, 0, 0, illustration);
    if (illustration == ScenePicture::Office && context.calendar.TimeBand() == TimeBand::Night)
        scene->GetPictures().DrawAnimation(g, 0, 0, ScenePicture::OfficeNight);
    scene->Draw(g);
}

Ref<TemplateWindow> CreateTemplateWindowFrom(Announcement announcement, const Text& arguments) {
    const GameContext& context = GameContext::Instance();
    announcement.title = ComposeMapCaption(context, Localize(announcement.title), arguments);
    announcement.body = ComposeMapCaption(context, Localize(announcement.body), arguments);
    return vorel::MakeRef<TemplateWindow>(std::move(announcement));
}

Ref<TemplateWindow> CreateTemplateWindow(const Text& templateText, const Text& arguments,
                                         std::vector<int32_t> data) {
    const vorel::Array<Text> parts = vorel::TextTools::SplitText(templateText, u"|");
    const auto layout = static_cast<TemplateLayout>(vorel::BoxedInt::Parse(parts[0]));
    const bool isFramed = vorel::BoxedInt::Parse(parts[3]) != 0;
    return CreateTemplateWindowFrom({layout, parts[1], parts[2], std::move(data), isFramed}, arguments);
}

Ref<TemplateWindow> CreateFromMessageTemplate(int entry, const Text& arguments, std::vector<int32_t> data) {
    return CreateTemplateWindowFrom(Announce(entry, std::move(data)), arguments);
}

Ref<TemplateWindow> CreateRewardNotice(const Reward& reward, RewardNoticeOptions options) {
    Announcement notice =
        Announce(GetRewardTemplate(reward.type), {ToIndex(reward.type), reward.index, reward.amount});
    notice.followsReveal = options.followsReveal;
    notice.savesAfter = options.savesAfter;
    Ref<TemplateWindow> window =
        CreateTemplateWindowFrom(std::move(notice), NameReward(GameContext::Instance(), reward));
    window->AddNews(News::Of(reward));
    return window;
}

}  // namespace game
