// Popups for players who have completed a set or a whole album, or have won the grand prize. The prize is in a letter.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/album/global_collection_model.h"
#include "game/inventory/pending_reward.h"
#include "game/mail/mail_message.h"

namespace Engine {

class AlbumPrizePopupView;

class AlbumPrizePopupController : public BasePopupController<AlbumPrizePopupView, const MailMessage> {
protected:
    void OnViewLoaded() override;
    // Returns the name of the set or album that is complete.
    virtual std::string Name() const { return {}; }
    // Returns the function to call after a successful claim. It is called even if the popup closes before the server
    // answers.
    virtual std::function<void()> AfterClaim() const;

private:
    void ShowReward();
    void Claim(const RewardCallback& onAnswer);
};

class GlobalCollectionCompletePopupController final : public AlbumPrizePopupController {
public:
    std::string DefaultAssetName() const override { return "GlobalCollectionCompletePopup"; }
    void Init(AlbumCollectionPtr collection) { _collection = std::move(collection); }

private:
    void OnViewLoaded() override;
    std::string Name() const override { return _collection ? _collection->Name : ""; }

    AlbumCollectionPtr _collection;
};

class AlbumCompletePopupController final : public AlbumPrizePopupController {
public:
    std::string DefaultAssetName() const override { return "AlbumCompletePopup"; }
    void Init(AlbumPtr album);

private:
    std::string Name() const override { return _album ? _album->Name : ""; }

    AlbumPtr _album;
};

class MegaRewardCompletePopupController final : public AlbumPrizePopupController {
public:
    std::string DefaultAssetName() const override { return "MegaRewardCompletePopup"; }

private:
    std::function<void()> AfterClaim() const override;
};

}  // namespace Engine
