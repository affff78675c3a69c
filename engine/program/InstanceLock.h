#pragma once

#include <vector>

namespace engine {

/// Keeps a second copy of the program away from the preferences and the saves, as long as it lives. The
/// system lets go of it however the program ends.
class InstanceLock {
public:
    /// Raises an `Error` that tells the player when another copy has one of the folders.
    InstanceLock();
    ~InstanceLock();
    InstanceLock(const InstanceLock&) = delete;
    InstanceLock& operator=(const InstanceLock&) = delete;

private:
    void Release();

    std::vector<int> openFolders;
};

}  // namespace engine
