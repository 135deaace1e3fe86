/*
 * Presents a letter that brings a card: its words, its picture and whether it can be collected
 * yet. Both methods look the card up from the letter's data and must cope with finding none.
 */
#include "game/album/card_letter.h"

#include <algorithm>

#include "framework/texts/player_texts.h"
#include "framework/ui/into_image.h"
#include "game/album/global_collection_feature.h"
#include "game/inbox/cards/message_view.h"
#include "game/player/user_level_feature.h"

namespace Engine {

REGISTER_SCREEN(MessageView, GlobalCollectibleMessageController);

std::vector<std::string> GlobalCollectibleMessageController::Words() const {
    const auto card = GetFeature<GlobalCollectionFeature>()->GetCollectible(*Data());
    const std::string sender = NameUtils::ForLabel(Data()->senderName, std::string::npos);
    if (!card) return {sender, "A card", "for your album"};
    const auto& set = card->Collection().Collectibles;
    const auto found = std::ranges::find(set, card->Hri, &GlobalCollectionCollectibleModel::Hri);
    // Places count from 1, so the card at index 2 is described as number 3.
    return {sender, card->Name, DescribePlace(found - set.begin() + 1, card->Collection().Name)};
}

void GlobalCollectibleMessageController::OnViewLoaded() {
    RewardMessageController::OnViewLoaded();
    const auto view = View();
    const auto card = GetFeature<GlobalCollectionFeature>()->GetCollectible(*Data());
    if (card) ShowWhenLoaded(view->_card, "collectibles/" + card->Hri);
    // An unknown card gets level 0, which no player is below, so the letter shows the collect
    // button instead of the lock.
    const int unlockLevel = card ? card->Collection().UnlockLevel : 0;
    const bool isLocked = GetFeature<UserLevelFeature>()->Userlevel() < unlockLevel;
    view->_collect->GetObject().SetActive(!isLocked);
    view->_lockGroup->SetActive(isLocked);
    view->_lockLevelText->SetText(view->_lockLevel.GetFormattedString({std::to_string(unlockLevel)}));
}

}  // namespace Engine
