// Shows the player's mail. InboxFeature keeps the letters. This class gives it the popup of the inbox, the friend
// picker, and the rows and popups of all letters that belong to no other feature.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/mail/inbox_feature.h"

namespace Engine {

class InboxScreens final : public BaseFeature {
public:
    // Whether the lobby shows this room, so that the player can go there.
    bool IsRoomActive(int roomId) const;

private:
    using Letter = InboxFeature::Letter;

    void Initialize() override;
    void AddRows(InboxFeature& inbox) const;
    void AddPopups(InboxFeature& inbox) const;

    // Shows a letter in a popup. Its template is `ownAsset` if there is one, otherwise `asset`.
    template <class TPopup>
    void ShowPopup(const Letter& letter, const ResultCallback& onComplete, const std::string& asset,
        PopupOptions options, PopupDisplayMode mode = PopupDisplayMode::Regular,
        const std::string& ownAsset = {}) const;
    void ShowTournament(const Letter& letter, int priority, const ResultCallback& onComplete) const;
    void ShowLostGame(const Letter& letter, int priority, const ResultCallback& onComplete) const;
};

}  // namespace Engine
