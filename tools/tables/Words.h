#pragma once

#include "tools/tables/Values.h"

/// The words that more than one table uses, with the codes that the game knows them by.
namespace tables {

constexpr int None = -1;

constexpr int Goodwill = 0, Money = 1, Tokens = 2;
constexpr Word Currencies[] = {{"goodwill", Goodwill}, {"coins", Money}, {"tokens", Tokens}};

constexpr int InterestCount = 7;
constexpr Word Interests[] = {
    {"food", 1}, {"fashion", 2}, {"culture", 3}, {"sport", 4}, {"nature", 5}, {"tech", 6}};

constexpr int SeasonCount = 4;
constexpr Word Seasons[] = {{"spring", 0}, {"summer", 1}, {"autumn", 2}, {"winter", 3}};

constexpr int RatingCount = 6;
/// Those that goods, tenants and staff can raise.
constexpr Word RaisedRatings[] = {{"appeal", 0}, {"stock", 1}, {"price", 2}, {"rent", 5}};
constexpr Word NeighbourRatings[] = {{"appeal", 0}, {"stock", 1}, {"price", 2}, {"shelves", 4}, {"rent", 5}};

constexpr int Stars = 3;
constexpr Word Groups[] = {{"students", 0}, {"workers", 1}, {"seniors", 2}, {"stars", Stars}};
/// All but the stars: those who make up a mix.
constexpr Vocabulary OrdinaryGroups(Groups, Stars);
constexpr Word Genders[] = {{"men", 0}, {"women", 1}};

constexpr int Nobody = 0, Passenger = 1, Staff = 2;
constexpr Word Roles[] = {{"passenger", Passenger}, {"staff", Staff}};

constexpr int Metro = 2;
constexpr Word CarKinds[] = {{"local", 0},
                             {"express", 1},
                             {"metro", Metro},
                             {"high-speed", 3},
                             {"sleeper", 4},
                             {"panorama", 5},
                             {"heritage", 6},
                             {"novelty", 7}};

constexpr int CarProject = 0, ObjectProject = 1, Campaign = 2;
constexpr Word ProjectCategories[] = {{"car", CarProject}, {"object", ObjectProject}, {"campaign", Campaign}};

constexpr int OfferFloor = 0, ProjectDelayed = 1, ProjectDone = 2, Gift = 3;
constexpr Word NoticeActions[] = {{"offer-floor", OfferFloor},
                                  {"project-delayed", ProjectDelayed},
                                  {"project-done", ProjectDone},
                                  {"gift", Gift}};

constexpr Word Trades[] = {{"cafe", 0},
                           {"boutique", 1},
                           {"books", 2},
                           {"kit", 3},
                           {"greens", 4},
                           {"repairs", 5},
                           {"dining", 6},
                           {"tailoring", 7},
                           {"art", 8},
                           {"gym", 9},
                           {"pets", 10},
                           {"science", 11},
                           {"hotel", 12}};

constexpr Word MenuEntries[] = {{"build", 4},
                                {"extend", 5},
                                {"new-area", 6},
                                {"projects", 7},
                                {"trains", 8},
                                {"lines", 9},
                                {"regulars", 10},
                                {"goods", 11},
                                {"shop", 12},
                                {"people", 15},
                                {"cars", 16},
                                {"records", 21},
                                {"missions", 24},
                                {"facilities", 25}};

constexpr Word TemplateLayouts[] = {{"cheer", 0},
                                    {"gloom", 1},
                                    {"portrait", 2},
                                    {"gift", 3},
                                    {"object-offer", 4},
                                    {"introduction", 5},
                                    {"celebration", 6},
                                    {"object-level", 7},
                                    {"stage", 8},
                                    {"object", 9},
                                    {"car", 10},
                                    {"car-backdrop", 11},
                                    {"reward", 12},
                                    {"staff-portrait", 13},
                                    {"goods-reveal", 14},
                                    {"walk-on", 15}};

}  // namespace tables
