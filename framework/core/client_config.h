// What the build says about itself and about the state machine's pace.
#pragma once

#include "framework/core/base_config.h"

namespace Foundation {

class ClientConfig final : public DomainConfig {
public:
    static constexpr std::string_view MainBranch = "main";
    static constexpr std::string_view ReleaseBranchPrefix = "release";

    int BuildID = 0;
    // Frames between the steps of a state change.
    int StateDelayFrames = 0;
    bool SkipStateOutTransition = false;
    // Every operations queue logs each of its steps.
    bool ForceEnableOperationQueueLogs = false;

    // Names the manifest of this build's assets.
    const std::string& UniqueID() const { return _uniqueID; }
    void SetUniqueID(std::string id) { _uniqueID = std::move(id); }
    // Built from a branch that is neither the main nor a release branch.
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
