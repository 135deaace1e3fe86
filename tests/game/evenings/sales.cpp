// The player looks at sales and at the change jar, buys packs on sale, and keeps gift cards or gives them away.
#include "game/stamps/cashback_feature.h"
#include "practice/cashback.pb.h"
#include "practice/player.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// Visits the sales, the change jar and the gift cards by pressing buttons by name. Press tells
// whether it worked, so a chain of && stops at the first button that can't be pressed, while ||
// then tries the next one. The comparison sets the stamps and cents that the game holds against
// those that the practice server remembers.
void LookAtSales(Evening& evening) {
    if (!evening.Press("Sales")) return;
    if (evening.game.Shows("Curtain")) evening.Press("Sale1");
    evening.Sometimes(0.3) && evening.Press("Buy") && evening.Press("Pay") && evening.Press("Claim");
    evening.Press("Close");
}

void OpenChangeJar(Evening& evening) {
    if (!evening.Press("ChangeJar")) return;
    if (evening.Sometimes(0.5)) evening.Press("JarInfo") && evening.Press("Done");
    else evening.Press("FoldJar");
}

// Follows the link of one of the three gift cards. That card may have been used already.
void FollowLink(Evening& evening) {
    evening.StartAgain(
        "pellavo://click?deep_link_value=10-" + std::to_string(evening.Between(1, 3)) + "&deep_link_sub1=pvbucks");
}

void UseGiftCard(Evening& evening) {
    if (!evening.game.Shows("PVBucksReceivedPopup") && !evening.game.Shows("PVBucksRedeemPopup")) return;
    // If Give can't be pressed, the else branch still answers the popup.
    if (evening.Sometimes(0.3) && evening.Press("Give")) {
        evening.Press("The Messenger") && evening.Press("Send") && evening.Press("Send it");
        // Reached even when sending stopped halfway. Close is tried only if Done can't be pressed.
        evening.Press("Done") || evening.Press("Close");
    } else evening.Press("Keep") || evening.Press("Take");
}

const Activities activities{
    {"looks up current sales", 0.4, StateId::Lobby, LookAtSales},
    {"looks into the change jar", 0.3, StateId::Lobby, OpenChangeJar},
    {"follows the link of a gift card", 0.05, StateId::Lobby, FollowLink},
    {"decides about a gift card", 2, StateId::Lobby, UseGiftCard},
};

const Comparisons comparisons{
    {"the change jar",
        []() -> Amounts {
            const CashbackData& jar = Game::GetFeature<CashbackFeature>()->Data();
            // An inactive jar gives empty amounts, which aren't compared.
            if (!jar.IsActive) return {};
            // Both sides must use the same names for the amounts to match.
            return std::map<std::string, std::int64_t>{{"stamps", jar.StampCount}, {"cents", jar.VoucherCents}};
        },
        [](practice::Player& player) -> Amounts {
            const auto& jar = player.Recall<practice::ChangeJar>();
            return std::map<std::string, std::int64_t>{{"stamps", jar.stamps()}, {"cents", jar.cents()}};
        },
        {"ShopPurchaseConsume"}},
};

}  // namespace
}  // namespace Engine
