// The panel for choosing emojis and gifs. It remembers how often each emoji was used.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class EmojiPanelView;

class EmojiPanelController final : public BaseViewController<EmojiPanelView> {
private:
    void OnViewLoaded() override;
    void SendEmoji(const std::string& emojiCode);
};

}  // namespace Engine
