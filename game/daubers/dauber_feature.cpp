/*
 * Joins the catalogue's daubers and colours with their images, and keeps track of which ones the
 * player owns and has selected. Both lists are filled once, by Init, after the two image
 * configurations have loaded; a non-empty _daubers is the sign that this has happened. Selecting
 * changes flags in these lists, and UpdateDauber later queues a request that sends the selection.
 * The answer either records the choice in the player's state or puts the stored choice back, and
 * then OnDauberUpdated tells the screens.
 */
#include "game/daubers/dauber_feature.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/daubers/customize_daub_popup.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/bingo_actions.h"
#include "protocol/cmdDataPassportUpdateDaub.pb.h"
#include "protocol/cmdDataShopPurchaseDauber.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/describe_impl.h"
#include "stage/screen/theme.h"

namespace Engine {

STAGE_REGISTER(DauberConfig);
STAGE_REGISTER(DauberColorConfig);

namespace {

constexpr stage::Color Red{1, 0, 0, 1};

// Returns what the player has chosen, or the first entry if their choice is unknown.
template <class Model>
const Model* Selected(const std::vector<Model>& models) {
    const auto found = std::ranges::find(models, true, &Model::Selected);
    if (found != models.end()) return &*found;
    // Null just for an empty list, as it is before the configurations have loaded.
    return models.empty() ? nullptr : &models.front();
}

// Finds an entry by its id, with the same fallback as Selected: with the ids 1, 2 and 3, the id 9
// gives entry 1, and an empty list gives null.
template <class Model>
const Model* ById(const std::vector<Model>& models, int id) {
    const auto found = std::ranges::find(models, id, &Model::Id);
    if (found != models.end()) return &*found;
    return models.empty() ? nullptr : &models.front();
}

template <class Model>
void Select(std::vector<Model>& models, int id) {
    // Each flag is rewritten, so the previous choice is cleared in the same pass. An id that isn't
    // in the list clears them all, and Selected then falls back to the first entry.
    for (Model& model : models) model.Selected = model.Id == id;
}

std::shared_ptr<const stage::Sprite> SpriteOf(const DauberModel* dauber) {
    // The theme's shape covers two cases: no dauber is loaded yet, or the dauber's texture has no
    // image in the configuration.
    return dauber && dauber->Asset ? dauber->Asset : stage::Theme::Current().Shape("daub");
}

}  // namespace

void DauberFeature::Initialize() {
    Keep(GetFeature<UserStateFeature>()->OnUserStateAfterFetched.Subscribe(
        [this](const pellavo::UserStateGetAfterResponse&) {
            // Mark the daubers that the player has bought. LoadConfigurations also does that, but only if it loads them
            // for the first time.
            MarkOwned();
            LoadConfigurations();
        }));
    GetService<IActionService>()->BindAction(
        BingoActions::ShowDauberSelectionPopup, [this](ResultCallback done) { ShowPopup(std::move(done)); });
}

void DauberFeature::ShowPopup(ResultCallback onComplete) {
    LoadConfigurations(WhileAlive([this, onComplete = std::move(onComplete)](const Result<>& loaded) {
        // Wait for the lists before creating the popup, because it builds its rows from them once,
        // when its view is loaded.
        if (loaded.Success())
            return GetPopupService()->Show(
                Create<CustomizeDaubPopupController>(), PopupDisplayMode::OnTopShowPrevious, onComplete);
        if (onComplete) onComplete(loaded);
    }));
}

void DauberFeature::LoadConfigurations(ResultCallback onComplete) {
    const auto finish = [onComplete = std::move(onComplete)](const Result<>& result) {
        if (onComplete) onComplete(result);
    };
    // Once the lists are filled, the callback runs before this method returns.
    if (!_daubers.empty()) return finish({});
    const auto init = WhileAlive([this, finish](const auto& config) {
        if (!config) return finish(Result<>::Failure("DauberConfig or DauberColorConfig could not be loaded"));
        if (_dauberConfig.Get() && _colorConfig.Get()) Init();
        finish({});
    });
    // The configurations are loaded one after the other, so both have answered by the time `init`
    // runs. Either failure ends the chain with a failed result and leaves the lists empty.
    _dauberConfig.Load(*GetAssetBundlesService(), WhileAlive([this, init, finish](const auto& config) mutable {
        if (!config) return finish(Result<>::Failure("DauberConfig or DauberColorConfig could not be loaded"));
        _colorConfig.Load(*GetAssetBundlesService(), init);
    }));
}

void DauberFeature::Init() {
    // Two calls of LoadConfigurations can both find the list empty while the images are still
    // loading. The second one to arrive here must not add the rows again.
    if (!_daubers.empty()) return;
    const auto& content = GetFeature<GameContentFeature>()->GameContent();
    // Free daubers start as owned. MarkOwned later adds the bought ones.
    for (const auto& row : content.c_dauber())
        _daubers.push_back({.Id = row.id(),
            .Name = row.name(),
            .Price = row.shoppack().items(),
            .ShopProductId = row.shop_product_id(),
            .Owned = row.is_free(),
            .Asset = _dauberConfig.Get()->TryGetAsset(row.texture())});
    // A colour code that can't be parsed becomes fully transparent, so the row keeps its place in
    // the list. Colour images are looked up by the row's name, dauber images by its texture.
    for (const auto& row : content.c_dauber_color())
        _colors.push_back({.Id = row.id(),
            .Name = row.name(),
            .Color = stage::ParseColor(row.color_code()).value_or(stage::Color{0, 0, 0, 0}),
            .Asset = _colorConfig.Get()->TryGetAsset(row.name())});
    SelectStoredChoice();
    MarkOwned();
}

void DauberFeature::SelectStoredChoice() {
    const auto& player = GetFeature<UserStateFeature>()->UserStateBefore().base_info();
    Select(_daubers, player.dauber_id());
    Select(_colors, player.dauber_color_id());
}

void DauberFeature::MarkOwned() {
    // Ownership is added here but not taken away, so free daubers stay owned although the player's
    // state may not list them. Ids that aren't in the loaded list are skipped.
    for (const auto& owned : GetFeature<UserStateFeature>()->UserStateAfter().daubers())
        if (DauberModel* const dauber = Find(owned.dauber_id())) dauber->Owned = true;
}

// Returns null for an unknown id, unlike ById: buying or marking must not fall back to the first
// dauber. The pointer refers into _daubers and is valid as long as the vector doesn't grow.
DauberModel* DauberFeature::Find(int dauberId) {
    const auto found = std::ranges::find(_daubers, dauberId, &DauberModel::Id);
    return found == _daubers.end() ? nullptr : &*found;
}

std::shared_ptr<const stage::Sprite> DauberFeature::GetCurrentDaub() const { return SpriteOf(Selected(_daubers)); }

stage::Color DauberFeature::GetCurrentDaubColor() const {
    const DauberColorModel* const color = Selected(_colors);
    return color ? color->Color : stage::Theme::Current().ColorOf("red-light");
}

std::shared_ptr<const stage::Sprite> DauberFeature::GetDaubSprite(int dauberId) const {
    return SpriteOf(ById(_daubers, dauberId));
}

stage::Color DauberFeature::NumberColorOn(stage::Color daub) {
    // Weighs the channels by how bright they look; the weights add up to 1. Pure red gives 0.3 and
    // gets the light text, while yellow (1, 1, 0) gives 0.89 and gets the dark text.
    const float lightness = 0.3f * daub.r + 0.59f * daub.g + 0.11f * daub.b;
    return stage::Theme::Current().ColorOf(lightness < 0.55f ? "white" : "ink");
}

// An unknown id gives the first colour. Plain red is used just while no colours are loaded.
stage::Color DauberFeature::GetDaubColor(int colorId) const {
    const DauberColorModel* const color = ById(_colors, colorId);
    return color ? color->Color : Red;
}

// Both methods change local flags without telling the server. UpdateDauber has to be called to
// send the result.
void DauberFeature::SelectDauber(int dauberId) { Select(_daubers, dauberId); }
void DauberFeature::SelectColor(int colorId) { Select(_colors, colorId); }

void DauberFeature::PurchaseDauber(int dauberId, ResultCallback onComplete) {
    const auto finish = [onComplete = std::move(onComplete)](const Result<>& result) {
        if (onComplete) onComplete(result);
    };
    const DauberModel* const wanted = Find(dauberId);
    // The check for null comes first because the others read the model. A refusal reaches the
    // callback before this method returns.
    if (!wanted || wanted->Owned || _isPurchasing)
        return finish(Result<>::Failure(
            "dauber " + std::to_string(dauberId) + " can't be bought: it is unknown, already owned, or being bought"));
    // This check comes before _isPurchasing is set, so a player who can't pay yet can try again.
    if (!GetFeature<TradeFeature>()->CanPayOrShop(wanted->Price))
        return finish(Result<>::Failure("the player can't afford dauber " + std::to_string(dauberId)));
    _isPurchasing = true;
    pellavo::ShopPurchaseDauberRequest request;
    request.set_shopproductid(wanted->ShopProductId);
    GetFeature<TradeFeature>()->Claim<pellavo::ShopPurchaseDauberResponse>(
        request, WhileAlive([this, dauberId, finish](const auto& answer, const auto&) {
            _isPurchasing = false;
            // Look the dauber up again by its id instead of keeping `wanted` until the answer. A
            // failed answer gives null here and changes nothing.
            if (DauberModel* const dauber = answer.Success() ? Find(dauberId) : nullptr) {
                // Mark the dauber as owned even if the popup has been closed in the meantime.
                dauber->Owned = true;
                OnDauberPurchased.Raise(*dauber);
            }
            // Report the result after the event: the popup first selects the new dauber and then
            // enables its buy buttons again.
            finish(answer);
        }));
}

void DauberFeature::UpdateDauber() {
    // The selection is read when SendChoice runs, not when it is queued, so a waiting command
    // sends the newest choice.
    _choices.Add([this](std::function<void()> answered) { SendChoice(std::move(answered)); });
}

void DauberFeature::SendChoice(std::function<void()> answered) {
    const DauberModel* const dauber = Selected(_daubers);
    const DauberColorModel* const color = Selected(_colors);
    // With nothing loaded there is nothing to send, but the queue still has to hear that this
    // command is finished.
    if (!dauber || !color) return answered();
    pellavo::PassportUpdateDaubRequest request;
    request.mutable_dauber_info()->set_dauber_id(dauber->Id);
    request.mutable_dauber_info()->set_dauber_color_id(color->Id);
    GetSocketService()->Emit<pellavo::PassportUpdateDaubResponse>(request,
        WhileAlive(
            [this, dauberId = dauber->Id, colorId = color->Id, answered = std::move(answered)](const auto& answer) {
                // If the player has chosen something else in the meantime, the next request sends it.
                const bool isStillChosen = Selected(_daubers)->Id == dauberId && Selected(_colors)->Id == colorId;
                // Say dauber 3 was sent and the player has since picked 5. Success records 3 as
                // stored and leaves 5 selected; a refusal restores nothing and shows no message,
                // because 5 is still to be sent.
                if (answer.Success()) {
                    GetFeature<UserStateFeature>()->SetDauber(dauberId, colorId);
                    // Select the dauber as well as the colour: if a new player has chosen only a colour, they now have
                    // the first dauber.
                    if (isStillChosen) SelectStoredChoice();
                    OnDauberUpdated.Raise();
                } else if (isStillChosen) {
                    // Restore the choice before raising the event, since its subscribers redraw
                    // from the selection.
                    SelectStoredChoice();
                    GetService<ToasterService>()->ShowResult("DefaultToaster", "Your dauber hasn't changed.");
                    OnDauberUpdated.Raise();
                }
                answered();
            }));
}

}  // namespace Engine
