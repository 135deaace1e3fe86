// The Messenger, who is everybody's first friend. So far he only shows himself in his room.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"

namespace Engine {

class QuibbBuddyFeature final : public BaseFeature {
public:
    static constexpr int QuibbId = 42;

    int GetQuibbId() const { return QuibbId; }
    // As if he had joined like everybody else.
    pellavo::NewPlayerJoin GetQuibbLeaderboardRecord() const {
        pellavo::NewPlayerJoin record;
        record.set_name("The Messenger");
        record.set_level(76);
        record.mutable_setting()->set_user_id(GetQuibbId());
        return record;
    }
};

}  // namespace Engine
