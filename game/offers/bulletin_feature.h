// Shows news and offers that the server sends as letters, called bulletins.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/mail/inbox_feature.h"

namespace Engine {

class BulletinFeature final : public BaseFeature {
public:
    using Letter = InboxFeature::Letter;

    // Opens the popup of an offer that arrived as a letter.
    void ShowSale(const Letter& sale, int priority, const ResultCallback& onComplete = {}) const;

private:
    void Initialize() override;
    void ShowBulletin(const Letter& letter, int priority, const ResultCallback& onComplete);
    void OpenBulletin(const Letter& letter, int priority, const ResultCallback& onComplete);
    // Adds a sale to the list of sales, and shows its popup. Feature flags can delay the popup, or leave it out if the
    // store isn't ready yet.
    void AnnounceSale(const Letter& sale, int priority, const ResultCallback& onComplete);
    // Shows a letter in a popup. The popup's template is the one that the letter names or, if that doesn't exist,
    // `asset`.
    template <class TPopup>
    void ShowPopup(
        const Letter& letter, const ResultCallback& onComplete, const std::string& asset, PopupOptions options) const;
};

}  // namespace Engine
