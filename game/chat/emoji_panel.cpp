/*
 * Lets players pick emojis and gifs and passes their choice to the room's chat. The controller
 * loads the saved use counts into the view and hands it two callbacks. The view switches between
 * the tabs by showing and hiding buttons that already exist. Each emoji sent raises its count,
 * which is saved at once and read again when the tab of most used emojis is pressed.
 */
#include "game/chat/emoji_panel.h"

#include "framework/core/engine_serializer.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/shown.h"
#include "game/chat/emoji_panel_view.h"
#include "game/chat/room_chat_feature.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(EmojiButton);
STAGE_REGISTER(GifButton);
REGISTER_SCREEN(EmojiPanelView, EmojiPanelController);

namespace {

// The counts are saved under this exact text. With another key, the counts that players already
// have would no longer be found.
constexpr const char* UseCountsKey = "most Used emojis";

}  // namespace

// Takes the part of the image's name after the last colon, so "chat:smile" gives "smile". Without
// a colon, rfind returns npos, and adding 1 wraps it to 0, which keeps the whole name. The result
// is empty if there is neither a code nor an image.
std::string EmojiButton::EmojiCode() const {
    if (!_emojiCode.empty() || !_emojiImage || !_emojiImage->GetSprite()) return _emojiCode;
    const std::string& name = _emojiImage->GetSprite()->AssetName();
    return name.substr(name.rfind(':') + 1);
}

// Call this once per view: the subscriptions add up, so after a second call each press would act
// twice.
void EmojiPanelView::InitEmojiPanel(const Choice& onEmoji, const Choice& onGif, bool hasEmojis, bool hasGifs) {
    const auto onClick = [this](const stage::Ref<stage::Button>& button, bool isShown, std::function<void()> action) {
        if (!button) return;
        button->GetObject().SetActive(isShown);
        _pressed += button->OnClick.Subscribe(std::move(action));
    };
    onClick(
        _openPanelBtn, hasEmojis || hasGifs, IgnoringDoubleTaps([this] { _panel->SetActive(!_panel->IsActive()); }));
    onClick(_lastUsedBtn, hasEmojis, [this] { ShowLastUsedEmoji(); });
    onClick(_faceEmojisBtn, hasEmojis, [this] { ShowEmojis(Group::Faces); });
    onClick(_bingoEmojisBtn, hasEmojis, [this] { ShowEmojis(Group::Bingo); });
    onClick(_textEmojisBtn, hasEmojis, [this] { ShowEmojis(Group::Text); });
    onClick(_gifsBtn, hasGifs, [this] { ShowContainer(false); });
    // The code is looked up when the button is pressed. This handler leaves the panel open, so
    // that several emojis can be sent in a row, while choosing a gif closes it.
    for (const auto& emoji : AllEmojis())
        _pressed += emoji->OnClick().Subscribe([onEmoji, &emoji = *emoji] { onEmoji(emoji.EmojiCode()); });
    for (const auto& gif : _gifs)
        _pressed += gif->OnClick().Subscribe([this, onGif, &gif = *gif] {
            _panel->Hide();
            onGif(gif.GifId());
        });
    // Chooses the tab that is seen first when the panel opens. The panel itself starts closed.
    if (hasEmojis) ShowEmojis(Group::Faces);
    else ShowContainer(false);
    if (_panel) _panel->Hide();
}

std::vector<stage::Ref<EmojiButton>> EmojiPanelView::AllEmojis() const {
    std::vector<stage::Ref<EmojiButton>> all;
    for (const auto* const group : {&_textEmojis, &_bingoEmojis, &_faceEmojis})
        all.insert(all.end(), group->begin(), group->end());
    return all;
}

void EmojiPanelView::ShowContainer(bool emojis) {
    SetShown(_emojisContainer, emojis);
    SetShown(_gifsContainer, !emojis);
}

void EmojiPanelView::ShowEmojis(Group group) {
    ShowContainer(true);
    // Sets every button of all groups, because ShowLastUsedEmoji may have left a mixture of them
    // visible.
    for (const auto& [emojis, ownGroup] :
        {std::pair{&_faceEmojis, Group::Faces}, {&_bingoEmojis, Group::Bingo}, {&_textEmojis, Group::Text}})
        for (const auto& emoji : *emojis) emoji->GetObject().SetActive(group == ownGroup);
}

void EmojiPanelView::ShowLastUsedEmoji() {
    ShowContainer(true);
    std::vector<std::pair<std::string, std::int64_t>> codes(MostUsedEmojis.begin(), MostUsedEmojis.end());
    // The stable sort keeps emojis with equal counts in the order of first use. With a limit of 2,
    // the counts a=2, b=5, c=2 give b and a.
    std::ranges::stable_sort(codes, std::greater(), &std::pair<std::string, std::int64_t>::second);
    // Only ever shortens the list: with 3 used emojis and a limit of 12, all 3 stay.
    codes.resize(std::min(codes.size(), static_cast<std::size_t>(_numOfMostUsedEmojiShown)));
    // Buttons keep their places in the panel. The counts decide which ones are visible, not their
    // order.
    for (const auto& emoji : AllEmojis())
        emoji->GetObject().SetActive(
            std::ranges::any_of(codes, [code = emoji->EmojiCode()](const auto& used) { return used.first == code; }));
}

void EmojiPanelController::OnViewLoaded() {
    const auto chat = GetFeature<RoomChatFeature>();
    const std::string counts = stage::Get<stage::Preferences>().GetString(UseCountsKey);
    // The result isn't checked, since the panel is set up whether or not the counts can be
    // decoded.
    if (!counts.empty()) EngineSerializer::TryDecodeJson(counts, View()->MostUsedEmojis);
    View()->InitEmojiPanel([this](const std::string& code) { SendEmoji(code); },
        [chat](const std::string& gifId) { chat->SendGif(gifId); }, chat->PlatformParams().EnableEmojis,
        chat->PlatformParams().EnableGifs);
}

// The emoji is sent even if the counts can't be encoded. A visible tab of most used emojis doesn't
// change until it is pressed again.
void EmojiPanelController::SendEmoji(const std::string& emojiCode) {
    ++View()->MostUsedEmojis[emojiCode];
    if (std::string json; EngineSerializer::TryEncodeJson(View()->MostUsedEmojis, json))
        stage::Get<stage::Preferences>().SetString(UseCountsKey, json);
    GetFeature<RoomChatFeature>()->SendEmoji(emojiCode);
}

}  // namespace Engine
