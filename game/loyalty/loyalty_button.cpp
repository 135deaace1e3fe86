// The loyalty button, which many screens contain. Its icon is a curtain in the colour of the player's loyalty tier, and
// the ring around it fills as the player approaches the next tier. Some screens also show the tier's bonus beside the
// button, and the bonuses of the next tiers.
#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/layout/screen_shape.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_options.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/loyalty/loyalty_button_place.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/loyalty/loyalty_feature_assets.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/scene/object.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

enum class LoyaltyButtonState { Lobby, Shop, GoldenSpinBonus, DailySpin, Passport, Inbox, DailyClaim };
BOOST_DESCRIBE_ENUM(LoyaltyButtonState, Lobby, Shop, GoldenSpinBonus, DailySpin, Passport, Inbox, DailyClaim)

namespace {

constexpr int ShownTiers = 4;

// The line in the table of bonuses that applies to this screen. Null if there is none.
const char* LineFor(LoyaltyButtonState state) {
    switch (state) {
        case LoyaltyButtonState::GoldenSpinBonus: return "Golden Spin Bonus";
        case LoyaltyButtonState::DailySpin:
        case LoyaltyButtonState::Inbox: return "Daily Spin Bonus";
        default: return nullptr;
    }
}

}  // namespace

// One of the next tiers, with its bonus.
class LoyaltyBonusStateItem final : public BaseEngineBehaviour {
public:
    void Show(const LoyaltyTierData& tier, const std::string& bonus) {
        _icon->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(_assets, tier.Level));
        _name->SetText(tier.Name);
        _bonus->SetText(bonus);
    }

private:
    std::shared_ptr<const LoyaltyFeatureAssets> _assets;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _name, _bonus;
    STAGE_DESCRIBE(LoyaltyBonusStateItem, (BaseEngineBehaviour), _assets, _icon, _name, _bonus)
};
STAGE_REGISTER(LoyaltyBonusStateItem);

class LoyaltyButtonView final : public SubView<> {
public:
    LoyaltyButtonState _state = LoyaltyButtonState::Lobby;
    stage::Ref<ExtendedButton> _btnShowInfo;
    stage::Ref<stage::Image> _icon;
    // Fills as the player approaches the next tier.
    stage::Ref<stage::Image> _ring;
    std::shared_ptr<const LoyaltyFeatureAssets> _assets;
    // The text with the tier's bonus, on screens that show one. An arrow beside it unfolds a list of the next tiers.
    stage::Ref<stage::Text> _bonus;
    // The tag that contains the text with the bonus, on screens with little space. Hidden if there is no bonus.
    stage::Ref<stage::Object> _tag;
    stage::Ref<ExtendedButton> _arrow;
    stage::Ref<stage::RectTransform> _nextTiers;
    stage::Ref<VerticalCustomLayout> _rows;
    stage::Ref<LoyaltyBonusStateItem> _nextTier;
    // Seconds.
    float _duration = 0.2f;

    // Unfolds the list of the next tiers, or folds it up if it is open.
    void Unfold() {
        const bool opens = !_nextTiers->GetObject().IsActive();
        const auto count = static_cast<float>(_rows->GetObject().ChildCount());
        const float edges = _nextTiers->Height() - _rows->GetRect()->Height();
        const float unfolded = edges + count * (_rows->CellHeight() + _rows->Spacing()) - _rows->Spacing();
        if (opens) _nextTiers->SetHeight(edges);
        _nextTiers->GetObject().Show();
        Tweens().KillAllTweens();
        Tweens().Register(stage::Tween::Value(_nextTiers->Height(), opens ? unfolded : edges, _duration,
            [this](float height) { _nextTiers->SetHeight(height); })
                              .SetEase(stage::Ease::OutQuad)
                              .OnComplete([this, opens] { _nextTiers->GetObject().SetActive(opens); }));
    }

    STAGE_DESCRIBE(LoyaltyButtonView, (SubView<>), _state, _btnShowInfo, _icon, _ring, _assets, _bonus, _tag, _arrow,
        _nextTiers, _rows, _nextTier, _duration)
};

class LoyaltyButtonController final : public BaseViewController<LoyaltyButtonView> {
    void OnViewLoaded() override {
        const auto loyalty = GetFeature<LoyaltyFeature>();
        Keep(loyalty->OnChanged.Subscribe([this] { Refresh(); }));
        Keep(View()->_btnShowInfo->OnClick.Subscribe([this, loyalty] {
            loyalty->ShowInfoPopup(View()->_state == LoyaltyButtonState::Lobby ? PopupDisplayMode::Regular
                                                                               : PopupDisplayMode::OnTopShowPrevious);
        }));
        if (View()->_state == LoyaltyButtonState::Lobby)
            stage::Get<LoyaltyButtonPlace>().Lobby = &View()->GetTransform();
        if (View()->_arrow) Keep(View()->_arrow->OnClick.Subscribe(IgnoringDoubleTaps([this] { View()->Unfold(); })));
        Refresh();
    }

    void Refresh() {
        const auto loyalty = GetFeature<LoyaltyFeature>();
        View()->GetObject().SetActive(loyalty->IsOpen());
        const LoyaltyTierData& tier = loyalty->CurrentStatusData();
        View()->_icon->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(View()->_assets, tier.Level));
        View()->_ring->SetFillAmount(
            RangeOf(*loyalty->LoyaltyData(), tier, loyalty->StatusPoints).PartOf(loyalty->StatusPoints));
        const char* const name = LineFor(View()->_state);
        const auto* const line = name ? loyalty->LoyaltyData()->FindLine(name) : nullptr;
        if (line && View()->_bonus) ShowBonus(tier, *line);
    }

    void ShowBonus(const LoyaltyTierData& tier, const LoyaltyStatusDisplayData& line) {
        const std::string bonus = line.GetFormattedValueByLevel(tier.Level);
        View()->_bonus->SetText((View()->_tag ? "Spin" : tier.Name) + ' ' + bonus);
        if (View()->_tag) View()->_tag->SetActive(!bonus.empty());
        if (!View()->_nextTiers) return;
        const auto& tiers = GetFeature<LoyaltyFeature>()->LoyaltyData()->Tiers;
        const auto first = tiers.begin() + tier.Level + 1;
        const std::span next(first, first + std::min<std::ptrdiff_t>(ShownTiers, tiers.end() - first));
        View()->_arrow->GetObject().SetActive(!next.empty());
        for (const auto& row : std::exchange(_rows, {})) row->GetObject().Destroy();
        for (const LoyaltyTierData& other : next) {
            _rows.push_back(ShowCopy(*View()->_nextTier, &View()->_rows->GetObject()));
            _rows.back()->Show(other, line.GetFormattedValueByLevel(other.Level));
        }
    }

    std::vector<stage::Ref<LoyaltyBonusStateItem>> _rows;
};
REGISTER_SCREEN(LoyaltyButtonView, LoyaltyButtonController);

}  // namespace Engine
