// Commands that cost or bring something. They go out one after the other: some answers name whole balances, and what
// was on its way meanwhile would be counted twice, or not at all.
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
    using ClaimCallback =
        std::function<void(const ApiResponse<TAnswer>& answer, const std::shared_ptr<PendingReward>& reward)>;

    // With the error code, 0 for success; after whoever waited for the answer.
    stage::Event<int> OnAnswered;

    // Takes the answer's `removedItems`, and grants its `receivedItems` or `items`. Without a reward it was refused or
    // lost. When nobody keeps the reward, as when the screen has gone, it is deposited.
    template <class TAnswer, class TRequest>
    void Claim(const TRequest& request, ClaimCallback<TAnswer> onAnswer) {
        Emit<TAnswer>(request, [this, self = shared_from_this(), onAnswer = std::move(onAnswer)](const auto& answer) {
            const auto reward = answer.Success() ? Settle(answer.Data()) : nullptr;
            if (onAnswer) onAnswer(answer, reward);
        });
    }

    // For answers that name balances, or several bundles: whoever asks deposits and grants them.
    // `onSend` takes a price ahead of the answer: balances that were named until then do not know of it.
    template <class TAnswer, class TRequest>
    void Emit(const TRequest& request, ApiCallback<TAnswer> onAnswer, std::function<void()> onSend = {}) {
        Send([this, request, onAnswer = std::move(onAnswer), onSend = std::move(onSend)] {
            ++_sent;
            if (onSend) onSend();
            GetSocketService()->Emit<TAnswer>(request, [this, self = shared_from_this(), onAnswer](const auto& answer) {
                SendNext();
                onAnswer(answer);
                OnAnswered.Raise(answer.ErrorCode());
            });
        });
    }

    // For what ends later than its answer, such as a purchase that the server still has to deliver: trades after it
    // wait for as long as somebody holds the turn.
    void InTurn(std::function<void(std::shared_ptr<void> turn)> trade);

    // For what must not happen during a trade, and is none itself. `sent` is how many have gone out until then.
    void Between(std::function<void(int sent)> act);

    bool CanPay(ItemType type, std::int64_t amount) const;
    // If he can't, the shop opens where it sells what he is short of.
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
