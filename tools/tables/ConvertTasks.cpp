/*
 * Writes the projects and the missions, two tables that don't depend on each other. A project's
 * row joins its own fields with those of the record it makes or pictures, and with the ids of
 * three notices whose actions are checked on the way. A mission's row starts from a goal written
 * as a short phrase, which ReadGoal turns into a type and a subject. At the end, each day of the
 * longest month must have a mission.
 */
#include <set>

#include "game/data/station/MissionDefinition.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/ObjectTraits.h"
#include "tools/tables/Statements.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

// 5965 hours are 21,474,000 seconds, and times 100 that is 2,147,400,000, just below the largest
// 32-bit int. One hour more gives 2,147,760,000, which is above it.
constexpr Range WorkHours{1, 5965};  // their seconds times 100 fit an int
constexpr Word<ProjectFlag> ProjectFlags[] = {{"hidden", ProjectFlag::Hidden}};
constexpr int LongestMonth = 31;

// The refusal is made on the project's field, so it points to where the wrong notice was chosen
// and not to the notice. The action matters because WriteNotice shapes the text of a project's
// notice by it.
int ReadNotice(const Record& project, std::string_view name, NoticeAction action) {
    const Record& notice = project.GetRecord(name, "notice");
    if (notice.GetCode("action", NoticeActions) != action)
        project.Read(name).Refuse(notice.key + " needs the action " + NameOf(action, NoticeActions));
    return notice.id;
}

Ints ReadCampaignEffects(const Record& project) {
    // The length comes from the definition's array. Each effect is put at its own index, and
    // places without one keep Unused.
    Ints effects(decltype(ProjectDefinition::campaignEffects)::size(), Unused);
    effects[ToIndex(CampaignEffect::Wealth)] = project.GetNumber("wealth", {}, 0);
    effects[ToIndex(CampaignEffect::NewPassenger)] = IdOf(FindCharacter(project, "brings", Role::Passenger));
    effects[ToIndex(CampaignEffect::Reputation)] = project.GetNumber("reputation", {}, 0);
    effects[ToIndex(CampaignEffect::Points)] = project.GetNumber("points", {}, 0);
    return effects;
}

/// One that makes something is named after it, unless it says otherwise.
Row WriteProject(const Record& project) {
    const ProjectCategory category = project.GetCode("category", ProjectCategories);
    const bool isCampaign = category == ProjectCategory::Campaign;
    // For all but campaigns, the category's word is also the kind of record that `makes` refers
    // to.
    const Record& subject = isCampaign ? project.GetRecord("pictured", "character")
                                       : project.GetRecord("makes", NameOf(category, ProjectCategories));
    // A campaign uses its own texts, since its subject is only the character in the picture. Any
    // other project falls back to the texts of what it makes.
    const auto getText = [&](std::string_view name) {
        return (isCampaign || project.Has(name) ? project : subject).GetText(name);
    };

    Row row(project.id);
    row << getText("name") << category << subject.id
        << (isCampaign ? 0 : project.GetNumber("amount", Positive)) << getText("description") << Unused
        << Unused << (category == ProjectCategory::Car ? Currency::Goodwill : Currency::Money)
        << project.GetNumber("cost") << project.GetNumber("hours", WorkHours)
        << ReadConditions(project, "when", Conditions::OfProjects) << NoText
        << project.GetNumber("unlock-cost")
        << ReadNotice(project, "delay-notice", NoticeAction::ProjectDelayed)
        << ReadNotice(project, "bonus-notice", NoticeAction::ProjectDone)
        << ReadNotice(project, "done-notice", NoticeAction::ProjectDone)
        << project.GetNumber("bonus-chance", Percent) << project.GetNumber("delay-chance", Percent)
        << project.GetNumber("delay-hours", WorkHours) << ReadCampaignEffects(project) << Unused
        << (isCampaign ? std::vector{getText("name")} : std::vector<std::string>{});
    return row << project.GetFlags(ProjectFlags) << InProfile::No;
}

// The subject is an object's id, a group and gender in one number, or None when anybody will do or
// something is to be earned.
struct Goal {
    MissionType type;
    int subject = None;
};

/// `serve students men`, `use kiosk`, `earn coins`.
Goal ReadGoal(Values values) {
    using enum MissionType;
    constexpr Word<MissionType> Verbs[] = {
        {"serve", ServePassengers}, {"use", UseObject}, {"earn", EarnMoney}};
    constexpr Word<MissionType> Earnings[] = {{"coins", EarnMoney}, {"goodwill", EarnGoodwill}};

    auto [type, subject] = Goal{values.NextCode(Verbs)};
    // At this point EarnMoney only means that the verb was `earn`; the next word decides between
    // coins and goodwill.
    if (type == EarnMoney) {
        type = values.NextCode(Earnings);
    } else if (type == UseObject) {
        const Record& object = values.NextRecord("object");
        if (!ReadTraits(object).IsUsable()) values.Refuse("nobody can use " + object.key);
        subject = object.id;
    } else if (!values.Take("anybody")) {
        // Packs group and gender into one number: group 1 with gender 1 gives 3. This is unique
        // only while the gender's index is 0 or 1.
        subject = ToIndex(values.NextCode(OrdinaryGroups)) * 2;
        subject += ToIndex(values.NextCode(Genders));
    }
    values.End();
    return {type, subject};
}

// Used for the row and for the check in ConvertTasks, so both see the same day and range.
int GetDay(const Record& mission) {
    return mission.GetNumber("day", {1, LongestMonth});
}

Row WriteMission(const Record& mission) {
    const Goal goal = ReadGoal(mission.Read("goal"));
    return Row(mission.id) << GetDay(mission) << goal.type << goal.subject
                           << mission.GetGrowth("target", Positive) << mission.GetCode("currency", Currencies)
                           << mission.GetGrowth("reward", Positive);
}

}  // namespace

void ConvertTasks(const Catalogue& catalogue, TableSet& set) {
    for (const Record& project : catalogue.All("project")) set.projects.push_back(WriteProject(project));

    // Several missions may share a day; only a day without any is refused.
    std::set<int> days;
    for (const Record& mission : catalogue.All("mission")) {
        set.missions.push_back(WriteMission(mission));
        days.insert(GetDay(mission));
    }
    for (int day = 1; day <= LongestMonth; ++day)
        catalogue.Require(days.contains(day), "add a mission for day " + std::to_string(day));
}

}  // namespace tables
