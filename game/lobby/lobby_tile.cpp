/*
 * Shows a lobby tile's badge, lock and plate, and makes a highlighted tile hop for attention.
 * RequestAttention only stores the reason and sets the words; SetHighlighted starts the effect.
 * Wait and Hop then call each other through `_hops` until the highlight ends and the tween is
 * killed.
 */
#include "game/lobby/lobby_tile.h"

#include "framework/ui/shown.h"
#include "game/lobby/hop.h"
#include "game/session/server_countdown.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/widgets/idle_animations.h"

namespace Engine {

STAGE_REGISTER(LobbyTile);

namespace {

constexpr float SecondsBetweenHops = 8;
// How many times the tile hops without any input from the player.
constexpr int MostHops = 3;

}  // namespace

void LobbyTile::SetBadge(std::int64_t count) {
    constexpr std::int64_t Highest = 99;
    // The text may have been destroyed: if the lobby closes while a number is counting up, the final value is still
    // set.
    Engine::SetShown(_badge, count > 0);
    if (_badgeText) _badgeText->SetText(count > Highest ? "99+" : std::to_string(count));
}

void LobbyTile::LockBelow(int level) {
    _lock->SetActive(level > 0);
    _lockText->SetText("Level " + std::to_string(level));
    _button->SetInteractable(level == 0);
}

void LobbyTile::SetPlate(const std::string& words) {
    _time->Stop();
    _time->GetObject().SetActive(!words.empty());
    _plateText->SetText(words);
}

void LobbyTile::CountDownTo(std::int64_t endsAt, std::function<void()> onEnd) {
    Engine::CountDownTo(_time, endsAt, std::move(onEnd));
}

void LobbyTile::RequestAttention(AttentionReason why, const std::string& words) {
    _reason = why;
    _highlightText->SetText(words);
}

void LobbyTile::SetHighlighted(bool isHighlighted) {
    // Repeating the same value changes nothing. Otherwise frequent calls would restart the wait,
    // and the tile might never hop.
    if (std::exchange(_isHighlighted, isHighlighted) == isHighlighted) return;
    for (const auto& part : _highlights) part->SetActive(isHighlighted);
    _hops.Kill();
    _body->SetAnchoredPosition({});
    _body->SetLocalScale({1, 1, 1});
    if (isHighlighted) Wait();
}

void LobbyTile::Wait() {
    _hops = stage::Tween::Sequence().Wait(SecondsBetweenHops).SetTarget(this).OnComplete([this] {
        if (!stage::Get<stage::IdleAnimations>().ArePaused()) _hopsWithoutInput = 0;
        // While idle animations are paused, the count goes on: 1 to 3 hop, and from 4 on the tile
        // only waits and looks again every 8 seconds. Once they aren't paused, the count starts
        // over.
        ++_hopsWithoutInput <= MostHops ? Hop() : Wait();
    });
}

void LobbyTile::Hop() {
    _hops = Engine::Hop(_body).SetTarget(this).OnComplete([this] { Wait(); });
}

}  // namespace Engine

namespace stage {
STAGE_COMPILE(Engine::LobbyTile);
}
