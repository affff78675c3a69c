#include <set>

#include "tools/tables/Catalogue.h"
#include "tools/tables/ObjectTraits.h"
#include "tools/tables/Statements.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

constexpr Range WorkHours{1, 5965};  // their seconds times 100 fit an int
constexpr Word ProjectFlags[] = {{"hidden", 1}};
constexpr const char* SubjectKinds[] = {"car", "object", "character"};  // by category
constexpr int LongestMonth = 31;

int ReadNotice(const Record& project, std::string_view name, int action) {
    const Record& notice = project.GetRecord(name, "notice");
    if (notice.GetCode("action", NoticeActions) != action)
        project.Read(name).Refuse(notice.key + " needs the action " +
                                  std::string(NoticeActions[action].name));
    return notice.id;
}

Ints ReadCampaignEffects(const Record& project) {
    return {project.GetNumber("wealth", {}, 0),
            Unused,
            IdOf(FindCharacter(project, "brings", Passenger)),
            project.GetNumber("reputation", {}, 0),
            Unused,
            Unused,
            project.GetNumber("points", {}, 0)};
}

/// One that makes something is named after it, unless it says otherwise.
Row WriteProject(const Record& project) {
    const int category = project.GetCode("category", ProjectCategories);
    const bool isCampaign = category == Campaign;
    const Record& subject = project.GetRecord(isCampaign ? "pictured" : "makes", SubjectKinds[category]);
    const auto getText = [&](std::string_view name) {
        return (isCampaign || project.Has(name) ? project : subject).GetText(name);
    };

    Row row(project.id);
    row << getText("name") << category << subject.id
        << (isCampaign ? 0 : project.GetNumber("amount", Positive)) << getText("description") << Unused
        << Unused << (category == CarProject ? Goodwill : Money) << project.GetNumber("cost")
        << project.GetNumber("hours", WorkHours) << ReadConditions(project, "when", Conditions::OfProjects)
        << NoText << project.GetNumber("unlock-cost") << ReadNotice(project, "delay-notice", ProjectDelayed)
        << ReadNotice(project, "bonus-notice", ProjectDone) << ReadNotice(project, "done-notice", ProjectDone)
        << project.GetNumber("bonus-chance", Percent) << project.GetNumber("delay-chance", Percent)
        << project.GetNumber("delay-hours", WorkHours) << ReadCampaignEffects(project) << Unused
        << (isCampaign ? std::vector{getText("name")} : std::vector<std::string>{});
    return row << project.GetFlags(ProjectFlags) << InProfile::No;
}

/// Its type and its subject: `serve students men`, `use kiosk`, `earn coins`.
Ints ReadGoal(Values values) {
    constexpr int Serve = 0, Use = 1, EarnMoney = 2, EarnGoodwill = 3;
    constexpr Word Verbs[] = {{"serve", Serve}, {"use", Use}, {"earn", EarnMoney}};
    constexpr Word Earnings[] = {{"coins", EarnMoney}, {"goodwill", EarnGoodwill}};

    int type = values.NextCode(Verbs), subject = None;
    if (type == EarnMoney) {
        type = values.NextCode(Earnings);
    } else if (type == Use) {
        const Record& object = values.NextRecord("object");
        if (!ObjectTraits(object).IsUsable()) values.Refuse("nobody can use " + object.key);
        subject = object.id;
    } else if (!values.Take("anybody")) {
        subject = values.NextCode(OrdinaryGroups) * 2;
        subject += values.NextCode(Genders);
    }
    values.End();
    return {type, subject};
}

int GetDay(const Record& mission) {
    return mission.GetNumber("day", {1, LongestMonth});
}

Row WriteMission(const Record& mission) {
    const Ints goal = ReadGoal(mission.Read("goal"));
    return Row(mission.id) << GetDay(mission) << goal[0] << goal[1] << mission.GetGrowth("target", Positive)
                           << mission.GetCode("currency", Currencies)
                           << mission.GetGrowth("reward", Positive);
}

}  // namespace

void ConvertTasks(const Catalogue& catalogue, TableSet& set) {
    for (const Record& project : catalogue.All("project")) set.projects.push_back(WriteProject(project));

    std::set<int> days;
    for (const Record& mission : catalogue.All("mission")) {
        set.missions.push_back(WriteMission(mission));
        days.insert(GetDay(mission));
    }
    for (int day = 1; day <= LongestMonth; ++day)
        catalogue.Require(days.contains(day), "add a mission for day " + std::to_string(day));
}

}  // namespace tables
