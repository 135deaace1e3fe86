// The part that all passports begin with: who the player is, and their badges.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/tabs.h"
#include "game/profile/achievements/badge_views.h"
#include "game/profile/edit/country_flag.h"
#include "game/profile/passport/passport_profile_data.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

// Shows who may see the player's collections. Can be pressed only in the player's own passport.
class PassportProfileVisibilityButton final : public BaseView<> {
public:
    struct PassportButtonState {
        PassportViewPermission id = PassportViewPermission::Public;
        stage::Ref<stage::Object> Object;
        STAGE_DESCRIBE(PassportButtonState, (), id, Object)
    };

    void Select(PassportViewPermission id);
    PassportViewPermission Current() const { return _currentId; }
    // Returns the choice after the current one. After the last choice, returns the first one.
    PassportViewPermission Next() const;
    const stage::Ref<ExtendedButton>& Button() const { return _button; }

private:
    stage::Ref<ExtendedButton> _button;
    std::vector<PassportButtonState> _buttonStates;
    PassportViewPermission _currentId = PassportViewPermission::Public;

    STAGE_DESCRIBE(PassportProfileVisibilityButton, (BaseView<>), _button, _buttonStates)
};

class PassportBaseProfileTabView : public BaseTabContentView<const PassportProfileData> {
public:
    void SetNickname(const std::string& name);
    void SetCountry(int countryId);
    void SetDauber(std::shared_ptr<const stage::Sprite> picture, stage::Color color);

    const stage::Ref<PassportProfileVisibilityButton>& ProfileVisibilityButton() const { return _profileVisibilityBtn; }
    const stage::Ref<Engine::ProfilePictureView>& ProfilePicture() const { return ProfilePictureView; }
    const stage::Ref<stage::Object>& BadgeHolder() const { return _badgeHolder; }

    // Shows each badge in the view that is named after the badge's asset. `risen` contains the badges that have reached
    // a new tier, each with its former tier. They first show that tier, and are returned so that the caller can animate
    // them.
    std::vector<BadgeAnimationContext> ShowBadges(
        const std::vector<pellavo::SharedBadge>& badges, const std::vector<pellavo::SharedBadge>& risen = {});

protected:
    void OnDataInjected() override;

private:
    stage::Ref<stage::Text> _nameTxt, _levelTxt, _levelProgressTxt, _userRankLevelTxt, _userRankNameTxt;
    stage::Ref<stage::Image> _levelProgress, _dauberImg;
    stage::Ref<CountryFlag> _countryPic;
    stage::Ref<PassportProfileVisibilityButton> _profileVisibilityBtn;
    stage::Ref<Engine::ProfilePictureView> ProfilePictureView;
    stage::Ref<stage::Object> _badgeHolder;

    STAGE_DESCRIBE(PassportBaseProfileTabView, (BaseTabContentView<const PassportProfileData>), _nameTxt, _levelTxt,
        _levelProgressTxt, _userRankLevelTxt, _userRankNameTxt, _levelProgress, _dauberImg, _countryPic,
        _profileVisibilityBtn, ProfilePictureView, _badgeHolder)
};

}  // namespace Engine
