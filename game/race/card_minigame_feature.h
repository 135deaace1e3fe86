// Races along the coast: cards that win light lanterns, and whoever burns those comes past prizes. The server says
// which race runs, and when.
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

// What burnt lanterns have brought. A screen drives there, and collects each reward where it stands.
struct CardMinigameClaim {
    // Where he halts: no further than the end of the tier.
    float Target = 0;
    bool IsTierComplete = false;
    // From where he goes on. After the last stop that is the start.
    float NewProgress = 0;
    // One for each stop on the way, and then what comes on top. Whatever nobody collects is deposited.
    std::vector<std::shared_ptr<PendingReward>> Rewards;
};

class CardMinigameFeature final : public BaseFeature {
public:
    using Model = std::shared_ptr<const CardMinigameModel>;
    // Nothing when it was refused or lost.
    using ClaimCallback = std::function<void(const std::shared_ptr<CardMinigameClaim>& claim)>;
    enum class OpenedBy { Player, EndOfRound };

    // Another race, its beginning or its end.
    stage::Event<> OnCardMinigamesUpdated;
    // Lanterns have been burnt.
    stage::Event<> OnCardMinigameProgressUpdate;

    // At each connection, and when a window is over. The callback always hears of a success.
    void FetchCardMinigames(ResultCallback onComplete = {});
    // Nothing while none runs.
    Model TryGetActiveCardMinigame() const;
    // The same race, as the server knows it now.
    Model Newest(const Model& minigame) const;

    // Those that he holds, and those that his cards have lit since the last round was summed up.
    std::int64_t GetCardMinigameTokensAmount(const CardMinigameModel& minigame) const;
    std::int64_t TokensWonInRound() const;

    // Burns all lanterns that he holds, those of a running round with the others.
    void ClaimMinigame(const Model& minigame, ClaimCallback onClaimed);
    // For screens that burn them as they open. Without a lantern there was nothing to refuse.
    void TellRefusal(const CardMinigameModel& minigame) const;

    // What the round has lit is his, and the race shows itself.
    void HandleEndGameSummary(const ResultCallback& onComplete);
    // Its own screen. Once, however often somebody asks while it is on its way.
    void ShowPopup(const Model& minigame, OpenedBy openedBy = OpenedBy::Player, ResultCallback onComplete = {});

    // Pictures of its tokens: of one that the catalogue names, and of the one that runs.
    void TryLoadCmgTokenSpriteFromGC(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded);
    void TryLoadCmgTokenSpriteFromAssets(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded);
    // Of the one that runs.
    void LoadCardMinigameGameAssets(ResultCallbackOf<CardMinigameGameAssets> onComplete);

private:
    void Initialize() override;
    void OnDispose() override { StopTimer(); }

    void OnCardMinigamesFetched(const ApiResponse<pellavo::CardMinigameFetchResponse>& answer);
    void UpdateTimers();
    void StopTimer();
    void AskAgain();
    void OnTokensWon(int tokens);
    void Burn(const Model& minigame);
    std::shared_ptr<CardMinigameClaim> Settle(
        const CardMinigameModel& minigame, const pellavo::CardMinigameProgressResponse& answer);

    void LoadAssets(const std::string& assetName, ResultCallbackOf<CardMinigameGameAssets> onComplete);
    void ChoosePopup(const Model& minigame, const CardMinigameGameAssets& assets, OpenedBy openedBy,
        const ResultCallback& onComplete);
    void Open(const std::shared_ptr<PopupControllerBase>& popup, OpenedBy openedBy, ResultCallback onComplete);

    std::shared_ptr<CardMinigameModel> _cardMinigame;
    // Its next beginning or end, or when the server is asked again.
    TimerPtr _timer;
    double _askedAt = 0;
    // By race: newer than what the server said of the player when he came in.
    std::map<std::string, int> _progress;
    // Granted with each bingo, and kept until the round is over.
    std::vector<std::shared_ptr<PendingReward>> _won;
    // While the server has not told yet which race runs.
    int _wonForUnknown = 0;
    JointClaims<std::shared_ptr<CardMinigameClaim>> _claims;
    // The latest that has ended, and the latest whose lanterns the server has counted.
    int _endedGame = -1, _burntGame = -1;

    bool _isPopupShowing = false;
    // The latest that he has opened.
    int _popup = 0;
};

}  // namespace Engine
