#pragma once

#include <string_view>

#include "tests/server/HttpServer.h"

/// A way in which a server fails those who ask it.
struct ServerFault {
    std::string_view name;
    void (*spoil)(HttpAnswer& answer);
};

inline constexpr ServerFault ServerFaults[] = {
    {"silent", [](HttpAnswer& answer) { answer.isNever = true; }},
    {"endless", [](HttpAnswer& answer) { answer.isEndless = true; }},
    {"half",  // and the line is dead
     [](HttpAnswer& answer) {
         answer.announcedMore = answer.body.size() - answer.body.size() / 2;
         answer.body.resize(answer.body.size() / 2);
     }},
    {"broken", [](HttpAnswer& answer) { answer.cutAfter = 9; }},
    {"failing", [](HttpAnswer& answer) { answer.status = 503; }},
    {"page",  // of the web, in place of what was asked for
     [](HttpAnswer& answer) {
         constexpr std::string_view Page = "<html><body>Service unavailable, try later</body></html>";
         answer.body.assign(Page.begin(), Page.end());
     }},
};
