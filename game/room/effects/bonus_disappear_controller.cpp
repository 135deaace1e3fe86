/*
 * Starts the effects that leave a square when a bonus or daub pays out. Each function does nothing
 * for a card that isn't visible; otherwise it passes Show a target with a card but no square, and
 * a Prepare function that fills in the view's text.
 */
#include "game/room/effects/bonus_disappear_controller.h"

#include "game/room/effects/effect_views.h"

namespace Engine {

void BonusDisappearController::Animate(
    int card, const stage::RectTransform& from, int count, std::shared_ptr<const stage::Template> look) {
    if (!IsCardVisible(card)) return;
    Show(from, {.To = {card, {}},
                   .Prepare = [count](RoomEffectView& view) { view.SetAmount(count > 0 ? std::to_string(count) : ""); },
                   .Look = std::move(look)});
}

void TextAnimationController::AnimateExp(int card, const stage::RectTransform& from, int amount) {
    if (!IsCardVisible(card)) return;
    Show(from, {.To = {card, {}}, .Prepare = [amount](RoomEffectView& view) {
                    // A template with another kind of view still plays, but without the number.
                    if (auto* const text = dynamic_cast<TextAnimationView*>(&view)) text->ShowExp(amount);
                }});
}

void TextAnimationController::AnimateBonus(
    int card, const stage::RectTransform& from, int amount, BonusEffectType type) {
    if (!IsCardVisible(card)) return;
    Show(from, {.To = {card, {}}, .Prepare = [amount, type](RoomEffectView& view) {
                    if (auto* const text = dynamic_cast<TextAnimationView*>(&view)) text->ShowBonus(amount, type);
                }});
}

}  // namespace Engine
