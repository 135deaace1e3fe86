// What is said in the joined room. The lines stay from one round to the next, and go with the room.
//
// What players call themselves and say reaches a label only through NameUtils or EscapeChatText. One more emoji is a
// piece in assets/chat/emojis.json and a button in assets/chat/LargeChat.json; gifs stand in BingoChatConfig.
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
    // Only emojis of the game can be written.
    bool BlockNonBingoEmojis = true;
    bool EnableGifs = true;
    STAGE_DESCRIBE(ChatPlatformParams, (), EnableEmojis, BlockNonBingoEmojis, EnableGifs)
};

class BingoChatConfig final : public BaseFeatureConfig {
public:
    stage::Color PlayerChatColor{0, 0, 0, 1};
    std::vector<stage::Color> UsersChatColors;
    // Around the name of an emoji.
    TextFormatter EmojiTextFormater{"<sprite={0}>"};
    std::vector<Gif> Gifs;
    // A line that begins with it names a gif.
    std::string MessageIsGifKey;
    ChatPlatformParams WebParameters, AndroidParameters, IosParameters;
    STAGE_DESCRIBE(BingoChatConfig, (BaseFeatureConfig), PlayerChatColor, UsersChatColors, EmojiTextFormater, Gifs,
        MessageIsGifKey, WebParameters, AndroidParameters, IosParameters)
};

struct ChatModel : BaseChatMessageData {
    stage::UtcTime MessageTime{};
    stage::Color MessageColor;
    // Of a gif, which has no text.
    std::shared_ptr<const SpriteAnimatorParams> GifParams;
};

class RoomChatFeature final : public BaseFeature {
public:
    using Line = std::shared_ptr<const ChatModel>;

    stage::Event<const Line&> OnChatMsgReceived;
    // With what is to be sent, or to be added to what is being written.
    stage::Event<const std::string&> OnGifSent, OnEmojiSent;

    // The player has covered the chat. Kept until the game ends.
    bool IsVisibilityOn = false;

    // The oldest first.
    const std::vector<Line>& GetChatsModel() const { return _lines; }
    const ChatPlatformParams& PlatformParams() const;

    void SendGif(const std::string& gifId) const;
    void SendEmoji(const std::string& emojiName) const;
    // For developers, in the joined room: as if the server had sent it; and so many lines of the player's own.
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

    // Its gifs are large, so it is loaded when somebody talks.
    const std::shared_ptr<const BingoChatConfig>& Config() const;

    mutable std::shared_ptr<const BingoChatConfig> _config;
    std::vector<Line> _lines;
    std::string _lastRoomInstanceId;
    // Of everybody but the player, and what is left for those to come.
    std::map<int, stage::Color> _colorsOfUsers;
    std::vector<stage::Color> _freeColors;
};

}  // namespace Engine
