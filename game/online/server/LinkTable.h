#pragma once

#include "library/services/notices/EnvironmentReport.h"

namespace game {

/// The pages of the web that the game leads to, and the score that a platform may be told.
class LinkTable : public vorel::EnvironmentReport {
public:
    /// Nothing with `skip`, or where the page has no address. Raises an error when there is no such link.
    static void OpenLink(bool skip, int index);

private:
    std::vector<std::vector<int64_t>> GetRows() const override;
    bool IsAlwaysAllowed() const override { return false; }
};

}  // namespace game
