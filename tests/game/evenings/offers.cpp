// The money box: he looks at it, and opens it now and then.
#include "game/offers/piggy_bank_feature.h"
#include "practice/money_box.pb.h"
#include "practice/player.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

const Doings doings{{"looks at the money box", 0.4, StateId::Lobby, [](Evening& evening) {
                         if (!evening.Press("MoneyBox")) return;
                         if (evening.Sometimes(0.4) && evening.Press("Buy") && evening.Press("Pay with money"))
                             for (int tickles = evening.Between(0, 4); tickles > 0; --tickles) evening.Press("Tickle");
                         evening.Sometimes(0.5) && evening.Press("Claim");
                         evening.Press("Close");
                     }}};

const Comparisons comparisons{
    {"credits in the money box",
     [] { return Game::GetFeature<PiggyBankFeature>()->Data().CurrentBingoCredits; },
     [](practice::Player& player) { return player.Recall<practice::MoneyBox>().credits(); },
     {"ShopPurchaseConsume", "PigBankFetch"}},
};

}  // namespace
}  // namespace Engine
