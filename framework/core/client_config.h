// Information about the build, and settings for changes between application states.
#pragma once

#include "framework/core/base_config.h"

namespace Foundation {

class ClientConfig final : public DomainConfig {
public:
    static constexpr std::string_view MainBranch = "main";
    static constexpr std::string_view ReleaseBranchPrefix = "release";

    int BuildID = 0;
    // The number of frames between the steps of a state change.
    int StateDelayFrames = 0;
    bool SkipStateOutTransition = false;
    // Makes every operations queue log each of its steps.
    bool ForceEnableOperationQueueLogs = false;

    // The branch that this build was made from. Each branch has its own manifest of assets.
    const std::string& UniqueID() const { return _uniqueID; }
    void SetUniqueID(std::string id) { _uniqueID = std::move(id); }
    // Whether this is a build of a branch other than the main and release branches.
    bool IsCustomBuild() const {
        const auto starts = [this](std::string_view prefix) {
            return stage::EqualIgnoringCase(std::string_view(_uniqueID).substr(0, prefix.size()), prefix);
        };
        const bool isMain = _uniqueID.size() == MainBranch.size() && starts(MainBranch);
        return !_uniqueID.empty() && !isMain && !starts(ReleaseBranchPrefix);
    }

private:
    std::string _uniqueID;

    STAGE_DESCRIBE(ClientConfig, (DomainConfig), BuildID, StateDelayFrames, SkipStateOutTransition,
        ForceEnableOperationQueueLogs, _uniqueID)
};

}  // namespace Foundation
