#include "game/inbox/popup/mail_tab.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/mono_service.h"
#include "framework/ui/widgets/progress_view.h"
#include "game/inbox/cards/message_card.h"
#include "game/inbox/cards/message_view.h"
#include "game/inbox/inbox_screens.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/mail/gift_types.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

namespace {

constexpr int CardsAFrame = 2;
constexpr std::size_t RowsInView = 6;
constexpr double BetweenClosingRows = 0.05;
// The next page is fetched when less than this share of the list is left to scroll.
constexpr float FetchesAt = 0.1f;

// Returns a letter's sort key: gifts come first, by kind, then all other letters, the most important first.
auto PlaceOf(const MailMessage& letter) {
    return std::pair(InboxUtils::GetGiftTypeId(letter.giftType), -letter.displayOrder);
}

}  // namespace

// Shows how many gifts of a kind the player has accepted today, as text and as a bar.
class AskMessageView final : public BaseView<> {
public:
    void Show(const MessageLimit& limit, ItemType gift);

private:
    stage::Ref<stage::Text> _title;
    stage::Ref<ImageProgressView> _progressBar;
    TextFormatter _description, _descriptionEmpty;
    STAGE_DESCRIBE(AskMessageView, (BaseView<>), _title, _progressBar, _description, _descriptionEmpty)
};
STAGE_REGISTER(AskMessageView);

void AskMessageView::Show(const MessageLimit& limit, ItemType gift) {
    const std::string name = InventoryBingoService::GetGiftName(gift, limit.Count != 1);
    _title->SetText(limit.Count < 1 ? _descriptionEmpty.GetFormattedString({name})
                                    : _description.GetFormattedString({limit.Count, name}));
    _progressBar->SetProgress(static_cast<float>(limit.Count), static_cast<float>(limit.Limit));
}

class MailTabContentView final : public BaseTabContentView<> {
public:
    stage::Ref<stage::ScrollView> _scrollRect;
    stage::Ref<stage::Object> _messagesParent;
    stage::Ref<stage::Object> _empty;
    stage::Ref<ClaimButton> _collectAll;
    stage::Ref<PackageView> _packageView;
    // How many gifts the player has accepted, how many are allowed, and in how many hours.
    stage::Ref<ImageProgressView> _limit;
    stage::Ref<stage::Text> _giftReceive, _giftReceiveHours;
    // How many gifts of one kind the player has accepted. Hidden while there are gifts of that kind in the list.
    stage::Ref<AskMessageView> _askForCoins, _askForBingoCredits, _askForPowerUps;
    // Shown while there are gifts of every kind in the list.
    stage::Ref<stage::Object> _allWrapped;

    STAGE_DESCRIBE(MailTabContentView, (BaseTabContentView<>), _scrollRect, _messagesParent, _empty, _collectAll,
        _packageView, _limit, _giftReceive, _giftReceiveHours, _askForCoins, _askForBingoCredits, _askForPowerUps,
        _allWrapped)
};

REGISTER_SCREEN(MailTabContentView, MailController);

void MailController::OnViewLoaded() {
    _inbox = GetFeature<InboxFeature>();
    for (const Mailbox& mailbox : _inbox->Mailboxes())
        for (const auto& letter : mailbox.Messages) AddRow(letter);
    Keep(_inbox->OnMessageAdded.Subscribe([this](const auto& letter) { AddRow(letter); }));
    Keep(_inbox->OnMessageRemoved.Subscribe([this](const auto& letter) { HideMessage(*letter); }));
    Keep(_inbox->OnMessageCountChanged.Subscribe([this] { Update(); }));
    Keep(GetFeature<UserStateFeature>()->OnLimitsChanged.Subscribe([this] { Update(); }));
    Keep(View()->_scrollRect->OnValueChanged.Subscribe([this, last = 1.f](stage::Vector2 position) mutable {
        if (position.y < std::exchange(last, position.y) && position.y < FetchesAt) FetchNextPage();
    }));
    Keep(View()->_collectAll->WhenPressed(
        *this, *View()->_packageView, [this](const RewardCallback& onAnswer) { CollectAll(onAnswer); },
        [this] {
            _isCollectingAll = false;
            Update();
            // Fetch the next page of letters, even if an earlier page couldn't be fetched.
            _isFetching = false;
            FetchNextPage();
        }));
    Update();
}

void MailController::AddRow(const std::shared_ptr<MailMessage>& letter) {
    if (!_inbox->KindOf(letter->type).IsListed()) return;
    if (letter->type == "buddy" && GetService<ABTestingService>()->FlagEnabled("new_friends")) return;
    if (letter->type == "gameSummary" && !GetFeature<InboxScreens>()->IsRoomActive(letter->roomId)) return;
    const bool isPresent = letter->type == "gift";
    if (isPresent &&
        std::ranges::any_of(_rows, [&](const Row& row) { return row.Letter->giftType == letter->giftType; }))
        return;
    const auto place =
        std::ranges::upper_bound(_rows, PlaceOf(*letter), {}, [](const Row& row) { return PlaceOf(*row.Letter); });
    _rows.insert(place, {letter, nullptr});
    if (!_cardMaking.IsActive()) _cardMaking = GetMonoService()->OnUpdate.Subscribe([this](double) { MakeCards(); });
}

