// A tile beside the lobby's deck of postcards, made from the template "lobby/Tile". Tiles on the left are for things to
// collect, tiles on the right for things that end soon. Each feature decides what its tile shows, in the controller of
// its own view:
//
//     View()->_tile->SetShown(cards->IsOpen());
//     View()->_tile->SetPlate("7/10");
//     Keep(View()->_tile->OnPress().Subscribe([cards] { cards->ShowPopup(); }));
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"

namespace Engine {

// Why a tile draws the player's attention, from the most important reason to the least. Only the most important tile
// has a green plate, and hops now and then.
enum class AttentionReason { DailyClaim, FullPiggyBank, SeasonReward, Keys, Tokens };

class LobbyTile final : public BaseEngineBehaviour {
public:
    stage::Event<>& OnPress() const { return _button->OnClick; }
    void SetShown(bool isShown) { GetObject().SetActive(isShown); }
    // Shows a number, at most "99+". 0 hides the badge.
    void SetBadge(std::int64_t count);
    // Disables the tile, and shows a padlock with the level that the player needs. 0 unlocks the tile.
    void LockBelow(int level);

    // Show a text on the plate, or the time left until `endsAt`, a Unix time in milliseconds. An empty text, or 0,
    // hides the plate.
    void SetPlate(const std::string& words);
    void CountDownTo(std::int64_t endsAt, std::function<void()> onEnd = {});
    // The text on the plate, in which a BoosterCountdown can show the time left.
    const stage::Ref<TimerText>& Time() const { return _time; }

    void RequestAttention(AttentionReason why, const std::string& words = "Claim");
    void CancelAttention() { _reason.reset(); }
    std::optional<AttentionReason> Reason() const { return _reason; }

    // Called by LobbyColumns, which highlights only the tile with the most important reason for attention.
    void SetHighlighted(bool isHighlighted);
    bool IsHighlighted() const { return _isHighlighted; }
    void OnDisable() override { SetHighlighted(false); }

private:
    // Waits until the next hop. After some hops without any input from the player, the tile stands still until there is
    // input again.
    void Wait();
    void Hop();

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Object> _badge, _lock;
    stage::Ref<stage::Text> _badgeText, _lockText, _plateText;
    stage::Ref<TimerText> _time;
    // The part that hops, and the parts that are only visible while the tile draws the player's attention.
    stage::Ref<stage::RectTransform> _body;
    std::vector<stage::Ref<stage::Object>> _highlights;
    stage::Ref<stage::Text> _highlightText;

    std::optional<AttentionReason> _reason;
    bool _isHighlighted = false;
    stage::Tween _hops;
    int _hopsWithoutInput = 0;

    STAGE_DESCRIBE(LobbyTile, (BaseEngineBehaviour), _button, _badge, _lock, _badgeText, _lockText, _plateText, _time,
        _body, _highlights, _highlightText)
};

}  // namespace Engine

namespace stage {
STAGE_COMPILED_ONCE(Engine::LobbyTile);
}
