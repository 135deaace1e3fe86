// Sends the commands that take something from the player or give them something, one at a time. Some answers contain a
// whole balance: if another command were under way, the client couldn't tell whether the balance includes its amount.
//
//     GetFeature<TradeFeature>()->Claim<pellavo::QuestCompleteResponse>(
//         request, WhileAlive([this](const auto& answer, const auto& reward) { … }));
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <utility>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/engine.h"
#include "game/inventory/item_type.h"

namespace pellavo {
class Items;
}

namespace Engine {

class PendingReward;

class TradeFeature final : public BaseFeature {
public:
    template <class TAnswer>
    using ClaimCallback = stage::LateCallback<const ApiResponse<TAnswer>&, const std::shared_ptr<PendingReward>&>;

    // Raised after the callback of each Claim or Emit, with the answer's error code: 0 for success. Features that send
    // trades without this class, such as BingoFeature, raise the event themselves. If a trade got no answer,
    // ReloadFeature restarts the game to load what the player owns.
    stage::Event<int> OnAnswered;

    // Takes away the answer's `removedItems`, and grants its `receivedItems` or `items`. The reward is null if the
    // command was refused or got no answer. If the callback doesn't keep the reward, say because the screen has closed,
    // it is deposited immediately.
    template <class TAnswer, class TRequest>
    void Claim(const TRequest& request, ClaimCallback<TAnswer> onAnswer) {
        Emit<TAnswer>(request, InAnyCase([this, onAnswer = onAnswer.Take()](const auto& answer) {
            const auto reward = answer.Success() ? Settle(answer.Data()) : nullptr;
            if (onAnswer) onAnswer(answer, reward);
        }));
    }

    // Sends a command whose answer contains balances or several bundles: `onAnswer` must deposit and grant them itself.
    // `onSend` runs just before the command is sent. Take the price from the player there, not earlier: the answer to
    // an earlier command may still set a balance without that price.
    template <class TAnswer, class TRequest>
    void Emit(const TRequest& request, stage::LateCallback<const ApiResponse<TAnswer>&> onAnswer,
        stage::LateCallback<> onSend = {}) {
        Send([this, request, onAnswer = onAnswer.Take(), onSend = onSend.Take()] {
            ++_sent;
            if (onSend) onSend();
            GetSocketService()->Emit<TAnswer>(request, InAnyCase([this, onAnswer](const auto& answer) {
                SendNext();
                onAnswer(answer);
                OnAnswered.Raise(answer.ErrorCode());
            }));
        });
    }

    // Runs a trade that ends later than its answer, such as a purchase that the server still has to deliver. `trade`
    // receives a pointer. The next trade starts when the last copy of that pointer is released.
    void RunLongTrade(stage::LateCallback<std::shared_ptr<void>> trade);

    // Runs `act` while no trade is under way. `sent` is the number of trades sent so far.
    void WhenIdle(stage::LateCallback<int> act);

    bool CanPay(ItemType type, std::int64_t amount) const;
    // Whether the player can pay. If not, the shop opens at the tab that sells what they are short of.
    bool CanPayOrShop(const pellavo::Items& price) const;
    bool CanPayOrShop(ItemType type, std::int64_t amount) const;

private:
    void OnDispose() override;
    template <class TAnswer>
    std::shared_ptr<PendingReward> Settle(const TAnswer& answer) const {
        constexpr bool HasPrice = requires { answer.removeditems(); };
        if constexpr (HasPrice) Take(answer.removeditems());
        if constexpr (requires { answer.receiveditems(); }) return Grant(answer.receiveditems());
        else if constexpr (requires { answer.items(); }) return Grant(answer.items());
        else static_assert(HasPrice, "this answer costs and brings nothing: use Emit");
        return GrantNothing();
    }
    void Take(const pellavo::Items& price) const;
    std::shared_ptr<PendingReward> Grant(const pellavo::Items& items) const;
    std::shared_ptr<PendingReward> GrantNothing() const;

    void Send(std::function<void()> trade);
    void SendNext();

    int _sent = 0;
    bool _isTrading = false;
    std::deque<std::function<void()>> _waiting;
};

}  // namespace Engine
