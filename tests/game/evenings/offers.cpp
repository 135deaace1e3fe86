// The player looks at the piggy bank, the parcel train and the stamp card, and buys something now and then.
#include "game/offers/piggy_bank_feature.h"
#include "game/offers/rolling_sales_feature.h"
#include "game/stamps/stamp_card_feature.h"
#include "practice/features/mail.h"
#include "practice/piggy_bank.pb.h"
#include "practice/player.h"
#include "practice/stamp_card.pb.h"
#include "practice/train.pb.h"
#include "protocol/sharedPunchcard.pb.h"
#include "protocol/sharedRollingSale.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// The purchase is a chain: "Pay" is pressed only after "Buy" worked, and the tickles, none to
// four, follow only after both. "Claim" doesn't depend on a purchase in this visit, so the player
// also tries to claim what earlier visits left behind.
void LookAtPiggyBank(Evening& evening) {
    if (!evening.Press("PiggyBank")) return;
    if (evening.Sometimes(0.4) && evening.Press("Buy") && evening.Press("Pay"))
        for (int tickles = evening.Between(0, 4); tickles > 0; --tickles) evening.Press("Tickle");
    evening.Sometimes(0.5) && evening.Press("Claim");
    evening.Press("Close");
}

// Opens the popup through the feature instead of pressing a button in the lobby, so it first has
// to check that a sale is active.
void TakeParcels(Evening& evening) {
    const auto train = Game::GetFeature<RollingSalesFeature>();
    if (!train->Active()) return;
    train->ShowPopup();
    for (int parcels = evening.Between(0, 4); parcels > 0; --parcels) {
        // One turn handles at most one parcel. If "Claim" works, the parcel was free to take and
        // the turn is over. If neither "Claim" nor "Buy" works, the turn passes without effect.
        // Only a successful "Buy" leads on to the payment.
        if (evening.Press("Claim") || !evening.Press("Buy")) continue;
        evening.Press("Pay");
        // Restarting between payment and claim tests that a parcel in this state survives. The
        // return skips the remaining turns and "Close", which were meant for the popup before the
        // restart.
        if (evening.Sometimes(0.3)) return evening.StartAgain();
        evening.Press("Claim");
    }
    evening.Press("Close");
}

void LookAtStamps(Evening& evening) {
    if (!evening.Press("StampCard")) return;
    evening.Press(evening.Sometimes(0.5) ? "GoOn" : "Close");
}

const Activities activities{
    {"looks at the piggy bank", 0.4, StateId::Lobby, LookAtPiggyBank},
    {"takes parcels from the train", 0.4, StateId::Lobby, TakeParcels},
    {"looks at stamps", 0.3, StateId::Lobby, LookAtStamps},
};

// Each entry reads the same amount twice, first from the game and then from the practice server's
// records. An empty result means that there is nothing to compare at the moment.
const Comparisons comparisons{
    {"credits in the piggy bank", [] { return Game::GetFeature<PiggyBankFeature>()->Data().CurrentBingoCredits; },
        [](practice::Player& player) { return player.Recall<practice::MoneyBox>().credits(); },
        {"ShopPurchaseConsume", "PigBankFetch"}},
    {"parcels on the train",
        []() -> Amounts {
            const auto train = Game::GetFeature<RollingSalesFeature>();
            if (!train->Active()) return {};
            const auto& sale = train->CurrentRollingSale();
            // The parcels still on the train are spread over two lists, so their sizes are added.
            // The server counts the parcels taken instead: after two, it gives 5 - 2 = 3, and the
            // two lists together must also hold three.
            return sale.availableoffers_size() + sale.extravisibleoffers_size();
        },
        [](practice::Player& player) -> Amounts { return 5 - player.Recall<practice::Train>().taken(); },
        {"ShopPurchaseConsume"}},
    {"stamps",
        []() -> Amounts {
            const auto card = Game::GetFeature<StampCardFeature>();
            if (!card->IsEnabled() || card->StampCardPopupScheduled()) return {};
            return card->Card().currentpunchcount();
        },
        [](practice::Player& player) -> Amounts {
            // Don't compare the stamps while the prize for a full stamp card is in the inbox: the game shows the full
            // card again after a restart.
            if (practice::HasMail(player, "punchcardCompleted")) return {};
            return player.Recall<practice::StampCard>().stamps();
        },
        {"MailboxMessagesAdded"}},
};

}  // namespace
}  // namespace Engine
