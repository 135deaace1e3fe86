/*
 * Turns the server's chat messages into the stored lines of the current room. OnMessage copies the
 * fields of a message, and Add works out the owner, time, colour and gif, stores the line and then
 * raises OnChatMsgReceived. Lines and colours last until Clear, which runs when the room is left
 * or a state change brings a different room.
 */
#include "game/chat/room_chat_feature.h"

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_data.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace Engine {

STAGE_REGISTER(BingoChatConfig);

const std::shared_ptr<const BingoChatConfig>& RoomChatFeature::Config() const {
    if (!_config) _config = GetConfig<BingoChatConfig>();
    return _config;
}

const ChatPlatformParams& RoomChatFeature::PlatformParams() const {
    switch (GetService<DeviceService>()->CurrentPlatform()) {
        case PlatformType::WebGL: return Config()->WebParameters;
        case PlatformType::iOS: return Config()->IosParameters;
        // Platforms other than WebGL and iOS share the Android parameters.
        default: return Config()->AndroidParameters;
    }
}

void RoomChatFeature::Initialize() {
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](const FSMState& state) { OnStateChange(state); }));
    // Clear the lines now, not when the state changes: the next room may open immediately.
    Keep(GetFeature<RoomFeature>()->OnRoomLeft.Subscribe([this](const RoomData&) { Clear(); }));
    Keep(GetSocketService()->Register<pellavo::ChatMsg>([this](const auto& push) {
        if (push.Failed())
            return Debugger::LogError("[Feature][RoomChat]Failed to receive a message ", push.ToString());
        OnMessage(push.Data());
    }));
}

void RoomChatFeature::OnStateChange(const FSMState& state) {
    // Keep the lines while the player sees the prizes at the end of a round: they are still in the room.
    if (state.Is(StateId::EndGame)) return;
    const bool isInRoom = state.Is(StateId::Room);
    // From room A directly to room B the ids differ and the lines go. From A through the prizes
    // and back to A they match and the lines stay.
    const std::string joined = isInRoom ? GetFeature<RoomFeature>()->Data()->InstanceId : "";
    // Keep lines that arrived while the player was entering the room.
    if (joined != _lastRoomInstanceId && !(isInRoom && _lastRoomInstanceId.empty())) Clear();
    // Must follow Clear, which empties this id.
    _lastRoomInstanceId = joined;
}

// Emptying the id makes the next room count as newly entered, so OnStateChange keeps lines that
// arrive before its state does.
void RoomChatFeature::Clear() {
    _lastRoomInstanceId.clear();
    _lines.clear();
    _colorsOfUsers.clear();
    _freeColors.clear();
}

void RoomChatFeature::OnMessage(const pellavo::ChatMsg& message) {
    ChatModel model;
    model.UserId = message.user_id();
    model.UserName = message.username();
    model.Message = message.msg();
    model.ProfilePictureId = message.profilepictureid();
    model.Fbuid = message.fbuid();
    model.Level = message.level();
    Add(std::move(model));
}

void RoomChatFeature::AddTestMessage(ChatModel model) {
    if (GetConfigResolver()->IsDebug() && GetFeature<RoomFeature>()->IsActiveRoom()) Add(std::move(model));
}

void RoomChatFeature::Add(ChatModel model) {
    const int playerId = GetFeature<UserStateFeature>()->GetUserId();
    // With a player id of -1 no line counts as the player's own, not even one whose user id is
    // also -1.
    model.IsUserOwnMessage = playerId != -1 && playerId == model.UserId;
    model.MessageTime = stage::Get<stage::Clock>().UtcNow();
    // ColorOf reads IsUserOwnMessage, so the owner has to be known by now.
    model.MessageColor = ColorOf(model);
    model.GifParams = FindGif(model.Message);
    if (model.GifParams) model.Message.clear();
    _lines.push_back(std::make_shared<const ChatModel>(std::move(model)));
    // Raised after storing, so listeners already find the line in GetChatsModel. They get their
    // own shared pointer, which stays valid even if _lines is cleared meanwhile.
    OnChatMsgReceived.Raise(Line(_lines.back()));
}

// Each player gets a different colour until all colours are in use.
stage::Color RoomChatFeature::ColorOf(const ChatModel& model) {
    if (model.IsUserOwnMessage || Config()->UsersChatColors.empty()) return Config()->PlayerChatColor;
    if (const auto known = _colorsOfUsers.find(model.UserId); known != _colorsOfUsers.end()) return known->second;
    // With three colours, the fourth player refills the list and shares a colour with one of the
    // first three.
    if (_freeColors.empty()) _freeColors = Config()->UsersChatColors;
    const auto drawn = _freeColors.begin() + stage::Get<stage::Random>().Range(0, static_cast<int>(_freeColors.size()));
    const stage::Color color = *drawn;
    _freeColors.erase(drawn);
    return _colorsOfUsers[model.UserId] = color;
}

std::shared_ptr<const SpriteAnimatorParams> RoomChatFeature::FindGif(const std::string& message) const {
    const std::string& key = Config()->MessageIsGifKey;
    // Every message begins with an empty key, so without this test ordinary text would be searched
    // for gifs.
    if (!PlatformParams().EnableGifs || key.empty() || !message.starts_with(key)) return nullptr;
    // The rest of the message must equal the id exactly. The result shares ownership of the whole
    // config, which keeps the parameters alive as long as a line uses them. An unknown id leaves
    // the message as text.
    for (const Gif& gif : Config()->Gifs)
        if (message.compare(key.size(), std::string::npos, gif.GifId) == 0) return {Config(), &gif.GifParams};
    return nullptr;
}

void RoomChatFeature::SendGif(const std::string& gifId) const { OnGifSent.Raise(Config()->MessageIsGifKey + gifId); }

void RoomChatFeature::SendEmoji(const std::string& emojiName) const {
    OnEmojiSent.Raise(Config()->EmojiTextFormater.GetFormattedString({emojiName}));
}

}  // namespace Engine
