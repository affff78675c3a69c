#include "game/data/projects/ProjectWork.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Levels.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/Reward.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"

namespace game {

namespace {

constexpr int32_t NoRecord = -1;
constexpr int MostWaitingMessages = 7;

/// The goods that come with a result.
int32_t FindExtraGoods(const RewardDefinition& notice) {
    const CommandList& commands = notice.rewardCommands;
    return !commands.empty() && commands.front().code == Command::GiveGoods ? commands.front().GetOperand(0)
                                                                            : NoRecord;
}

void ApplyCampaign(GameContext& context, const ProjectDefinition& campaign, int32_t worker,
                   int32_t extraGoods) {
    const auto& effects = campaign.campaignEffects;
    for (CharacterDefinition& character : context.tables.characters) {
        if (character.state == CharacterState::Known)
            character.AddWealthBonus(effects[CampaignEffect::Wealth]);
    }
    if (const int32_t newcomer = effects[CampaignEffect::NewPassenger]; newcomer != NoRecord)
        context.scripts.EventCommandDispatch({Command::MeetCharacter, {newcomer}});
    context.scripts.EventCommandDispatch({Command::GivePoints, {effects[CampaignEffect::Points], worker}});
    context.levels.AddSpotProgress(effects[CampaignEffect::Reputation]);
    if (extraGoods != NoRecord) context.presenter.ShowReward({RewardType::Goods, extraGoods, 1});
}

void HandOverResult(GameContext& context, const ProjectDefinition& project, int32_t worker,
                    int32_t extraGoods) {
    if (project.category == ProjectCategory::Campaign)
        return ApplyCampaign(context, project, worker, extraGoods);
    const Command give = project.category == ProjectCategory::Car ? Command::GiveCar : Command::GiveObject;
    context.scripts.EventCommandDispatch({give, {project.id, extraGoods}});
}

}  // namespace

// Staff

std::vector<CharacterDefinition*> ListHireableStaff(GameContext& context) {
    std::vector<CharacterDefinition*> hireable;
    for (const CharacterDefinition& passenger : context.tables.characters) {
        CharacterDefinition* staff = context.tables.characters.Find(passenger.recommendedStaff);
        if (!staff || !passenger.HasRecommended() || Contains(hireable, staff)) continue;
        if (staff->state == CharacterState::Working || context.projects.FindSlotByCharacter(staff->id))
            continue;
        staff->SetState(CharacterState::Known);
        hireable.push_back(staff);
    }
    return hireable;
}

void HireStaff(GameContext& context, int position, CharacterDefinition& staff) {
    const ProjectSlot* slot = context.projects.GetSlot(position);
    if (staff.state == CharacterState::Working || (slot && slot->IsWorking())) return;
    context.projects.ReplaceSlotCharacter(position, staff.id);
    staff.isNew = false;
    context.presenter.ShowText(staff.dialogs[CharacterDialog::Hired], staff.id, u"");
}

void DismissStaff(GameContext& context, int position) {
    const ProjectSlot* slot = context.projects.GetSlot(position);
    if (!slot || slot->IsWorking()) return;
    const CharacterDefinition& staff = slot->GetCharacter();
    context.projects.RemoveSlot(position);
    context.scripts.RunEventScript(ScriptId::CharacterDismissed, {.text = staff.name});
    context.presenter.ShowText(staff.dialogs[CharacterDialog::Dismissed], staff.id, u"");
}

bool ClearWelcomes(GameContext& context) {
    bool wasAnyNew = false;
    for (int position = 0; position < context.projects.GetOpenSlotCount(); ++position) {
        if (const ProjectSlot* slot = context.projects.GetSlot(position))
            wasAnyNew |= std::exchange(slot->GetCharacter().showsWelcome, false);
    }
    return wasAnyNew;
}

bool BuyProjectSlot(GameContext& context) {
    if (context.projects.GetOpenSlotCount() == ProjectBoard::MaxSlots) return false;
    if (!context.wallet.TryPay(context.projects.GetNextSlotPrice(), Currency::Tokens)) return false;
    context.projects.AddOpenSlot();
    return true;
}

// Projects

bool CanBeginProject(GameContext& context) {
    const auto isNews = [](const MessageEntry& entry) { return entry.GetMessage().notice == NoticeId::News; };
    const int news = CountWhere(context.messages.GetEntries(), isNews);
    return context.messages.GetCount() - news <= MostWaitingMessages;
}

void BeginProject(GameContext& context, int position, const ProjectDefinition& project, Haste haste) {
    const ProjectSlot* slot = context.projects.GetSlot(position);
    if (!slot || slot->IsWorking() || project.state != ProjectState::Available) return;
    context.projects.StartProject(position, project.id);
    if (haste == Haste::Yes) {
        context.wallet.SubtractTokens(HasteTokens);
        context.projects.CompleteSlot(position);
        context.scripts.RunEventScript(ScriptId::ProjectStartedHurried);
    }
    context.scripts.RunEventScript(ScriptId::ProjectStarted);
}

bool HurryProject(GameContext& context, ProjectSlot& slot) {
    if (!slot.IsWorking() || !context.wallet.TryPay(HasteTokens, Currency::Tokens)) return false;
    context.scripts.RunEventScript(ScriptId::ProjectHurried);
    context.projects.CompleteProject(slot);
    return true;
}

bool BuyProjectUnlock(GameContext& context, ProjectDefinition& project) {
    if (!context.wallet.TryPay(project.unlockCost, Currency::Tokens)) return false;
    context.projects.UnlockProject(project);
    return true;
}

// Notices

void AcceptNotice(GameContext& context, const vorel::Ref<RewardEntry>& entry) {
    const vorel::Ref<RewardEntry> kept = entry;  // the reference may be the list's own
    const RewardDefinition& notice = kept->GetDefinition(context);
    if (notice.action == NoticeAction::ProjectDone) {
        const ProjectDefinition* project = kept->GetProjectDefinition(context);
        if (!std::exchange(kept->granted, true) && project)
            HandOverResult(context, *project, kept->characterIndex, FindExtraGoods(notice));
        context.rewards.RemoveEntry(kept.get());
    } else if (notice.action == NoticeAction::Gift) {
        context.rewards.Grant(kept, Letters::Show);
        if (notice.HasFlag(NoticeFlag::RemovedWhenGranted)) context.rewards.RemoveEntry(kept.get());
    }
}

CaughtUp CancelProjectDelay(GameContext& context, const RewardEntry& entry) {
    const ProjectDefinition* project = entry.GetProjectDefinition(context);
    ProjectSlot* slot = context.projects.FindSlotByCharacter(entry.characterIndex);
    // Meanwhile somebody else may do that work, or they may do other
    const bool isLate = project && slot && slot->GetProject() == project && slot->IsDelayed();
    if (isLate) {
        if (!context.wallet.TryPay(project->GetDelayCancelPrice(), Currency::Tokens))
            return CaughtUp::TooFewTokens;
        slot->CancelDelay();
    }
    context.rewards.RemoveEntry(&entry);
    return isLate ? CaughtUp::Yes : CaughtUp::NotLate;
}

}  // namespace game
