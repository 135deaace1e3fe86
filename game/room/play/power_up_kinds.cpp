// What each power-up requests from the server, and how it shows the answer.
#include "game/room/play/power_up_kinds.h"

#include <map>

#include "framework/core/feature_resolver.h"
#include "game/room/effects/room_game_animation.h"
#include "game/room/effects/round_anim_controller.h"
#include "game/room/play/use_power_up_controller.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataUsePowerupBingoCredits.pb.h"
#include "protocol/cmdDataUsePowerupCoins.pb.h"
#include "protocol/cmdDataUsePowerupDaub.pb.h"
#include "protocol/cmdDataUsePowerupDoubleDaub.pb.h"
#include "protocol/cmdDataUsePowerupDoublePayout.pb.h"
#include "protocol/cmdDataUsePowerupDoubleXP.pb.h"
#include "protocol/cmdDataUsePowerupHouses.pb.h"
#include "protocol/cmdDataUsePowerupInstantBingo.pb.h"
#include "protocol/cmdDataUsePowerupNitro.pb.h"
#include "stage/core/ordered_map.h"

namespace Engine {

namespace {

using Use = UsePowerUpController;

// Looks the configuration up on each call, so an answer is shown with the settings in force when
// it arrives. The room's data must be loaded, since neither pointer is checked.
const RoomIdConfigNew& Config(const Use& use) {
    return *use.GetFeatureResolver()->Require<RoomFeature>()->Data()->RoomIdConfig;
}

// Staggers the cards. With an effect delay of 1 and 0.5 per card, three cards get 1, 1.5 and 2.
// The delay grows for each entry, even where FreeDaub does nothing, which leaves a gap.
void ShowDaubs(Use& use, const pellavo::UsePowerupDaubsResponse& answer) {
    const auto& times = Config(use).Animations();
    float delay = use.EffectDelay();
    for (const auto& [card, daub] : ByCard(answer.card())) {
        use.FreeDaub(
            Config(use).FreeDaubAssetName, card, *daub, use.CenterOf(card), delay, times.FreeDaubPUDurationFactor);
        delay += times.FreeDaubPUPerCardDelay;
    }
}

// Shows a wave of daubs for each card, one card after the other. The daubs fly out of the button.
void ShowDoubleDaubs(Use& use, const pellavo::UsePowerupDoubleDaubResponse& answer) {
    const auto& times = Config(use).Animations();
    // The answer is split into parts that each cover several cards, so the daubs are regrouped by
    // card. Parts {1: a, 2: b} and {1: c} become 1: a, c and 2: b. The pointers refer to the
    // answer and are valid only as long as it is.
    stage::OrderedMap<int, std::vector<const pellavo::Daub*>> waves;
    for (const auto& part : answer.cards())
        for (const auto& [card, daub] : ByCard(part.card())) waves[card].push_back(daub);
    float delay = use.EffectDelay();
    for (const auto& [card, daubs] : waves) {
        for (std::size_t i = 0; i < daubs.size(); ++i)
            use.FreeDaub(Config(use).DoubleFreeDaubAssetName, card, *daubs[i], PlaceOf(use.Button()),
                delay + static_cast<float>(i) * times.DoubleDaubPowerUpPerSquareDelay,
                times.DoubleDaubPUDurationFactor);
        // Counts from the start of the wave, not from its last daub. With an effect delay of 1,
        // 0.2 per square and 0.5 per wave, two cards with two daubs each get 1 and 1.2, then 1.5
        // and 1.7. A wave of four ends at 1.6, after the next one has begun.
        delay += times.DoubleDaubPowerUpPerWaveDelay;
    }
}

// All cards get the same delay, so the instant bingos aren't staggered as the daubs are.
void ShowInstantBingos(Use& use, const pellavo::UsePowerupInstantBingoResponse& answer) {
    for (const auto& [card, square] : ByCard(answer.cards()))
        use.AddInstantBingo(Config(use).InstantBingoAppear, card, *square, use.EffectDelay());
}

// Builds a function that sends a request with no fields set and hands the answer to `show`. The
// callback keeps `use` by reference, so the controller has to outlive the request.
template <class TRequest, class TResponse, class Show>
std::function<void(Use&)> AtOnce(Show show) {
    return [show](Use& use) {
        use.Send<TResponse>(TRequest(), [&use, show](const TResponse& answer) { show(use, answer); });
    };
}

// `look` points to a member of the configuration, not to its value, so the table can be built
// before a room is known. For coins, CoinAppearAssetName is read when the answer arrives.
template <class TRequest, class TResponse>
std::function<void(Use&)> Bonuses(BonusEffectType effect, std::string RoomIdConfigNew::*look) {
    return AtOnce<TRequest, TResponse>([effect, look](Use& use, const TResponse& answer) {
        use.AddBonuses(Config(use).*look, effect, ByCard(answer.cards()));
    });
}

// The content of the answer isn't used; its arrival alone triggers the callout.
template <class TRequest, class TResponse, class Show>
std::function<void(Use&)> Callout(Show show) {
    return AtOnce<TRequest, TResponse>([show](Use& use, const TResponse&) { use.ShowCallout(show); });
}

// Joker and Shuffler have no entry, because the player must first choose a target for them. The
// table is built on the first call and then shared. That works because no entry holds a
// controller: each one gets it as an argument.
const std::map<PowerUpType, std::function<void(Use&)>>& Kinds() {
    using namespace pellavo;
    static const std::map<PowerUpType, std::function<void(Use&)>> kinds{
        {PowerUpType::Daub, AtOnce<UsePowerupDaubRequest, UsePowerupDaubsResponse>(&ShowDaubs)},
        {PowerUpType::DoubleDaub, AtOnce<UsePowerupDoubleDaubRequest, UsePowerupDoubleDaubResponse>(&ShowDoubleDaubs)},
        {PowerUpType::InstanceBingo,
            AtOnce<UsePowerupInstantBingoRequest, UsePowerupInstantBingoResponse>(&ShowInstantBingos)},
        {PowerUpType::Coins, Bonuses<UsePowerupCoinsRequest, UsePowerupCoinsResponse>(
                                 BonusEffectType::coins, &RoomIdConfigNew::CoinAppearAssetName)},
        {PowerUpType::Houses, Bonuses<UsePowerupHousesRequest, UsePowerupHousesResponse>(
                                  BonusEffectType::houses, &RoomIdConfigNew::HouseAppearOverAssetName)},
        {PowerUpType::BingoCredits, Bonuses<UsePowerupBingoCreditsRequest, UsePowerupBingoCreditsResponse>(
                                        BonusEffectType::bingoCredits, &RoomIdConfigNew::CreditAppearAssetName)},
        {PowerUpType::DoublePayout, Callout<UsePowerupDoublePayoutRequest, UsePowerupDoublePayoutResponse>(
                                        [](RoundAnimController& callouts) { callouts.ShowDoublePayoutAnim(); })},
        {PowerUpType::DoubleXp, Callout<UsePowerupDoubleXPRequest, UsePowerupDoubleXPResponse>(
                                    [](RoundAnimController& callouts) { callouts.ShowDoubleXpAnim(); })},
        // Nitro makes power-ups charge faster, beginning with the next one.
        {PowerUpType::Nitro,
            [](Use& use) {
                const auto powerUps = use.GetFeatureResolver()->Require<PowerUpsFeature>();
                // Set before the request is sent, whereas SetNitro waits for the answer. AtOnce
                // has no step before sending, so this entry makes its own request.
                powerUps->Data()->ActivateNitroReadyCooldown = true;
                use.Send<UsePowerupNitroResponse>(UsePowerupNitroRequest(), [&use, powerUps](const auto&) {
                    powerUps->SetNitro(true);
                    use.ShowCallout([](RoundAnimController& callouts) { callouts.ShowNitroAnimation(); });
                });
            }},
    };
    return kinds;
}

}  // namespace

// A type without an entry, such as Joker, is ignored: no request is sent and nothing is shown.
void UseImmediately(PowerUpType type, UsePowerUpController& use) {
    if (const auto kind = Kinds().find(type); kind != Kinds().end()) kind->second(use);
}

}  // namespace Engine
