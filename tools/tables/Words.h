/*
 * Pairs the words that sources write with the enumerators that the game uses. Values::NextCode
 * walks such a list and returns the code of the entry whose name equals the next word; if there is
 * none, the complaint names the whole list in the order given here. NameOf goes the other way and
 * needs a code that is in the list, as it doesn't check whether it found one. Order matters for
 * the meaning only where a span takes the front part of a list.
 */
#pragma once

#include <span>

#include "game/context/accounts/Currency.h"
#include "game/context/progress/Season.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/MenuEntry.h"
#include "game/data/messages/MessageTemplate.h"
#include "game/data/messages/RewardDefinition.h"
#include "game/data/projects/ProjectDefinition.h"
#include "game/data/station/ObjectKind.h"
#include "game/data/tables/Vocabulary.h"
#include "game/data/trains/CarTypeDefinition.h"
#include "tools/tables/Values.h"

/// The words that more than one table uses, with what the game calls them.
namespace tables {

using namespace game;

// Lies below the 0 to 9999 that a record's number may be, so it can't be taken for one. NextNumber
// doesn't let it through either, unless a caller allows negative numbers.
constexpr int None = -1;

// The words are those of the sources and needn't match the code: `coins` gives Currency::Money,
// and NameOf turns Money back into `coins`. Writing `money` is refused.
constexpr Word<Currency> Currencies[] = {
    {"goodwill", Currency::Goodwill}, {"coins", Currency::Money}, {"tokens", Currency::Tokens}};

// Here `tech` is the short form of Technology. A wrong word such as `toys` is answered with
// `"toys" is none of food, fashion, culture, sport, nature, tech`, so the order is also what a
// writer of tables gets to read.
constexpr Word<Interest> Interests[] = {{"food", Interest::Food},
                                        {"fashion", Interest::Fashion},
                                        {"culture", Interest::Culture},
                                        {"sport", Interest::Sport},
                                        {"nature", Interest::Nature},
                                        {"tech", Interest::Technology}};

// Case counts, as words are compared byte by byte: `Spring` is refused.
constexpr Word<Season> Seasons[] = {{"spring", Season::Spring},
                                    {"summer", Season::Summer},
                                    {"autumn", Season::Autumn},
                                    {"winter", Season::Winter}};

// The order is part of the meaning, because the two spans below count from the front. The first
// four, up to `rent`, are the raised ratings; the neighbours' span adds `shelves`; `fare-bonus` is
// in neither. A new rating placed before `rent` would push it out of the first span and `shelves`
// out of the second, so add at the end or adapt the counts.
constexpr Word<Rating> Ratings[] = {{"appeal", Rating::Appeal},
                                    {"stock", Rating::Stock},
                                    {"price", Rating::Price},
                                    {"rent", Rating::Rent},
                                    {"shelves", Rating::Shelves},
                                    {"fare-bonus", Rating::FareBonus}};
/// The ratings that goods, tenants and staff can raise.
constexpr std::span RaisedRatings(Ratings, 4);
/// The ratings that neighbours can change.
constexpr std::span NeighbourRatings(Ratings, 5);

// The stars stand last so that the span below can leave them out. It takes as many entries from
// the front as MixGroups has, and looks only at that count, not at which groups those are. A new
// ordinary group therefore goes before the stars, together with a change to MixGroups. Three words
// differ from the code: `workers`, `seniors` and `stars`.
constexpr Word<PassengerGroup> Groups[] = {{"students", PassengerGroup::Students},
                                           {"workers", PassengerGroup::Commuters},
                                           {"seniors", PassengerGroup::Pensioners},
                                           {"stars", PassengerGroup::Celebrities}};
/// All but the stars: those who make up a mix.
constexpr std::span OrdinaryGroups(Groups, std::size(MixGroups));
// That `men` is also the end of `women` does no harm, since only whole words match.
constexpr Word<Gender> Genders[] = {{"men", Gender::Men}, {"women", Gender::Women}};

// NextCharacter and FindCharacter are given the enumerator, so this list is for places where a
// source writes the role itself.
constexpr Word<Role> Roles[] = {{"passenger", Role::Passenger}, {"staff", Role::Staff}};

// A name of two words needs its hyphen, because a space ends a word: `ticket machine` would be
// read as `ticket` and refused.
constexpr Word<ObjectKind> ObjectKinds[] = {{"ground", ObjectKind::Ground},
                                            {"track", ObjectKind::Track},
                                            {"platform", ObjectKind::Platform},
                                            {"scenery", ObjectKind::Scenery},
                                            {"facility", ObjectKind::Facility},
                                            {"stairs", ObjectKind::Stairs},
                                            {"hall", ObjectKind::Hall},
                                            {"lift", ObjectKind::Lift},
                                            {"walkway", ObjectKind::Walkway},
                                            {"gate", ObjectKind::Gate},
                                            {"unbuilt", ObjectKind::Unbuilt},
                                            {"pavement", ObjectKind::Pavement},
                                            {"ticket-machine", ObjectKind::TicketMachine},
                                            {"door", ObjectKind::Door}};

// NextCode takes one word a call, so a field with several flags, such as `animated unwalled`,
// needs a call for each until AtEnd. How flags are joined is left to the caller, as the list holds
// single ones. Mind which list a word is in: `escalator` is a flag, but `stairs` and `lift` are
// kinds of objects.
constexpr Word<ObjectFlag> ObjectFlags[] = {{"starts-unlocked", ObjectFlag::StartsUnlocked},
                                            {"stays-beneath", ObjectFlag::StaysBeneath},
                                            {"is-object", ObjectFlag::IsObject},
                                            {"has-ratings", ObjectFlag::HasRatings},
                                            {"unwalled", ObjectFlag::Unwalled},
                                            {"bare-ground", ObjectFlag::BareGround},
                                            {"closed-area", ObjectFlag::ClosedArea},
                                            {"selectable", ObjectFlag::Selectable},
                                            {"animated", ObjectFlag::Animated},
                                            {"in-build-menu", ObjectFlag::InBuildMenu},
                                            {"buildable-on", ObjectFlag::BuildableOn},
                                            {"fixed-facing", ObjectFlag::FixedFacing},
                                            {"floor-opening", ObjectFlag::FloorOpening},
                                            {"remove-tool", ObjectFlag::RemoveTool},
                                            {"takes-sky-colour", ObjectFlag::TakesSkyColour},
                                            {"hides-users", ObjectFlag::HidesUsers},
                                            {"escalator", ObjectFlag::Escalator},
                                            {"two-facings", ObjectFlag::TwoFacings},
                                            {"immovable", ObjectFlag::Immovable},
                                            {"permanent", ObjectFlag::Permanent},
                                            {"gives-no-satisfaction", ObjectFlag::GivesNoSatisfaction},
                                            {"raises-all-fares", ObjectFlag::RaisesAllFares},
                                            {"wears-out", ObjectFlag::WearsOut},
                                            {"blocked", ObjectFlag::Blocked}};

// These tell cars apart by their kind in the game. They have nothing to do with the kind of a
// record, which is `car` for every one of them.
constexpr Word<CarKind> CarKinds[] = {{"local", CarKind::Local},
                                      {"express", CarKind::Express},
                                      {"metro", CarKind::Metro},
                                      {"high-speed", CarKind::HighSpeed},
                                      {"sleeper", CarKind::Sleeper},
                                      {"panorama", CarKind::Panorama},
                                      {"heritage", CarKind::Heritage},
                                      {"novelty", CarKind::Novelty}};

// `car` and `object` are also kinds of records, but as words of this list they give only a
// category. No record is looked up, which would take NextRecord and a key.
constexpr Word<ProjectCategory> ProjectCategories[] = {{"car", ProjectCategory::Car},
                                                       {"object", ProjectCategory::Object},
                                                       {"campaign", ProjectCategory::Campaign}};

// `gift` is in TemplateLayouts too. The list handed to NextCode decides which enumerator comes
// out, so the same word can serve in both.
constexpr Word<NoticeAction> NoticeActions[] = {{"offer-floor", NoticeAction::OfferFloor},
                                                {"project-delayed", NoticeAction::ProjectDelayed},
                                                {"project-done", NoticeAction::ProjectDone},
                                                {"gift", NoticeAction::Gift}};

// The order has no effect on what is read, as no span cuts this list and no name occurs twice. It
// shows only in the complaint about an unknown trade.
constexpr Word<Trade> Trades[] = {{"cafe", Trade::Cafe},
                                  {"boutique", Trade::Boutique},
                                  {"books", Trade::Books},
                                  {"kit", Trade::Kit},
                                  {"greens", Trade::Greens},
                                  {"repairs", Trade::Repairs},
                                  {"dining", Trade::Dining},
                                  {"tailoring", Trade::Tailoring},
                                  {"art", Trade::Art},
                                  {"gym", Trade::Gym},
                                  {"pets", Trade::Pets},
                                  {"science", Trade::Science},
                                  {"hotel", Trade::Hotel}};

// `regulars` is the one word here that isn't the enumerator's own name: it gives MenuEntry::Crew.
// Search for the word in the sources and for Crew in the code.
constexpr Word<MenuEntry> MenuEntries[] = {{"build", MenuEntry::Build},
                                           {"extend", MenuEntry::Extend},
                                           {"new-area", MenuEntry::NewArea},
                                           {"projects", MenuEntry::Projects},
                                           {"trains", MenuEntry::Trains},
                                           {"lines", MenuEntry::Lines},
                                           {"regulars", MenuEntry::Crew},
                                           {"goods", MenuEntry::Goods},
                                           {"shop", MenuEntry::Shop},
                                           {"people", MenuEntry::People},
                                           {"cars", MenuEntry::Cars},
                                           {"records", MenuEntry::Records},
                                           {"missions", MenuEntry::Missions},
                                           {"facilities", MenuEntry::Facilities}};

// Some names begin like others, and their order still doesn't matter. For `car-backdrop` the entry
// `car` is tried first, but Take compares it with the whole next word, finds them different and
// leaves the word in place, so that the next entry can match. The same holds for `object`,
// `object-offer` and `object-level`.
constexpr Word<TemplateLayout> TemplateLayouts[] = {{"cheer", TemplateLayout::Cheer},
                                                    {"gloom", TemplateLayout::Gloom},
                                                    {"portrait", TemplateLayout::Portrait},
                                                    {"gift", TemplateLayout::Gift},
                                                    {"object-offer", TemplateLayout::ObjectOffer},
                                                    {"introduction", TemplateLayout::Introduction},
                                                    {"celebration", TemplateLayout::Celebration},
                                                    {"object-level", TemplateLayout::ObjectLevel},
                                                    {"stage", TemplateLayout::Stage},
                                                    {"object", TemplateLayout::Object},
                                                    {"car", TemplateLayout::Car},
                                                    {"car-backdrop", TemplateLayout::CarBackdrop},
                                                    {"reward", TemplateLayout::Reward},
                                                    {"staff-portrait", TemplateLayout::StaffPortrait},
                                                    {"goods-reveal", TemplateLayout::GoodsReveal},
                                                    {"walk-on", TemplateLayout::WalkOn}};

}  // namespace tables
