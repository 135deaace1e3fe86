// What daubs trigger, and what can be bought for a round. The tests make up some of the server's answers.
#include "game/inventory/inventory_bingo_service.h"
#include "game/round/balls_line_feature.h"
#include "game/round/board_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataDaub.pb.h"
#include "protocol/cmdDataDaubBomb.pb.h"
#include "protocol/cmdDataPregameShopPurchase.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/console_player.h"

namespace Engine {
namespace {

class RoundDaubsTest : public testing::Test {
protected:
    // Deals two cards with the lowest numbers of each column, in order: 1 to 5, 16 to 20 and so on. The balls are
    // called in order, too, except for the fourth.
    RoundDaubsTest() {
        Hall().rigging.deal = [](std::vector<practice::Card>& cards) {
            for (practice::Card& card : cards) {
                for (int column = 0; column < 5; ++column)
                    for (int row = 0; row < 5; ++row)
                        if (column != 2 || row != 2) card.mutable_card(column)->set_numbers(row, column * 15 + row + 1);
                card.clear_bonuses();
                for (const int position : {2, 4}) {
                    auto& bomb = *card.add_bonuses();
                    bomb.set_type("daub_bombs");
                    bomb.add_square(1);
                    bomb.add_square(position);
                }
                auto& point = *card.add_burstpoints();
                point.set_valueperdaub(1);
                point.set_valuerangefalloff(1);
                point.set_rangefalloffmethod("square");
                point.add_positions()->set_x(4);
            }
        };
        Hall().rigging.draw = [](std::vector<int>& balls) {
            std::sort(balls.begin(), balls.end());
            // The fourth ball has the number below the burst point.
            std::rotate(balls.begin() + 3, balls.begin() + 60, balls.begin() + 61);
        };
        _player.server.onTraffic = [this](const practice::Traffic& traffic) {
            if (traffic.kind != practice::Traffic::Request || traffic.name != "daub") return;
            pellavo::DaubRequest request;
            request.ParseFromString(traffic.payload);
            for (const auto& card : request.cards()) {
                _sent += std::to_string(card.card()) + ":";
                for (const int number : card.daubs()) _sent += " " + std::to_string(number);
                _sent += "; ";
            }
        };
        _player.Enter(1);
        _player.Feature<CardPurchaseFeature>()->PurchaseCards(2);
        _player.Pass(1);
    }
    void WaitForBall(int count) {
        _player.PassUntil(
            [&] {
                const auto line = _player.Feature<BallsLineFeature>()->Data();
                return line && static_cast<int>(line->AppearedBallNumbers.size()) >= count;
            },
            "the next ball");
    }
    std::string TakeSent() {
        _player.Pass(0.2);
        return std::exchange(_sent, {});
    }
    practice::Rooms& Hall() { return _player.server.Part<practice::Rooms>(); }

