// The view of a letter in the inbox. Each template contains only the parts that its letters need.
#pragma once

#include <optional>

#include "framework/engine.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/collections/generic_collectible.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/mail/mail_message.h"
#include "game/player/profile_picture.h"
#include "stage/screen/text.h"

namespace Engine {

// Overlapping pictures of the senders, and the number of those that don't fit.
class GiftSendersView final : public BaseView<> {
public:
    void Show(const Mailbox::List& senders, bool isNarrow);

private:
    std::vector<stage::Ref<ProfilePictureView>> _senderAvatars;
    stage::Ref<stage::Object> _fadeCounter;
    stage::Ref<stage::Text> _counter;
    STAGE_DESCRIBE(GiftSendersView, (BaseView<>), _senderAvatars, _fadeCounter, _counter)
};

class MessageView final : public BaseView<const MailMessage> {
public:
    // Sets the title and the text. `words` replaces the placeholders in both.
    void SetWords(const std::vector<std::string>& words);

    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<CollectibleView> _collectible;
    // An album card.
    stage::Ref<stage::Image> _card;
    stage::Ref<GiftSendersView> _senders;
    // How many gifts of this kind the player has accepted today, and how many are allowed.
    stage::Ref<stage::Text> _limit;
    stage::Ref<TimerText> _timer;
    stage::Ref<PackageView> _package;
    stage::Ref<ClaimButton> _collect;
    stage::Ref<ExtendedButton> _show, _dismiss, _block;
    // Shown instead of the button if the content can't be claimed yet, with the reason.
    stage::Ref<stage::Object> _lockGroup;
    stage::Ref<stage::Text> _lockLevelText;
    TextFormatter _lockLevel, _lockTier, _lockSagaLevel;

    // Raised when the row gets its first size, and when it changes between wide and narrow.
    stage::Event<> OnResized;
    // Whether the row is narrow, as on an upright phone.
    bool IsNarrow() const { return GetRect()->Width() < 1000; }
    void OnRectResized() override;
    // Keeps the current height until the row changes between wide and narrow.
    void KeepHeight();

private:
    stage::Ref<stage::Text> _titleMessage, _textMessage;
    TextFormatter _title, _description;
    std::vector<stage::Ref<stage::Object>> _hiddenIfNarrow;
    std::optional<bool> _wasNarrow;

    STAGE_DESCRIBE(MessageView, (BaseView<const MailMessage>), _profilePictureView, _collectible, _card, _senders,
        _limit, _timer, _package, _collect, _show, _dismiss, _block, _lockGroup, _lockLevelText, _lockLevel, _lockTier,
        _lockSagaLevel, _titleMessage, _textMessage, _title, _description, _hiddenIfNarrow)
};

}  // namespace Engine
