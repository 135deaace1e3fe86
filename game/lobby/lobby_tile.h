// A tile beside the lobby's deck, "lobby/Tile": what can be collected on the left, what ends soon on the right. The
// feature behind it says in its own view's controller what it shows:
//
//     View()->_tile->SetShown(cards->IsOpen());
//     View()->_tile->SetPlate("7/10");
//     Keep(View()->_tile->OnPress().Subscribe([cards] { cards->ShowPopup(); }));
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"

namespace Engine {

// What a tile calls the player for. Of several that call only the first is heard: its plate is green, and it hops.
enum class LobbyCall { DailyClaim, FullMoneyBox, SeasonReward, Keys, Tokens };

class LobbyTile final : public BaseEngineBehaviour {
public:
    stage::Event<>& OnPress() const { return _button->OnClick; }
    void SetShown(bool isShown) { GetObject().SetActive(isShown); }
    void SetPicture(std::shared_ptr<const stage::Sprite> picture) { _picture->SetSprite(std::move(picture)); }
    // News; "99+" at most, and nothing for 0.
    void SetBadge(std::int64_t count);
    // Until the player has this level it shows a padlock, and can't be pressed. 0 opens it.
    void LockBelow(int level);

    // What stands on the plate: words, or the time until a moment at the server. Nothing hides it.
    void SetPlate(const std::string& words);
    void CountDownTo(std::int64_t endsAt, std::function<void()> onEnd = {});
    // For a BoosterCountdown.
    const stage::Ref<TimerText>& Time() const { return _time; }

    void Call(LobbyCall call, const std::string& words = "Claim");
    void EndCall() { _call.reset(); }
    std::optional<LobbyCall> CallsFor() const { return _call; }

    // By the lobby's columns.
    void SetHeard(bool isHeard);
    bool IsHeard() const { return _isHeard; }
    void OnDisable() override { SetHeard(false); }

private:
    // Until it hops again. When nobody comes, it gives up for a while.
    void Wait();
    void Hop();

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _picture;
    stage::Ref<stage::Object> _badge, _lock;
    stage::Ref<stage::Text> _badgeText, _lockText, _plateText;
    stage::Ref<TimerText> _time;
    // What hops, and what is seen only while it is heard.
    stage::Ref<stage::RectTransform> _body;
    std::vector<stage::Ref<stage::Object>> _calling;
    stage::Ref<stage::Text> _callText;

    std::optional<LobbyCall> _call;
    bool _isHeard = false;
    stage::Tween _hops;
    int _hopsInVain = 0;

    STAGE_DESCRIBE(LobbyTile, (BaseEngineBehaviour), _button, _picture, _badge, _lock, _badgeText, _lockText,
        _plateText, _time, _body, _calling, _callText)
};

}  // namespace Engine

namespace stage {
STAGE_COMPILED_ONCE(Engine::LobbyTile);
}
