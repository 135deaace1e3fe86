// Races along the coast. Bingos win lanterns, the tokens of a race. Players burn their lanterns to move on, and win the
// prizes that they pass. The server says which race is running, and when.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/core/socket_service.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/inventory/joint_claims.h"
#include "stage/core/event.h"
#include "stage/screen/texture.h"

namespace Foundation {
class PopupControllerBase;
}
namespace pellavo {
class CardMinigameFetchResponse;
class CardMinigameProgressResponse;
}  // namespace pellavo

namespace Engine {

class CardMinigameGameAssets;
class CardMinigameModel;
class PendingReward;

// What the player gets for burning lanterns. The screen of the race moves the player to Target, and collects each
// reward on the way.
struct CardMinigameClaim {
    // The progress at which the player stops, usually no further than the end of the tier.
    float Target = 0;
    bool IsTierComplete = false;
    // The progress from which the player continues the next time. 0 if the race starts again, because the player has
    // reached its last stop.
    float NewProgress = 0;
    // One reward for each stop on the way, and then a bonus, if any. A reward that no screen collects is deposited when
    // it is destroyed.
    std::vector<std::shared_ptr<PendingReward>> Rewards;
};

class CardMinigameFeature final : public BaseFeature {
public:
    using Model = std::shared_ptr<const CardMinigameModel>;
    // The claim is null if the server refused the request or didn't answer.
    using ClaimCallback = std::function<void(const std::shared_ptr<CardMinigameClaim>& claim)>;
    enum class OpenedBy { Player, EndOfRound };

    // Raised after each successful fetch, and when the current race begins, ends, or is finished by the player.
    stage::Event<> OnCardMinigamesUpdated;
    // Raised when lanterns have been burnt.
    stage::Event<> OnCardMinigameProgressUpdate;

    // Fetches the race that is running or comes next. This feature calls it after each sign-in, and when a race is
    // over. Reports success even if the request has failed.
    void FetchCardMinigames(ResultCallback onComplete = {});
    // Returns the race that is running. Null if there is none, or if the player has finished it.
    Model TryGetActiveCardMinigame() const;
    // Returns `minigame` with the player's latest progress, or unchanged if it is no longer the current race.
    Model Newest(const Model& minigame) const;

    // GetCardMinigameTokensAmount returns the lanterns in the inventory. TokensWonInRound returns the lanterns of the
    // current round, which are added to the inventory when the round is over.
    std::int64_t GetCardMinigameTokensAmount(const CardMinigameModel& minigame) const;
    std::int64_t TokensWonInRound() const;

    // Burns all of the player's lanterns, including those of the current round.
    void ClaimMinigame(const Model& minigame, ClaimCallback onClaimed);
    // Shows an alert after lanterns couldn't be burnt, unless the player has none. Used by screens that burn lanterns
    // as soon as they open.
    void ShowRefusal(const CardMinigameModel& minigame) const;

    // Adds the lanterns of the round to the inventory. If the player has won any, opens the screen of the race or, for
    // a race with a road, a popup with the number of lanterns.
    void HandleEndGameSummary(const ResultCallback& onComplete);
    // Opens the screen of a race. Further calls are ignored until it has appeared.
    void ShowPopup(const Model& minigame, OpenedBy openedBy = OpenedBy::Player, ResultCallback onComplete = {});

    // Loads the assets of the current race.
    void LoadCardMinigameGameAssets(ResultCallbackOf<CardMinigameGameAssets> onComplete);

private:
    void Initialize() override;
    void OnDispose() override { StopTimer(); }

    void OnCardMinigamesFetched(const ApiResponse<pellavo::CardMinigameFetchResponse>& answer);
    void UpdateTimers();
    void StopTimer();
    void FetchAgainLater();
    void OnTokensWon(int tokens);
    void Burn(const Model& minigame);
    std::shared_ptr<CardMinigameClaim> Settle(
        const CardMinigameModel& minigame, const pellavo::CardMinigameProgressResponse& answer);

    void LoadAssets(const std::string& assetName, ResultCallbackOf<CardMinigameGameAssets> onComplete);
    // Load a token's image from the catalogue (GC), or from the assets of the current race.
    void TryLoadCmgTokenSpriteFromGC(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded);
    void TryLoadCmgTokenSpriteFromAssets(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded);
    void ChoosePopup(const Model& minigame, const CardMinigameGameAssets& assets, OpenedBy openedBy,
        const ResultCallback& onComplete);
    void Open(const std::shared_ptr<PopupControllerBase>& popup, OpenedBy openedBy, ResultCallback onComplete);

    std::shared_ptr<CardMinigameModel> _cardMinigame;
    // Runs until the race begins or ends, or until the next fetch.
    TimerPtr _timer;
    double _fetchedAt = 0;
    // The player's progress in each race, by its id.
    std::map<std::string, int> _progress;
    // The lanterns of each bingo in this round. They are added to the inventory when the round is over.
    std::vector<std::shared_ptr<PendingReward>> _won;
    // The number of lanterns that the player won before the server's answer said which race is running.
    int _wonBeforeFetch = 0;
    JointClaims<std::shared_ptr<CardMinigameClaim>> _claims;
    // The last round that has ended, and the last round whose lanterns were burnt.
    int _endedGame = -1, _burntGame = -1;

    bool _isPopupShowing = false;
    // The id of the last popup that the player opened, or 0.
    int _popup = 0;
};

}  // namespace Engine
