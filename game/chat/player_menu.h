// What one can do about somebody who said something: make friends, block him, report him, read only his lines.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/chat/chat_message.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class PlayerMenuView;

class PlayerMenuController final : public BaseViewController<PlayerMenuView> {
public:
    using Action = std::function<void(const BaseChatMessageData&)>;

    Action OnBlockUser, OnReportUser, OnAddUser, OnFilterUser;
    std::function<void()> OnCloseUserFilterMode;

    // Beside the line, and within the screen. Nobody can be reported again before the cooldown is over, in seconds.
    void InitPlayer(
        const stage::RectTransform& line, const BaseChatMessageData& data, int reportCooldown, bool isFilterOn);

private:
    void OnViewLoaded() override;
    void CloseByBackKey();
    void SetPosition(const stage::RectTransform& line);

    BaseChatMessageData _data;
    TimerPtr _cooldown;
};

}  // namespace Engine
