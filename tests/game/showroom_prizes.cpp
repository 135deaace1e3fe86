// A popup with three prizes to claim, and the lobby tile that leads to it. There is no server here: the first prize
// arrives immediately, the second one late, and the third one is refused at first.
#include "framework/ui/controller_factory.h"
#include "framework/ui/lists/short_list.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/lobby/lobby_tile.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/showroom_rows.h"
#include "tests/game/showroom_wallet.h"

namespace Showroom {

using namespace Engine;

// One row of the popup. A press is answered after SecondsUntilAnswer, and the first Refusals
// presses are answered with nullptr instead of a reward.
struct Prize {
    const char* Title;
    ItemType Type;
    std::int64_t Amount;
    double SecondsUntilAnswer;
    int Refusals;
};

// The third row, for example, answers its first press after half a second with a refusal, and its
// second press, after the same delay, with 3 gems.
constexpr Prize Prizes[] = {{"A handful", ItemType::Coins, 500, 0, 0},
    {"For the next round", ItemType::BingoCredits, 7, 2, 0}, {"Something green", ItemType::Gems, 3, 0.5, 1}};

class PrizesPopupView final : public BasePopupView<> {
public:
    stage::Ref<ShortList> _prizes;
    STAGE_DESCRIBE(PrizesPopupView, (BasePopupView<>), _prizes)
};

class PrizesPopupController final : public BasePopupController<PrizesPopupView> {
    void OnViewLoaded() override {
        View()->_prizes->Show<RewardRow>(Prizes, [this](RewardRow& row, const Prize& prize) {
            pellavo::Items items;
            AddEntry(items, prize.Type, prize.Amount);
            row.Show(prize.Title, items);
            Keep(row.Button()->WhenPressed(
                *this, row.Rewards(),
                [this, items, seconds = prize.SecondsUntilAnswer, refusals = prize.Refusals](
                    RewardCallback done) mutable {
                    // Counted at the press, not when the timer ends. The lambda changes its own
                    // copy, hence mutable, and Prizes stays as it is: with Refusals at 1, the
                    // first press finds 1 > 0 and is refused, the next finds 0 and is granted.
                    const bool isRefused = refusals-- > 0;
                    // self keeps this controller alive until the timer fires, because the callback
                    // still needs it for GetService. The prize is granted only then, not at the
                    // press.
                    GetTimerService()->StartTimer(seconds, stage::InAnyCase([=, this, self = shared_from_this()] {
                        done(isRefused ? nullptr : GetService<InventoryBingoService>()->Grant(items));
                    }));
                },
                [this, &row] { View()->_prizes->Remove(row); }));
        });
    }
};
REGISTER_SCREEN(PrizesPopupView, PrizesPopupController);

// Creates a new controller at each call, so the refusals start again when the popup is reopened.
// Both the lobby tile and the wallet's prizes button come through here.
void ShowPrizes(ServiceResolver& services) {
    services.Resolve<IPopupService>()->Show(services.Resolve<IControllerFactory>()->Create<PrizesPopupController>());
}

class PrizesTileView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    STAGE_DESCRIBE(PrizesTileView, (SubView<>), _tile)
};

class PrizesTileController final : public BaseViewController<PrizesTileView> {
    void OnViewLoaded() override {
        View()->_tile->RequestAttention(AttentionReason::DailyClaim);
        Keep(View()->_tile->OnPress().Subscribe([this] { ShowPrizes(*GetServiceResolver()); }));
    }
};
REGISTER_SCREEN(PrizesTileView, PrizesTileController);

}  // namespace Showroom
