#include "game/album/global_collection_feature.h"

#include "framework/core/socket_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_level_feature.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "protocol/cmdDataTimedClaimClaim.pb.h"

namespace Engine {

void GlobalCollectionFeature::FetchGlobalCollections(ResultCallback onComplete) {
    GetSocketService()->Emit<pellavo::GlobalCollectionsFetchResponse>(
        pellavo::GlobalCollectionsFetchRequest(),
        WhileAlive([this, onComplete = std::move(onComplete)](
                       const ApiResponse<pellavo::GlobalCollectionsFetchResponse>& answer) {
            if (answer.Success()) {
                _collections = answer.SharedData();
                if (_collections->has_timedclaim()) _cooldownExpiresAt = _collections->timedclaim().cooldownexpiresat();
                else _cooldownExpiresAt.reset();
                OnTimedClaimUpdated.Raise();
            }
            onComplete(answer);
        }));
}

bool GlobalCollectionFeature::IsLocked() const {
    return _collections &&
           (!_collections->active() || GetFeature<UserLevelFeature>()->Userlevel() < _collections->unlocklevel());
}

void GlobalCollectionFeature::ClaimTimedClaim(ResultCallbackOf<std::string> onComplete) {
    pellavo::TimedClaimClaimRequest request;
    if (_collections) request.set_timedclaim(_collections->timedclaim().hri());
    GetFeature<TradeFeature>()->Emit<pellavo::TimedClaimClaimResponse>(
        request, [this, self = shared_from_this(), onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Failed()) return onComplete(Result<std::string>(answer, std::string()));
            _cooldownExpiresAt = answer.Data().timedclaim().cooldownexpiresat();
            // What it holds, not the package itself: that would open once more.
            pellavo::Items held;
            for (const auto& package : answer.Data().receiveditems().container().unlockedrandompackages().data())
                held.MergeFrom(package.items());
            GetService<InventoryBingoService>()->Grant(held)->Deposit();
            OnTimedClaimUpdated.Raise();
            const auto& chests = held.container().artifacts().chests().data();
            onComplete(chests.empty() ? std::string() : chests[0].id());
        });
}

}  // namespace Engine
