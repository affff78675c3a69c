#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Tells the platform how far the player has come. The game derives its own from it.
class EnvironmentReport {
public:
    EnvironmentReport();
    virtual ~EnvironmentReport();
    EnvironmentReport(const EnvironmentReport&) = delete;
    EnvironmentReport& operator=(const EnvironmentReport&) = delete;

    static EnvironmentReport* GetCurrent() { return current; }  // the newest; null: none

    /// Whether reports go out from the player's region.
    bool IsAllowed() const;
    /// Mode 1 adds the rows. False: the platform doesn't take reports, or not from this region.
    bool Send(int32_t mode, int32_t value) const;
    Bytes Serialize(int32_t mode, int32_t value) const;

protected:
    virtual std::vector<std::vector<int64_t>> GetRows() const = 0;
    virtual bool IsAlwaysAllowed() const = 0;  // whatever the region

private:
    static inline std::atomic<EnvironmentReport*> current = nullptr;

    Text region;
};

}  // namespace vorel
