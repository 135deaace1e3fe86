/*
 * Fills one chat line with its name, text, time, background and gif. InitChatMessage comes first,
 * because SetMassage writes the colour it stores into the text. UpdateTheme can run again at any
 * later time.
 */
#include "game/chat/room_chat_message_view.h"

#include <array>
#include <cstdio>

#include "framework/texts/player_texts.h"
#include "framework/ui/shown.h"
#include "game/chat/room_chat_feature.h"
#include "stage/system/dates.h"
#include "stage/system/text.h"

namespace Engine {

STAGE_REGISTER(RoomChatMessageView);

namespace {

constexpr int LongestNameInChat = 12;

// Returns `time` in the player's time zone, such as "14:05".
std::string TimeOfDay(stage::UtcTime time) {
    // DateText takes a UtcTime, so the local clock reading is wrapped in one. The wrapped value is
    // for display only.
    return stage::DateText(stage::UtcTime(stage::ToLocalTime(time).time_since_epoch()), "HH:mm");
}

std::string HexOf(stage::Color color) {
    std::array<char, 8> text{};
    // Clamping keeps each part to two digits, and adding 0.5 rounds: 0.5 gives 128, written 80,
    // and 1.2 gives FF.
    const auto byte = [](float part) { return static_cast<unsigned>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f); };
    std::snprintf(text.data(), text.size(), "%02X%02X%02X", byte(color.r), byte(color.g), byte(color.b));
    return text.data();
}

}  // namespace

std::string PrettifyUserName(const std::string& name) {
    return stage::TextPart(NameUtils::FormatGuestName(LongestNameInChat, name), 0, LongestNameInChat);
}

void RoomChatMessageView::InitChatMessage(const ChatModel& model) {
    // Set before the early returns, since lines without a gif need the colour too.
    MessageColor = model.MessageColor;
    if (!_gif) return;
    _gif->GetObject().SetActive(model.GifParams != nullptr);
    if (!model.GifParams) return;
    _gif->AnimParams = *model.GifParams;
    _gif->StartAnimation();
}

void RoomChatMessageView::SetMassage(
    const std::string& userName, const std::string& message, bool isUserOwnMessage, stage::UtcTime messageTime) {
    for (const ThemeChatMessageObjects& theme : _themeChatMessageObjects) {
        SetShown(theme.UserBgImage, isUserOwnMessage);
        SetShown(theme.OtherBgImage, !isUserOwnMessage);
    }
    if (_colorDot) _colorDot->SetColor(MessageColor);
    // The colour covers the name and the colon; the message takes the label's own colour from
    // UpdateTheme. Both parts are escaped before the tags are added, so the tags themselves stay
    // intact.
    _messageText->SetText("<color=#" + HexOf(MessageColor) + ">" +
                          stage::IsolateDirection(stage::EscapeRichText(NameUtils::InOneLine(userName))) +
                          ":</color> " + stage::IsolateDirection(EscapeChatText(NameUtils::InOneLine(message))));
    if (_timeText) _timeText->SetText(TimeOfDay(messageTime));
}

void RoomChatMessageView::UpdateTheme(const std::string& newTheme) {
    for (const ThemeChatMessageObjects& theme : _themeChatMessageObjects)
        if (theme.ThemeName == newTheme) _messageText->SetColor(theme.ThemeTextColor);
}

}  // namespace Engine
