#include "game/context/progress/Levels.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/RewardLists.h"
#include "game/windows/projects/HireWindow.h"
#include "game/windows/projects/NoticeDetailWindow.h"
#include "game/windows/projects/NoticeListWindow.h"
#include "game/windows/projects/ProjectListWindow.h"
#include "game/windows/projects/ProjectSlotsWindow.h"
#include "game/windows/projects/SlotMenuWindow.h"
#include "game/windows/projects/TrainingWindow.h"
#include "tests/gallery/Gallery.h"
#include "tests/game/People.h"

namespace game {
namespace {

using Keys = std::vector<SDL_Keycode>;
using enum ProjectCategory;

constexpr int IdleSlot = 0, BusySlot = 1, EmptySlot = 2;

/// One member of staff who is free, one whose work is delayed, and an empty slot.
void SetUpBoard(GameContext& context) {
    if (context.projects.GetSlot(BusySlot)) return;
    StaffSlot(context, IdleSlot);
    ProjectSlot& busy = StaffSlot(context, BusySlot);
    context.projects.AddOpenSlot();
    UnlockProjectsAhead(context, 7);
    context.projects.StartProject(BusySlot, context.projects.GetAvailableProjects(Object).back()->id);
    busy.Delay();
}

auto Show(std::function<vorel::Ref<GameWindow>()> create, Keys keys = {}, int frames = 5) {
    return [=](PlayedGame& game) {
        SetUpBoard(game.GetContext());
        game.Open(create());
        for (const SDL_Keycode key : keys) game.Tap(key);
        game.Frame(frames);
    };
}

auto ShowSlots(Keys keys = {}, int frames = 5) {
    return Show([] { return vorel::MakeRef<ProjectSlotsWindow>(); }, keys, frames);
}

auto ShowList(ProjectCategory category, Keys keys = {}) {
    return Show([=] { return CreateProjectList(category, IdleSlot); }, keys);
}

auto ShowTraining(Keys keys = {}, int frames = 5) {
    return Show([] { return CreateTrainingWindow(IdleSlot); }, keys, frames);
}

void ShowWelcome(PlayedGame& game) {
    SetUpBoard(game.GetContext());
    game.GetContext().projects.GetSlot(IdleSlot)->GetCharacter().showsWelcome = true;
    game.Open(vorel::MakeRef<ProjectSlotsWindow>());
}

/// For the last exhibit, as nothing is left to make afterwards. One of the idle still helps the station.
void ShowAllMade(PlayedGame& game) {
    GameContext& context = game.GetContext();
    SetUpBoard(context);
    CharacterDefinition& helper = FirstOf(context.tables.characters, [](const CharacterDefinition& staff) {
        return staff.role == Role::Staff && !staff.GetBonusDefinition().HelpsOnlyProjects();
    });
    context.projects.OpenSlot(EmptySlot, helper.id);
    helper.showsWelcome = false;
    for (ProjectDefinition& project : context.tables.projects) project.state = ProjectState::Done;
    game.Open(vorel::MakeRef<ProjectSlotsWindow>());
}

void PostNotice(GameContext& context, const RewardDefinition& notice) {
    const ProjectSlot& slot = *context.projects.GetSlot(BusySlot);
    if (notice.group == NoticeGroup::Projects)
        context.rewards.CreateEntry(
            notice.id, slot.GetCharacter().id, slot.GetProject()->id, slot.GetProject()->name);
    else
        context.rewards.CreateEntry(notice.id, notice.sender, -1, u"");
}

vorel::Ref<GameWindow> ListAllNotices() {
    GameContext& context = GameContext::Instance();
    for (const RewardDefinition& notice : context.tables.notices)
        if (notice.id % 3 == 0 || notice.group == NoticeGroup::Station) PostNotice(context, notice);
    context.rewards.GetEntry(3)->seen = true;
    return vorel::MakeRef<NoticeListWindow>();
}

auto ShowNotice(NoticeAction action) {
    const auto create = [action] {
        GameContext& context = GameContext::Instance();
        context.rewards.Reset();
        PostNotice(context, FirstOf(context.tables.notices, [action](const RewardDefinition& notice) {
                       return notice.action == action && notice.group != NoticeGroup::Letters;
                   }));
        return CreateNoticeDetail(context.rewards.GetEntry(0));
    };
    return Show(create, {SDLK_RETURN});
}

/// A finished campaign whose points the level has no room for.
vorel::Ref<GameWindow> ShowFullLevel() {
    GameContext& context = GameContext::Instance();
    const ProjectDefinition& campaign = *context.projects.GetAvailableProjects(Campaign).front();
    context.levels.AddLevelPoints(context.levels.PointsToNextLevel(), Counted::No);
    context.rewards.Reset();
    context.rewards.CreateEntry(NoticeId::CampaignDone,
                                context.projects.GetSlot(IdleSlot)->GetCharacter().id,
                                campaign.id,
                                campaign.name);
    return CreateNoticeDetail(context.rewards.GetEntry(0));
}

const Keys ChooseThree = {SDLK_RETURN, SDLK_DOWN, SDLK_RETURN, SDLK_LEFT, SDLK_RETURN, SDLK_UP, SDLK_RETURN};
const Keys Feed = {SDLK_RETURN,
                   SDLK_LEFT,
                   SDLK_DOWN,
                   SDLK_DOWN,
                   SDLK_RETURN,
                   SDLK_LEFT,
                   SDLK_RETURN,
                   SDLK_LEFT,
                   SDLK_RETURN,
                   SDLK_ESCAPE,
                   SDLK_RETURN};

const Exhibits projectExhibits = {
    {"projects-welcome", ShowWelcome},
    {"projects-slots", ShowSlots({SDLK_ESCAPE}, 20)},
    {"projects-slots-wages", ShowSlots({}, 40)},
    {"projects-slots-hurry", ShowSlots({SDLK_DOWN, SDLK_RETURN})},
    {"projects-slots-buy", ShowSlots({SDLK_DOWN, SDLK_DOWN, SDLK_DOWN, SDLK_RETURN})},
    {"projects-slots-locked", ShowSlots({SDLK_DOWN, SDLK_DOWN, SDLK_DOWN, SDLK_DOWN})},
    {"projects-menu", Show([] { return CreateSlotMenu(IdleSlot); })},
    {"projects-hire", Show([] { return CreateHireWindow(EmptySlot); })},
    {"projects-hire-replace", Show([] { return CreateHireWindow(IdleSlot); }, {SDLK_LEFT})},
    {"projects-cars", ShowList(Car)},
    {"projects-cars-locked", ShowList(Car, {SDLK_RIGHT})},
    {"projects-cars-unlock", ShowList(Car, {SDLK_RIGHT, SDLK_RETURN})},
    {"projects-cars-confirm", ShowList(Car, {SDLK_RETURN})},
    {"projects-objects", ShowList(Object)},
    {"projects-objects-start", ShowList(Object, {SDLK_RETURN})},
    {"projects-campaigns", ShowList(Campaign)},
    {"projects-campaigns-locked", ShowList(Campaign, {SDLK_RIGHT})},
    {"projects-campaigns-start", ShowList(Campaign, {SDLK_RETURN})},
    {"training-menu", ShowTraining()},
    {"training-choosing", ShowTraining(ChooseThree)},
    {"training-consuming", ShowTraining(Feed, 30)},
    {"training-level-up", ShowTraining(Feed, 120)},
    {"notices-none", Show([] { return vorel::MakeRef<NoticeListWindow>(); })},
    {"notices-list", Show(ListAllNotices)},
    {"notices-floor", ShowNotice(NoticeAction::OfferFloor)},
    {"notices-delay", ShowNotice(NoticeAction::ProjectDelayed)},
    {"notices-done", ShowNotice(NoticeAction::ProjectDone)},
    {"notices-done-full-level", Show(ShowFullLevel, {SDLK_RETURN, SDLK_RETURN})},
    {"notices-gift", ShowNotice(NoticeAction::Gift)},
    {"projects-all-made", ShowAllMade},
};

}  // namespace
}  // namespace game