    ConsolePlayer _player;
    std::string _sent;
};

TEST_F(RoundDaubsTest, DaubsAreSentWithTheNextBall) {
    const auto daubs = _player.Feature<DaubFeature>();
    EXPECT_FALSE(daubs->CanDaub(1, 1));
    WaitForBall(3);
    EXPECT_TRUE(daubs->CanDaub(1, 1));
    EXPECT_FALSE(daubs->CanDaub(1, 5) || daubs->CanDaub(3, 1) || daubs->CanDaub(1, 99) || daubs->CanDaub(1, 21));
    daubs->DaubSquare(2, 3, 3);
    daubs->DaubSquare(1, 1, 1);
    EXPECT_EQ(TakeSent(), "");
    EXPECT_FALSE(daubs->CanDaub(1, 1));
    WaitForBall(4);
    EXPECT_EQ(TakeSent(), "2: 3; 1: 1; ");
    EXPECT_FALSE(daubs->CanDaub(1, 21)) << "a burst point covers the number";
    // A daub on a bonus, or beside a burst point, is sent immediately.
    daubs->DaubSquare(1, 3, 3);
    daubs->DaubSquare(2, 2, 2);
    EXPECT_EQ(TakeSent(), "1: 3; 2: 2; ");
    daubs->DaubSquare(2, 16, 46);
    EXPECT_EQ(TakeSent(), "2: 46; ");

    // Daubs that aren't confirmed when the round ends are kept for the summary.
    _player.server.DropNextAnswer("daub");
    daubs->DaubSquare(1, 4, 4);
    daubs->DaubSquare(2, 1, 1);
    TakeSent();
    EXPECT_EQ(daubs->DaubsCache().Size(), 2u);
    daubs->ClearDaubsCache();
    EXPECT_TRUE(daubs->DaubsCache().IsEmpty());

    // Daubs are also kept for the summary if their request is lost.
    _player.server.RefuseNext("daub", NoAnswer);
    daubs->DaubSquare(2, 4, 4);
    TakeSent();
    EXPECT_EQ(daubs->DaubsCache().Size(), 1u);
}

// The player leaves the room before the next ball, but still gets what the last daub has earned.
TEST_F(RoundDaubsTest, LastDaubsAreSentWhenLeaving) {
    WaitForBall(1);
    _player.Feature<DaubFeature>()->DaubSquare(1, 1, 1);
    _player.Feature<RoomFeature>()->LeaveRoom();
    EXPECT_EQ(TakeSent(), "1: 1; ");
}

// A bomb hits two squares, and one of them holds a second bomb. The column is shifted before the second bomb explodes.
TEST_F(RoundDaubsTest, BombsHitTheRightSquaresAfterAShuffle) {
    const auto daubs = _player.Feature<DaubFeature>();
    const auto board = _player.Feature<BoardFeature>();
    std::vector<std::vector<int>> hits;
    const auto explosion =
        daubs->OnBombExplosion.Subscribe([&](int, int, const std::vector<int>& squares) { hits.push_back(squares); });
    pellavo::DaubBombResponse answer;
    auto& first = *answer.add_explosions();
    first.add_positions(4);
    first.add_positions(7);
    answer.add_explosions()->add_positions(3);
    _player.server.AnswerNext("DaubBomb", answer);
    board->Shuffle(1, {{"1", 1}});
    daubs->DaubBomb(1, 3);
    _player.Pass(0.2);
    board->Shuffle(1, {{"1", 2}, {"9", 1}});
    daubs->DaubBomb(1, 1);
    EXPECT_EQ(hits, (std::vector<std::vector<int>>{{5, 7}, {5}}));

    // In the next round, the same square holds another bomb.
    const auto room = _player.Feature<RoomFeature>();
    room->OnChangeStateCompleted.Raise(*room->Data());
    answer.clear_explosions();
    answer.add_explosions()->add_positions(9);
    _player.server.AnswerNext("DaubBomb", answer);
    daubs->DaubBomb(1, 1);
    _player.Pass(0.2);
    EXPECT_EQ(hits.back(), std::vector{9});
}

TEST_F(RoundDaubsTest, PickersAreKeptForTheRound) {
    const auto shop = _player.Feature<PregameShopFeature>();
    EXPECT_FALSE(shop->IsShop());
    auto purchase = std::make_shared<pellavo::PurchaseCardsResponse>();
    auto& offered = *purchase->mutable_pregameshop();
    offered.set_type("picker");
    auto& offer = *offered.add_offers();
    offer.set_id("lucky");
    offer.set_pricecurrency("coin");
    shop->CreateData(purchase);
    EXPECT_TRUE(shop->IsShop() && shop->IsOfferPriceGold("lucky"));

    pellavo::PregameShopPurchaseResponse answer;
    *answer.mutable_removeditems() = practice::MakeItems({{"coins", -100}});
    auto& numbers = *answer.add_triggeredbonuses();
    numbers.set_effect("luckyNumbers");
    numbers.add_luckynumbers(7);
    answer.add_triggeredbonuses()->set_effect("nitro");
    _player.server.AnswerNext("PregameShopPurchase", answer);
    const auto coins = [&] {
        return _player.Service<InventoryBingoService>()->GetAmount(ItemType::Coins)->GetAmount();
    };
    const std::int64_t before = coins();
    shop->BuyPicker("lucky");
    _player.Pass(0.2);
    EXPECT_EQ(coins(), before - 100);
    EXPECT_EQ(shop->Data()->LuckyNumberBalls, std::vector{7});
    EXPECT_EQ(shop->Data()->BoughtPickers["lucky"].size(), 2u);

    _player.Leave();
    EXPECT_FALSE(shop->IsShop());
}

}  // namespace
}  // namespace Engine
