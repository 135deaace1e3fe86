/*
 * Shows cars and their parts as item rows. For a Big row, CarRowFeature asks the subclass through
 * CarOf which car to show, then loads the picture and the view one after the other, creates the
 * row, and lets a CarAvatarController fill the view. Rows of other styles go to the base class,
 * which needs just a sprite. The two subclasses differ in which car stands for an item and which
 * sprite they load for it.
 */
#include "game/cars/car_items.h"

#include <algorithm>

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/view.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/car.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/inventory/rows/display_request.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

STAGE_REGISTER(CarAvatarItemConfig);

// The car in a reward, with the player as its driver.
class CarAddonItemView final : public BaseView<> {
public:
    void Show(const CarAvatarCosmetics& cosmetics, std::function<void()> onShown) {
        _car = GetControllerFactory()->Create<CarAvatarController>();
        // The options leave out `Driver` and `Animation`, so the player sits in the car and the
        // car stands still.
        _car->Init(cosmetics, _carContainer, {.OnShown = std::move(onShown)});
    }

private:
    void OnBaseMonoDestroy() override {
        // Dispose returns the car, so that other screens can reuse it. Skip this if the client has ended: its services
        // no longer exist.
        if (_car && GetAssetBundlesService()) _car->Dispose();
        BaseView::OnBaseMonoDestroy();
    }

    stage::Ref<stage::RectTransform> _carContainer;
    std::shared_ptr<CarAvatarController> _car;
    STAGE_DESCRIBE(CarAddonItemView, (BaseView<>), _carContainer)
};
STAGE_REGISTER(CarAddonItemView);

void CarRowFeature::Display(const std::shared_ptr<DisplayRequest>& request, const pellavo::Items& items) {
    const PackageViewBase* const view = request->View();
    // Without a view there is no layout to ask for the style, so the base class handles that case
    // too.
    if (!view || view->LayoutOf(GetItemType()).style != Style::Big) return BaseItemMapFeature::Display(request, items);
    for (const pellavo::Item& item : GetItems(items))
        request->AddStep(InAnyCase([this, item](const RowSlot& slot, const ResultCallback& done) {
            // DisplayCar reads GetItemConfig, so the config is requested first. Its result is
            // ignored here, because DisplayCar checks for a missing config or style itself.
            LoadConfig([=, this](const auto&) { DisplayCar(item, slot, done); });
        }));
}

void CarRowFeature::DisplayCar(const pellavo::Item& item, const RowSlot& slot, const ResultCallback& onComplete) {
    const auto car = CarOf(item);
    const ItemStyle* const style = GetItemConfig() ? GetItemConfig()->GetStyle(Style::Big) : nullptr;
    if (!car || !style)
        return onComplete(Result<>::Failure("there is no car " + item.id() + ", or no style to show it in"));
    // The style is copied into the lambda, so that the row doesn't depend on the config's object
    // once the loading has ended.
    LoadItemSprite(item, Style::Big, [=, this, style = *style](const Result<stage::Sprite>& picture) {
        GetAssetBundlesService()->LoadAsset<CarAddonItemView>(
            "CarAddonItemView", InAnyCase([=, this](const Result<stage::Ref<CarAddonItemView>>& loaded) {
                if (loaded.Failed()) return onComplete(loaded);
                CarAddonItemView& view = *loaded.Data();
                // The view is asked for again, because the screen may have closed during the two
                // loads. In that case the loaded view has no row to belong to and must be
                // destroyed here.
                PackageViewBase* const rows = slot.Request->View();
                if (!rows)
                    return view.DestroyView(),
                           onComplete(Result<>::Failure("the view for the car was closed in the meantime"));
                ItemPair& row = rows->CreateItemPair({.Type = GetItemType(),
                    .Style = style,
                    .IconView = &view,
                    .Amount = 1,
                    .Format = [](const auto&, std::int64_t) { return std::string(); },
                    .Effect = MakeEffect(item),
                    .EffectSprite = picture.SharedData(),
                    .Place = slot.Place});
                // Cars are wider than they are high.
                constexpr float Length = 4.0f / 3;
                // The sizes build on each other: the icon gets its width from its height, for
                // example 200 for 150, the car's view takes over the icon's size, and the row is
                // then fitted around its children. Show comes last, because the car is scaled to
                // the width of its place.
                stage::RectTransform& icon = *row.Icon()->GetRect();
                icon.SetWidth(icon.Height() * Length);
                view.GetRect()->SetSize(icon.Size());
                row.GetRect()->SetSize(CurrencyChildrenSize(*row.GetRect()));
                view.Show(*car, [onComplete] { onComplete({}); });
            }));
    });
}

void CarAvatarItemFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    const auto* const car = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars.Find(item.id());
    // A car without a default skin gets the badge even in the style Big.
    if (const auto* const skin = car && style == Style::Big ? car->DefaultSkin() : nullptr)
        return void(GetAssetBundlesService()->LoadAsset<stage::Sprite>(skin->IconAssetName(), std::move(onLoaded)));
    const auto config = std::dynamic_pointer_cast<const CarAvatarItemConfig>(GetItemConfig());
    // Rarities count from 1 and the badges from 0, so the rarity 1 takes the first badge. A rarity
    // of 0 would wrap round to a huge index, which fails the range check below and leads to the
    // base class.
    const std::size_t rarity = car ? static_cast<std::size_t>(car->Rarity) - 1 : 0;
    if (car && config && rarity < config->RarityBadges.size())
        GetCurrencySprite(config->RarityBadges[rarity], std::move(onLoaded));
    else BaseItemMapFeature::LoadItemSprite(item, style, std::move(onLoaded));
}

std::optional<CarAvatarCosmetics> CarAvatarItemFeature::CarOf(const pellavo::Item& item) const {
    return GetFeature<GarageFeature>()->TryGetCosmeticsByCarHri(item.id());
}

void CarAddonFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    const auto* const addon = GetFeature<GameContentFeature>()->GetGameContentModel().CarAddons.Find(item.id());
    if (!addon) return BaseItemMapFeature::LoadItemSprite(item, style, std::move(onLoaded));
    GetAssetBundlesService()->LoadAsset<stage::Sprite>(addon->IconAssetName(), std::move(onLoaded));
}

std::optional<CarAvatarCosmetics> CarAddonFeature::CarOf(const pellavo::Item& item) const {
    const GameContentModel& content = GetFeature<GameContentFeature>()->GetGameContentModel();
    const auto* const addon = content.CarAddons.Find(item.id());
    // DisplayCar turns this nullopt into a failure of the step.
    if (!addon) return {};
    for (const auto& [hri, car] : content.CarAvatars)
        for (const auto& [id, slot] : car->Slots) {
            if (std::ranges::find(slot.Addons, addon) == slot.Addons.end()) continue;
            // Starts from the car's standard look, not from what the player has put on it, and
            // changes this one slot.
            auto wearer = car->GenerateCarAvatarCosmetics();
            wearer.SetAddon(id, addon);
            return wearer;
        }
    // No car lists the part in its slots. A global part goes on the player's current car; if the
    // part isn't global either, that car is returned as it is.
    auto own = GetFeature<GarageFeature>()->GetCurrentCarCosmetics();
    if (own && addon->IsGlobal) own->SetAddon(addon->GlobalSlotId, addon);
    return own;
}

}  // namespace Engine
