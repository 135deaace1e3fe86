// The letters that lie there: presents first, one row for each kind, then everything else by its importance.
#pragma once

#include <memory>
#include <vector>

#include "framework/ui/widgets/tabs.h"
#include "game/inbox/mail_message.h"
#include "game/inventory/pending_reward.h"

namespace Engine {

class InboxFeature;
class MailTabContentView;
class MessageController;

class MailController final : public BaseTabController<MailTabContentView> {
    // Its card is made when its turn comes.
    struct Row {
        std::shared_ptr<MailMessage> Letter;
        std::shared_ptr<MessageController> Card;
    };

    void OnViewLoaded() override;
    void AddRow(const std::shared_ptr<MailMessage>& letter);
    void MakeCards();
    void PlaceCard(MessageController& card);
    void HideMessage(const MailMessage& letter);
    void Forget(const MessageController& card);
    void Update();
    void ShowWhatIsLeft();
    void CollectAll(const RewardCallback& onAnswer);
    void FetchNextPage();

    std::shared_ptr<InboxFeature> _inbox;
    // In the order in which they stand.
    std::vector<Row> _rows;
    stage::Subscription _cardMaking;
    bool _isFetching = false;
    // With "Claim all" the rows close one after the other.
    bool _isCollectingAll = false;
    int _closedRows = 0;
    // Still on their way out.
    int _closingRows = 0;
};

}  // namespace Engine
