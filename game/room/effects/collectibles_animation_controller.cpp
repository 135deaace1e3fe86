/*
 * Loads the badge template and the collectibles' images at initialization, then flies each
 * collectible to its card on a timer. When a flight's duration is over, the badge is put on the
 * card. Images are shared by collectible id and may arrive after the flights have begun, so they
 * are looked up when a flight starts and again when the badge appears.
 */
#include "game/room/effects/collectibles_animation_controller.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/collections/collectible_item_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/effects/effect_views.h"
#include "game/room/play/show_safely.h"
#include "game/round/board_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

constexpr const char* BadgeName = "CardCollectible";

// Logs an error and returns 0 if the text isn't an id.
int ToId(const std::string& text) {
    // 0 serves as "no id" here, and CollectiblesOf skips items that give it.
    if (const auto id = stage::ReadNumber(text)) return *id;
    Debugger::LogError("[Controller][Board] Can't parse collectible.Id", "Id: " + text);
    return 0;
}

}  // namespace

void CollectiblesAnimationController::OnInitialize(ResultCallback operationComplete) {
    const auto assets = GetAssetBundlesService();
    if (assets->AssetExists(BadgeName))
        assets->LoadAsset<stage::Template>(
            BadgeName, WhileAlive([this](const auto& loaded) { _badge = loaded.SharedData(); }));
    for (const auto& [position, card] : GetFeature<BoardFeature>()->Data()->Cards())
        for (const int collectible : CollectiblesOf(*card)) {
            LoadPicture(collectible);
            // Copies are counted one by one: a package amount of 3 leads to three calls with 1. On
            // a card with a stocking card, the room collectible is counted too.
            if (card->HasStockingCard()) card->AddStackingCollectible(collectible, 1);
        }
    // The loads started above don't report to `operationComplete`, so initialization can finish
    // before the badge and images are there.
    RoomGameAnimationController::OnInitialize(std::move(operationComplete));
}

std::vector<int> CollectiblesAnimationController::CollectiblesOf(const CardData& card) const {
    std::vector<int> collectibles;
    if (card.HasRoomCollectible()) collectibles.push_back(*card.CollectibleId());
    const auto& prizes = GetFeature<GameContentFeature>()->GetGameContentModel().PrizePackages;
    // A package that isn't found adds nothing. The lower limit of the clamp matters as much as the
    // upper one: a negative amount converted to an unsigned size would become a huge count. An
    // amount of -1 adds no copies, 4 adds four and 25 adds ten.
    if (const auto* const prize = card.HasStockingCard() ? prizes.Find(card.StockingCard()) : nullptr)
        for (const auto& item : prize->Package.items().container().artifacts().collectibles().data())
            if (const int id = ToId(item.id()))
                collectibles.insert(
                    collectibles.end(), static_cast<std::size_t>(std::clamp<std::int64_t>(item.amount(), 0, 10)), id);
    return collectibles;
}

void CollectiblesAnimationController::LoadPicture(int collectibleId) {
    const auto* const collectible =
        GetFeature<GameContentFeature>()->GetGameContentModel().Collectibles.Find(collectibleId);
    // The null entry is made before the load starts, so further copies of the same collectible
    // don't request the image again. An id that the catalogue lacks gets no entry here.
    if (!collectible || !_pictures.try_emplace(collectibleId).second) return;
    GetFeature<CollectibleItemFeature>()->LoadCollectibleSprite(
        *collectible, WhileAlive([this, collectibleId](const Result<stage::Sprite>& picture) {
            _pictures[collectibleId] = picture.SharedData();
        }));
}

void CollectiblesAnimationController::Animate(float firstDelay, float delayPerCollectible, float durationFactor) {
    // The delay runs on across cards and doesn't restart for each one. With a first delay of 1 and
    // a step of 0.5, three collectibles start after 1, 1.5 and 2 seconds.
    float delay = firstDelay;
    for (const auto& [position, card] : GetFeature<BoardFeature>()->Data()->Cards())
        for (const int collectible : CollectiblesOf(*card)) {
            // The timer keeps the card's position, not the card itself, and Fly looks the card up
            // when the time comes.
            StartTimer(delay, [this, position, collectible, durationFactor] {
                ShowSafely([&] { Fly(position, collectible, durationFactor); });
            });
            delay += delayPerCollectible;
        }
}

int CollectiblesAnimationController::OrdinalOf(int collectibleId) const {
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    const auto* const collection = collectibles->TryGetCollectibleCollection(collectibleId);
    // Without a collection the result is 0, which hides the number on the view.
    if (!collection) return 0;
    const auto* const set = collection->Collectibles.Find(collectibles->GetCollectibleTier(*collection, collectibleId));
    const auto place = std::ranges::find(*set, collectibleId, &GameContentCollectible::Id);
    // The distance counts from 0, so the third collectible of a set gets 2 + 1 = 3.
    return static_cast<int>(place - set->begin()) + 1;
}

void CollectiblesAnimationController::Fly(int cardPosition, int collectibleId, float durationFactor) {
    const auto card = FindCard(cardPosition);
    const auto target = card ? card->GetCardBaseView()->CollectibleAnimTarget() : nullptr;
    if (!target) return;
    // The image is fixed when the flight starts. If it is still null, SetPicture keeps the
    // template's own image, even if the right one loads during the flight.
    const auto show = [picture = _pictures[collectibleId], ordinal = OrdinalOf(collectibleId)](RoomEffectView& view) {
        view.SetPicture(picture);
        if (auto* const collectible = dynamic_cast<CollectiblesAnimationView*>(&view))
            collectible->DisplayOrdinalNumber(ordinal);
    };
    const auto* const view = Show(*target, {.To = {cardPosition, {}},
                                               .From = PlaceOf(Board()->View()->GetRect()),
                                               .DurationFactor = durationFactor,
                                               .Prepare = show,
                                               .IsAlwaysSeen = true});
    // If Show returns no view, the delay is 0 and the badge doesn't wait for a flight.
    StartTimer(view ? view->Duration(durationFactor) : 0, [this, cardPosition, collectibleId] {
        // Checked only now because the template may have loaded during the flight. If it hasn't,
        // the card gets no badge.
        if (_badge)
            ShowSafely([&] {
                FindCard(cardPosition)
                    ->GetCardBaseView()
                    ->AnimateCollectible(*_badge, _pictures[collectibleId], collectibleId);
            });
    });
}

}  // namespace Engine
