// A menu for the author of a chat line: add them as a friend, block or report them, or show only their lines.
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

    // Shows the menu beside the line, but within the screen. The author can't be reported for another `reportCooldown`
    // seconds.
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