// Creates a few rows in each frame, from the top, so that the game doesn't freeze.
void MailController::MakeCards() {
    for (int made = 0; made < CardsAFrame; ++made) {
        const auto row = std::ranges::find(_rows, nullptr, &Row::Card);
        if (row == _rows.end()) return _cardMaking.End();
        const MailKind& kind = _inbox->KindOf(row->Letter->type);
        const auto card = Create(kind.MakeCard());
        row->Card = card;
        card->SetDefaultAssetName(kind.CardAsset);
        card->InjectData(row->Letter);
        Keep(card->OnMessageHide.Subscribe([this, card = card.get()] { Forget(*card); }));
        Keep(card->OnClosed.Subscribe([this] {
            --_closingRows;
            ShowWhatIsLeft();
        }));
        card->Initialize(WhileAlive([this, card](const Result<>& loaded) {
            if (loaded.Success()) PlaceCard(*card);
            ShowWhatIsLeft();
        }));
    }
}

void MailController::PlaceCard(MessageController& card) {
    auto row = std::ranges::find(_rows, &card, [](const Row& other) { return other.Card.get(); });
    // Drop the row if its letter was removed while the row was loading.
    if (row == _rows.end()) return card.Dispose();
    stage::Object& object = card.View()->GetObject();
    object.SetParent(View()->_messagesParent.Get(), stage::Reparent::KeepLocal);
    const auto next =
        std::find_if(row + 1, _rows.end(), [](const Row& other) { return other.Card && other.Card->ViewLoaded(); });
    if (next != _rows.end()) object.SetSiblingIndex(next->Card->View()->GetObject().SiblingIndex());
}

void MailController::HideMessage(const MailMessage& letter) {
    const auto row = std::ranges::find(_rows, letter.id, [](const Row& other) { return other.Letter->id; });
    if (row == _rows.end() || letter.type == "gift") return;
    const auto card = row->Card;
    // Remove the row without an animation if it isn't visible yet.
    if (!card || !card->ViewLoaded()) _rows.erase(row);
    else if (!card->IsBusy()) card->Close(_isCollectingAll ? _closedRows++ * BetweenClosingRows : 0);
}

void MailController::Forget(const MessageController& card) {
    std::erase_if(_rows, [&](const Row& row) { return row.Card.get() == &card; });
    ++_closingRows;
    ShowWhatIsLeft();
    // Fetch the next page here if the list is too short to scroll.
    if (_rows.size() < RowsInView) FetchNextPage();
}

void MailController::Update() {
    // All gifts of a kind share one row. If the row was removed, the first new gift brings it back.
    for (const GiftKind& kind : InboxUtils::GiftKinds())
        if (const auto& presents = _inbox->GetMessages("gift", kind.Type); !presents.empty()) AddRow(presents.front());
    for (const Row& row : std::vector(_rows))
        if (row.Card && row.Card->ViewLoaded()) row.Card->Refresh();
    ShowWhatIsLeft();
}

void MailController::ShowWhatIsLeft() {
    const auto view = View();
    view->_empty->SetActive(_rows.empty() && _closingRows == 0);
    view->_collectAll->SetInteractable(!_isCollectingAll && std::ranges::any_of(_rows, [](const Row& row) {
        return row.Card && row.Card->ViewLoaded() && !row.Card->ClaimableIds().empty();
    }));
    const auto& received = GetFeature<UserStateFeature>()->UserStateBefore().limits().giftreceive();
    view->_limit->SetProgress(static_cast<float>(received.totalcount()), static_cast<float>(received.limit()));
    view->_giftReceive->SetText(std::to_string(received.limit()) + " GIFTS");
    view->_giftReceiveHours->SetText(std::to_string(received.expirationinhours()) + " HOURS");
    bool areAllWrapped = !_isCollectingAll;
    for (const auto& [ask, gift] : {std::pair(view->_askForCoins, ItemType::Coins),
             {view->_askForBingoCredits, ItemType::BingoCredits}, {view->_askForPowerUps, ItemType::PowerUpRank}}) {
        const MessageLimit limit = _inbox->GetReceiveLimit(gift);
        ask->Show(limit, gift);
        const bool isInList = !_inbox->GetMessages("gift", InboxUtils::FindGiftKind(gift)->Type).empty();
        ask->GetObject().SetActive(!isInList);
        areAllWrapped = areAllWrapped && isInList;
    }
    // Hide this picture while the rewards from "Claim all" are shown in its place.
    view->_allWrapped->SetActive(areAllWrapped && view->_packageView->Pairs().empty());
}

void MailController::CollectAll(const RewardCallback& onAnswer) {
    std::vector<std::string> ids;
    for (const Row& row : _rows)
        if (row.Card && row.Card->ViewLoaded()) std::ranges::copy(row.Card->ClaimableIds(), std::back_inserter(ids));
    // Grant an empty reward if there is nothing left to claim: with another finger, the player may have just claimed
    // the last letter from its own row.
    if (ids.empty()) return onAnswer(GetService<InventoryBingoService>()->Grant({}));
    _isCollectingAll = true;
    _closedRows = 0;
    ShowWhatIsLeft();
    ShowLoadingScreen();
    _inbox->ClaimMessagesRequest(ids, "", WhileAlive([this, ids, onAnswer](const Result<ClaimedMail>& claimed) {
        HideLoadingScreen();
        if (claimed.Failed()) {
            _isCollectingAll = false;
            ShowWhatIsLeft();
        } else {
            for (const std::string& id : claimed.Data().Answer->dismissed()) _inbox->RemoveMailboxPopup(id);
        }
        onAnswer(claimed.Data().Reward);
    }));
}

void MailController::FetchNextPage() {
    if (!_inbox->IsThereNext() || std::exchange(_isFetching, true)) return;
    // After a failure, scrolling fetches no more pages until the player has used "Claim all", or has opened the inbox
    // again.
    _inbox->FetchAllMailboxes(WhileAlive([this](const Result<>& result) { _isFetching = result.Failed(); }));
}

}  // namespace Engine
