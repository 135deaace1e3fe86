/*
 * Turns prizes and lantern counts into short English phrases, and shows prizes without their
 * amounts. WhereLanternsLead adds the lanterns to the race's progress, looks for stops passed on
 * the way and for the next one ahead, and uses PrizeName to say what was reached or what comes
 * next.
 */
#include "game/race/screens/prize_words.h"

#include <iterator>

#include "framework/texts/currency_utils.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/rows/package_view.h"
#include "game/race/card_minigame_model.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

std::string PrizeName(const pellavo::Items& items) {
    constexpr std::pair<ItemType, const char*> Names[] = {
        {ItemType::Chest, "the chest"},
        {ItemType::Gems, "the gems"},
        {ItemType::PowerUp, "the power-ups"},
        {ItemType::BingoCredits, "the credits"},
        {ItemType::Coins, "the coins"},
    };
    // The order is the priority: a prize with both a chest and coins is called "the chest".
    for (const auto& [type, name] : Names)
        if (ItemsTypeFinder::ContainsType(items, type)) return name;
    return "the next prize";
}

std::string WhereLanternsLead(const CardMinigameModel& race, std::int64_t lanterns) {
    constexpr const char* Numbers[] = {
        "One", "Two", "Three", "Four", "Five", "Six", "Seven", "Eight", "Nine", "Ten", "Eleven", "Twelve"};
    const float reached = race.Progress + static_cast<float>(lanterns);
    const CardMinigameStopModel* passed = nullptr;
    const CardMinigameStopModel* ahead = nullptr;
    // Relies on stops in ascending order: passed ends as the last stop reached, and ahead stays
    // the first one beyond. From 10 with 15 lanterns, stops at 12, 20 and 40 give 20 and 40, and
    // the passed stop decides the sentence.
    for (const CardMinigameStopModel& stop : race.GetCurrentTier().Milestones) {
        const auto place = static_cast<float>(stop.ProgressRequired);
        if (race.Progress < place && place <= reached) passed = &stop;
        else if (reached < place && !ahead) ahead = &stop;
    }
    if (passed)
        return passed->Type == CardMinigameStopType::milestone
                   ? "That takes you past " + PrizeName(*passed->Items) + "."
                   : "That takes you to the finish!";
    if (!ahead) return "";
    // The stop lies beyond reached, so missing is at least 1 and the index can't be negative.
    // Counts above twelve are written in digits.
    const auto missing = ahead->ProgressRequired - static_cast<std::int64_t>(reached);
    const std::string number = missing <= std::ssize(Numbers) ? Numbers[missing - 1] : std::to_string(missing);
    return number + (missing == 1 ? " more lantern wins " : " more lanterns win ") + PrizeName(*ahead->Items) + ".";
}

void ShowPrizeIcon(InventoryBingoService& inventory, const pellavo::Items& items, PackageViewBase& place) {
    inventory.Display(
        ItemsAggregator::Aggregate(items), place, [view = stage::Ref<PackageViewBase>(&place)](const Result<>&) {
            // Pictures may come when the screen has gone.
            if (!view) return;
            for (const auto& row : view->Pairs()) row->Text()->GetObject().Hide();
        });
}

std::string CountLanterns(std::int64_t lanterns) {
    return CurrencyUtils::InFull(lanterns) + (lanterns == 1 ? " lantern" : " lanterns");
}

}  // namespace Engine
