/*
 * Looks up landing places by raising an event. Each registration is a subscriber that writes its
 * target into the result if the id matches and its place still exists, so a later match overwrites
 * an earlier one.
 */
#include "game/minigames/tokens/token_targets.h"

namespace Engine {

stage::Subscription TokenTargets::Register(
    std::string tokenId, stage::Ref<stage::RectTransform> place, std::function<void()> onLanded) {
    // Drops the amount: an image worth 5 tokens calls onLanded once.
    return Register(std::move(tokenId), std::move(place), [onLanded = std::move(onLanded)](int) { onLanded(); });
}

stage::Subscription TokenTargets::Register(
    std::string tokenId, stage::Ref<stage::RectTransform> place, std::function<void(int)> onLanded) {
    return _targets.Subscribe([tokenId = std::move(tokenId), target = Target{std::move(place), std::move(onLanded)}](
                                  const std::string& wanted, std::optional<Target>& found) {
        if (wanted == tokenId && target.Place) found = target;
    });
}

std::optional<TokenTargets::Target> TokenTargets::Find(const std::string& tokenId) const {
    std::optional<Target> found;
    _targets.Raise(tokenId, found);
    return found;
}

}  // namespace Engine
