// The chat of the current room. Its lines stay from one round to the next, until the player leaves the room.
//
// Pass players' names and messages through NameUtils or EscapeChatText before a label shows them. To add an emoji, add
// a piece to assets/chat/emojis.json, a button to assets/chat/LargeChat.json, and the button's name to one of the lists
// there. A gif also has to be in BingoChatConfig.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/chat/chat_message.h"
#include "framework/ui/widgets/sprite_animator.h"

namespace Foundation {
class FSMState;
}
namespace pellavo {
class ChatMsg;
}

namespace Engine {

struct Gif {
    std::string GifId;
    SpriteAnimatorParams GifParams;
    STAGE_DESCRIBE(Gif, (), GifId, GifParams)
};

struct ChatPlatformParams {
    bool EnableEmojis = true;
    // Whether the large chat accepts only the game's own emojis.
    bool BlockNonBingoEmojis = true;
    bool EnableGifs = true;
    STAGE_DESCRIBE(ChatPlatformParams, (), EnableEmojis, BlockNonBingoEmojis, EnableGifs)
};

class BingoChatConfig final : public BaseFeatureConfig {
public:
    stage::Color PlayerChatColor{0, 0, 0, 1};
    std::vector<stage::Color> UsersChatColors;
    // How an emoji is written in a message.
    TextFormatter EmojiTextFormater{"<sprite={0}>"};
    std::vector<Gif> Gifs;
    // A message that begins with this text names a gif.
    std::string MessageIsGifKey;
    ChatPlatformParams WebParameters, AndroidParameters, IosParameters;
    STAGE_DESCRIBE(BingoChatConfig, (BaseFeatureConfig), PlayerChatColor, UsersChatColors, EmojiTextFormater, Gifs,
        MessageIsGifKey, WebParameters, AndroidParameters, IosParameters)
};

struct ChatModel : BaseChatMessageData {
    stage::UtcTime MessageTime{};
    stage::Color MessageColor;
    // Null unless the message is a gif, which has no text.
    std::shared_ptr<const SpriteAnimatorParams> GifParams;
};

class RoomChatFeature final : public BaseFeature {
public:
    using Line = std::shared_ptr<const ChatModel>;

    stage::Event<const Line&> OnChatMsgReceived;
    // OnGifSent is raised with the text of a gif, which is sent immediately. OnEmojiSent is raised with the text of an
    // emoji, which is added to what the player is writing.
    stage::Event<const std::string&> OnGifSent, OnEmojiSent;

    // Despite its name, true while the player has hidden the chat. This lasts until the game is closed or restarts.
    bool IsVisibilityOn = false;

    // All lines, the oldest first.
    const std::vector<Line>& GetChatsModel() const { return _lines; }
    const ChatPlatformParams& PlatformParams() const;

    void SendGif(const std::string& gifId) const;
    void SendEmoji(const std::string& emojiName) const;
    // For developers: AddTestMessage adds a line as if the server had sent it, OnCreateTestMessages makes the player
    // send this many lines.
    void AddTestMessage(ChatModel model);
    stage::Event<int> OnCreateTestMessages;

private:
    void Initialize() override;
    void OnStateChange(const FSMState& state);
    void OnMessage(const pellavo::ChatMsg& message);
    void Add(ChatModel model);
    stage::Color ColorOf(const ChatModel& model);
    std::shared_ptr<const SpriteAnimatorParams> FindGif(const std::string& message) const;
    void Clear();

    // Loaded when the chat is first used, because its gifs are large.
    const std::shared_ptr<const BingoChatConfig>& Config() const;

    mutable std::shared_ptr<const BingoChatConfig> _config;
    std::vector<Line> _lines;
    std::string _lastRoomInstanceId;
    // The colours of the other players, and those that are still free.
    std::map<int, stage::Color> _colorsOfUsers;
    std::vector<stage::Color> _freeColors;
};

}  // namespace Engine
