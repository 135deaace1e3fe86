// Widgets that many screens of the game use, to try by hand and to copy. The template of this screen is in
// assets/showroom/.
#include "framework/core/feature_resolver.h"
#include "framework/states/fsm.h"
#include "framework/ui/lists/short_list.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/rows/currency_particle_view.h"
#include "game/lobby/lobby_tile.h"
#include "game/player/profile_picture_feature.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "tests/framework/showroom.h"
#include "tests/game/showroom_rows.h"

namespace Showroom {

using namespace Engine;

class GameWidgetsView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _hallButton;
    stage::Ref<ShortList> _players, _prizes;
    stage::Ref<CurrencyParticleView> _won;
    stage::Ref<TimerText> _daysLeft, _lastHour;
    stage::Ref<LobbyTile> _season, _sale, _tournament;
    STAGE_DESCRIBE(GameWidgetsView, (BaseView<>), _hallButton, _players, _prizes, _won, _daysLeft, _lastHour, _season,
        _sale, _tournament)
};

// Fills the widgets with samples once the view has loaded, among them a name too long for its row
// and a prize of four kinds. Only ShowPlayers runs again later, from the buttons of its own rows.
class GameWidgetsController final : public BaseViewController<GameWidgetsView> {
    void OnViewLoaded() override {
        Keep(View()->_hallButton->OnClick.Subscribe([this] { Fsm()->PerformTransition(Way::ToHall); }));
        // 76 hours are 3 days and 4 hours, and the next label gets less than one hour, so both
        // long and short times can be seen. Both labels take the moment at which they end, not a
        // duration.
        CountDownTo(View()->_daysLeft, In(std::chrono::hours(76)));
        CountDownTo(View()->_lastHour, In(std::chrono::minutes(58)));
        ShowPlayers({"Rosalind", "Big Ada", "Somebody with a name that is longer than a row"});
        ShowPrizes({{ItemType::Coins}, {ItemType::Coins, ItemType::Gems, ItemType::BingoCredits, ItemType::Trophies}});
        std::vector<std::shared_ptr<const stage::Sprite>> kinds;
        for (const char* const kind : {"icons/coins", "icons/credits", "icons/gems"})
            kinds.push_back(stage::Get<stage::Assets>().Load<stage::Sprite>(kind));
        View()->_won->DisplaySpriteAnimation(std::move(kinds), 1);

        View()->_season->SetBadge(2);
        View()->_season->CountDownTo(In(std::chrono::hours(300)));
        // The season's tile asks for the player's attention, but doesn't get it: the tile of the prizes is more
        // important.
        View()->_season->RequestAttention(AttentionReason::SeasonReward);
        View()->_sale->CountDownTo(In(std::chrono::minutes(58)));
        View()->_tournament->LockBelow(5);
    }

    // Each press removes a player from the list.
    void ShowPlayers(std::vector<std::string> names) {
        // This callback refers to names, which ends with this call, so Show has to run it before
        // returning. The click handler runs later and therefore keeps its own copy in others.
        View()->_players->Show<PlayerRow>(names, [&](PlayerRow& row, const std::string& name) {
            row.Show(name, name == "Big Ada" ? "" : "In Lemon Steps");
            std::vector<std::string> others = names;
            // Each entry equal to name goes, so players who share a name would leave together.
            // Pressing the button of "Big Ada" leaves the other two names.
            std::erase(others, name);
            Keep(row.Button()->OnClick.Subscribe([this, others] { ShowPlayers(others); }));
        });
    }

    // Makes one row for each inner list. The number of kinds picks the words: the first sample has
    // one kind, the second has four and reads "Several things".
    void ShowPrizes(const std::vector<std::vector<ItemType>>& prizes) {
        View()->_prizes->Show<RewardRow>(prizes, [](RewardRow& row, const std::vector<ItemType>& kinds) {
            pellavo::Items items;
            for (const ItemType kind : kinds) AddEntry(items, kind, 12'345, "");
            row.Show(kinds.size() == 1 ? "One thing" : "Several things", items);
        });
    }

    // Turns a wait into a moment in milliseconds since the epoch, by the server's clock. If that
    // clock reads 1,000,000 ms, 58 minutes (3,480,000 ms) give 4,480,000.
    std::int64_t In(stage::Ticks time) const {
        const stage::Ticks now = GetService<ServerTimeService>()->GetUtcTime().time_since_epoch();
        return std::chrono::duration_cast<std::chrono::milliseconds>(now + time).count();
    }
};
REGISTER_SCREEN(GameWidgetsView, GameWidgetsController);

// Don't add the inventory here: all doors share their services, and the door "Wallet" already adds it.
const Door widgets{"Game widgets",
    [](ServiceResolver& services) {
        // In reads the time from this service while the view loads, so it has to be there before
        // the screen opens.
        services.Inject<ServerTimeService>(std::make_shared<ServerTimeService>());
        services.Resolve<FeatureResolver>()->Add<ProfilePictureFeature>();
    },
    EnterPlace<GameWidgetsController>};

}  // namespace Showroom
