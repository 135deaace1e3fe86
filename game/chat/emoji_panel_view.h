/*
 * Declares the panel's view and the two kinds of buttons in it. A button knows the code or id that
 * it stands for and exposes its click event, while the view connects these events to the callbacks
 * from InitEmojiPanel. The view also holds the use counts, which its controller fills, changes and
 * saves.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/core/engine_serializer.h"
#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/sprite_animator.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace Engine {

class EmojiButton final : public BaseEngineBehaviour {
public:
    // Returns the configured code or, if there is none, the name of the image.
    std::string EmojiCode() const;
    // This is the inner button's own event, so `_emojiButton` must be set before anyone
    // subscribes.
    stage::Event<>& OnClick() { return _emojiButton->OnClick; }

private:
    // May stay empty. EmojiCode then derives the code from the image's name.
    std::string _emojiCode;
    stage::Ref<stage::Image> _emojiImage;
    stage::Ref<stage::Button> _emojiButton;
    STAGE_DESCRIBE(EmojiButton, (BaseEngineBehaviour), _emojiCode, _emojiImage, _emojiButton)
};

class GifButton final : public BaseEngineBehaviour {
public:
    const std::string& GifId() const { return _gifId; }
    stage::Event<>& OnClick() { return _gifButton->OnClick; }

private:
    std::string _gifId;
    stage::Ref<stage::Button> _gifButton;
    STAGE_DESCRIBE(GifButton, (BaseEngineBehaviour), _gifId, _gifButton)
};

class EmojiPanelView final : public BaseView<> {
public:
    using Choice = std::function<void(const std::string&)>;
    using UseCounts = SerializableDictionary<std::string, std::int64_t>;

    // How often each emoji was used, in the order of first use.
    UseCounts MostUsedEmojis;

    // Hides the buttons of a kind that isn't available, and closes the panel. `onEmoji` receives
    // the emoji's code, `onGif` the gif's id.
    void InitEmojiPanel(const Choice& onEmoji, const Choice& onGif, bool hasEmojis, bool hasGifs);

private:
    enum class Group { Faces, Bingo, Text };

    void ShowEmojis(Group group);
    void ShowLastUsedEmoji();
    // Shows either the emojis or, if false, the gifs, never both.
    void ShowContainer(bool emojis);
    std::vector<stage::Ref<EmojiButton>> AllEmojis() const;

    stage::Ref<stage::Button> _openPanelBtn, _lastUsedBtn, _faceEmojisBtn, _bingoEmojisBtn, _textEmojisBtn, _gifsBtn;
    std::vector<stage::Ref<EmojiButton>> _faceEmojis, _bingoEmojis, _textEmojis;
    std::vector<stage::Ref<GifButton>> _gifs;
    // The part that opens and closes.
    stage::Ref<stage::Object> _panel;
    stage::Ref<stage::Object> _emojisContainer, _gifsContainer;
    // An upper limit: fewer are shown if the player has used fewer.
    int _numOfMostUsedEmojiShown = 12;
    // Holds the handlers of all buttons, which refer to this view and its buttons.
    stage::Subscriptions _pressed;

    // MostUsedEmojis and `_pressed` aren't listed, because they are filled while the panel runs.
    STAGE_DESCRIBE(EmojiPanelView, (BaseView<>), _openPanelBtn, _lastUsedBtn, _faceEmojisBtn, _bingoEmojisBtn,
        _textEmojisBtn, _gifsBtn, _faceEmojis, _bingoEmojis, _textEmojis, _gifs, _panel, _emojisContainer,
        _gifsContainer, _numOfMostUsedEmojiShown)
};

}  // namespace Engine
