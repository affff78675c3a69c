#pragma once

#include <fcntl.h>
#include <unistd.h>

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "engine/files/Files.h"
#include "engine/program/Error.h"

/// As long as it lives, the nth call that would change the disk fails, counted from 0. For code that writes
/// from one thread.
class FaultyDisk {
public:
    enum class Fault {
        Once,
        FromThenOn,
        ProcessEnds,  // nothing reaches the disk any more, and what was not flushed is lost
    };

    FaultyDisk(Fault fault, int failingCall) : fault(fault), callsLeft(failingCall) {
        engine::SetFileFault(
            [this](std::string_view call, const std::filesystem::path& file) { Before(call, file); });
    }
    ~FaultyDisk() {
        engine::SetFileFault(nullptr);
        for (const auto& [file, handle] : unflushed) close(handle);
    }
    FaultyDisk(const FaultyDisk&) = delete;
    FaultyDisk& operator=(const FaultyDisk&) = delete;

    bool HasFailed() const { return callsLeft < 0; }

private:
    void Before(std::string_view call, const std::filesystem::path& file) {
        if (!flushing.empty() && !HasFailed()) Forget(flushing);
        flushing.clear();

        const bool fails = callsLeft == 0 || (HasFailed() && fault != Fault::Once);
        if (callsLeft >= 0) --callsLeft;
        if (fails) {
            if (fault == Fault::ProcessEnds) LoseUnflushed();
            throw engine::IoError("The disk fails at \"" + std::string(call) + "\" of " + file.string());
        }
        if (call == "flush") flushing = file;
        if (call == "write") {
            Forget(file);
            unflushed[file] = open(file.c_str(), O_WRONLY | O_CLOEXEC);  // finds it under its later names too
        }
    }

    void Forget(const std::filesystem::path& file) {
        const auto found = unflushed.find(file);
        if (found == unflushed.end()) return;
        close(found->second);
        unflushed.erase(found);
    }

    void LoseUnflushed() {
        for (const auto& [file, handle] : unflushed)
            if (ftruncate(handle, 0) != 0) throw std::runtime_error("Can't cut off " + file.string());
    }

    const Fault fault;
    int callsLeft;                   // until the failing one; -1 after it
    std::filesystem::path flushing;  // flushed once the next call comes
    std::map<std::filesystem::path, int> unflushed;
};
