// A round in which developers can look at everything in peace. They choose the room and the number of cards, and call
// each ball with a button.
#include "game/mail/inbox_feature.h"
#include "game/minigames/minigame_config.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/room/room_screen_feature.h"
#include "stage/core/describe.h"
#include "tests/game/sample_round.h"
#include "tests/game/sample_summary.h"
#include "tools/showroom_game.h"

namespace Showroom {

using namespace Engine;

namespace {

constexpr int FirstRoom = 1, LastRoom = 15;
constexpr int MostCards = 6;

}  // namespace

class RoundTable final : public PlayedGame {
    void OnSignedIn() override {
        AddButton("Next room", [this] { Enter(_room == LastRoom ? FirstRoom : _room + 1); });
        AddButton("More cards", [this] {
            _cards = _cards % MostCards + 1;
            Enter(_room);
        });
        AddButton("Begin round", [this] {
            _round->Buy(_cards, _server);
            _round->Begin();
        });
        AddButton("Start minigame", [this] {
            if (const auto& minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame()) minigame->StartMinigame();
        });
        // Change settings that normally come from a minigame's file. The first is for the minigame of room 5, the
        // second for that of room 8.
        AddButton("Simple token animation", [this] { Configure(R"({ "_tokenJoinStrategy": "Simple" })"); });
        AddButton(
            "One drawer at a time", [this] { Configure(R"({ "_minigamePopupAssetName": "OneDrawerAtATime" })"); });
        AddButton("Next ball", [this] { _round->CallNextBall(); });
        AddButton("Round over", [this] { _round->End(); });
        stage::ForEachEnumerator<PowerUpType>([this](PowerUpType type, std::string_view name) {
            if (type != PowerUpType::None) AddButton(std::string(name), [this, type] { ChargePowerUp(type, _server); });
        });
        AddBonuses();
        AddRides();
        // Prepare the pool of room assets here. In the game, the lobby does that, but the showroom's round begins
        // earlier.
        GetFeature<RoomScreenFeature>()->InitRoomAssetsPool();
        Enter(_room);
    }

    void AddBonuses() {
        using enum BonusEffectType;
        for (const BonusEffectType effect : {daubs, doublePayout, doubleXp, nitro})
            AddButton(
                "Trigger " + stage::EnumName(effect), [this, effect] { _round->TriggerEffect(effect); }, "Bonuses");
        for (const BonusEffectType bonus : {coins, bingoCredits, houses, daubs, bonusSquares, instantBingo})
            AddButton(
                "Place " + stage::EnumName(bonus), [this, bonus] { _round->PlaceBonus(bonus); }, "Bonuses");
        AddButton(
            "Place tokens", [this] { _round->PlaceBonus(minigameTokens); }, "Bonuses");
        AddButton(
            "Call placed bonuses", [this] { _round->CallBonuses(); }, "Bonuses");
        AddButton(
            "Charge burst points", [this] { _round->ChargeBurstPoints(2); }, "Bonuses");
    }

    // Adds a button for each kind of reward. The button starts a ride home with this reward on the street, in addition
    // to the usual ones.
    void AddRides() {
        const auto inbox = GetFeature<InboxFeature>();
        for (const auto& [name, summary] : SummariesByReward())
            AddButton(
                name, [this, inbox, summary] { inbox->OnGameSummaryReceive.Raise(summary, _room); }, "Rides");
    }

    void Configure(const char* settings) {
        if (const auto& minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame())
            stage::FromJsonText(settings, const_cast<MinigameConfig&>(*minigame->MinigameConfig()));
    }

    void Enter(int room) {
        _room = room;
        _round.emplace(_room);
    }

    int _room = FirstRoom;
    int _cards = 4;
    std::optional<SampleRound> _round;
};

const Door round{"Round", [](ServiceResolver&) {}, EnterGame<RoundTable>};

}  // namespace Showroom
