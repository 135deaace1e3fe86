// The tab with the player's letters: first one row for each kind of gift, then all other letters, the most important
// first.
#pragma once

#include <memory>
#include <vector>

#include "framework/ui/widgets/tabs.h"
#include "game/inventory/pending_reward.h"
#include "game/mail/mail_message.h"

namespace Engine {

class InboxFeature;
class MailTabContentView;
class MessageController;

class MailController final : public BaseTabController<MailTabContentView> {
    // A letter, and the controller of its row. The controller is null until the row is created.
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
    // The rows, from top to bottom.
    std::vector<Row> _rows;
    stage::Subscription _cardMaking;
    bool _isFetching = false;
    // Whether "Claim all" is under way, and how many rows it has begun to close.
    bool _isCollectingAll = false;
    int _closedRows = 0;
    // The number of rows that are still closing.
    int _closingRows = 0;
};

}  // namespace Engine
