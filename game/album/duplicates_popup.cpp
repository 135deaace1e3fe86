/*
 * Lets the player pay for a chest with doubles by choosing how many copies of each card to give.
 * The controller keeps parallel lists: entry i of `_collectibles`, `_duplicates` and `_cells`
 * belongs to the same card, and the button handlers remember that index, so the order must not
 * change after loading. Input and count changes edit `_duplicates`, and Draw then derives the
 * texts, covers and buttons from it. A trade hands the selection to GlobalCollectionFeature, and
 * UpdateCounts leaves the lists alone until the answer comes.
 */
#include "game/album/duplicates_popup.h"

#include <algorithm>

#include "framework/core/mono_service.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/album/collectible_card.h"
#include "game/album/global_collection_feature.h"
#include "game/chests/chest_feature.h"
#include "stage/widgets/toggle.h"

namespace Engine {

namespace {

// A hundred cards take 25 calls of AddCells, one per frame.
constexpr std::size_t CellsInAFrame = 4;

}  // namespace

class GlobalCollectibleSelectItemView final : public BaseView<> {
public:
    stage::Ref<GlobalCollectionCollectibleView> _collectibleView;
    stage::Ref<ExtendedButton> _plusButton, _minusButton;
    stage::Ref<stage::Text> _selectCountText;
    // `_lockedCover` covers a card that can't be selected because the selected cards already pay for the chest.
    // `_selectedHighlight` is the frame around a selected card.
    stage::Ref<stage::Object> _lockedCover, _selectedHighlight;

    void Draw(const Duplicate& duplicate, bool isEnough) {
        // Hides the whole cell if its rarity is switched off or no copy is left to trade. The cell
        // stays in the list, so indexes don't shift.
        GetObject().SetActive(duplicate.IsEnabled && duplicate.Spare > 0);
        _selectCountText->SetText(std::to_string(duplicate.Selected) + " of " + std::to_string(duplicate.Spare));
        _selectedHighlight->SetActive(duplicate.Selected > 0);
        _lockedCover->SetActive(isEnough && duplicate.Selected == 0);
        // Once the price is reached, nothing more can be added, but the last step may overshoot:
        // at 9 of 10 stars, a card of rarity 5 still gives 14.
        _plusButton->SetInteractable(!isEnough && duplicate.Selected < duplicate.Spare);
        _minusButton->SetInteractable(duplicate.Selected > 0);
    }

    STAGE_DESCRIBE(GlobalCollectibleSelectItemView, (BaseView<>), _collectibleView, _plusButton, _minusButton,
        _selectCountText, _lockedCover, _selectedHighlight)
};
STAGE_REGISTER(GlobalCollectibleSelectItemView);

class GlobalCollectionSelectCollectiblesView final : public BasePopupView<TradeShopChestModel> {
public:
    // While this is on, UpdateCounts remakes the selection. A choice made by hand switches it off.
    stage::Ref<stage::Toggle> _autoSelectToggle;
    stage::Ref<ExtendedButton> _clearBtn, _tradeBtn;
    stage::Ref<stage::Text> _selectedCount;
    // One switch for each rarity, beginning with 1.
    std::vector<stage::Ref<stage::Toggle>> _rarityToggles;
    // Copied for each card.
    stage::Ref<GlobalCollectibleSelectItemView> _collectible;

    STAGE_DESCRIBE(GlobalCollectionSelectCollectiblesView, (BasePopupView<TradeShopChestModel>), _autoSelectToggle,
        _clearBtn, _tradeBtn, _selectedCount, _rarityToggles, _collectible)
};
REGISTER_SCREEN(GlobalCollectionSelectCollectiblesView, GlobalCollectionSelectCollectiblesController);

void GlobalCollectionSelectCollectiblesController::OnViewLoaded() {
    const auto view = View();
    view->_collectible->GetObject().Hide();
    // Without a chest there is no price, and Draw and AutoSelect read it from Data.
    if (!Data()) return;
    const auto feature = GetFeature<GlobalCollectionFeature>();
    _collectibles = feature->GetCollectiblesWithDuplicates();
    // SelectDuplicates needs the lowest rarity first. Sort before the loop below, which gives
    // `_duplicates` the same order.
    std::ranges::stable_sort(_collectibles, {}, [](const auto& collectible) { return collectible->Rarity; });
    for (const auto& collectible : _collectibles)
        _duplicates.push_back({.Rarity = collectible->Rarity, .Spare = collectible->Count - 1});
    Keep(view->_autoSelectToggle->OnValueChanged.Subscribe([this](bool isOn) { AutoSelect(isOn); }));
    Keep(view->_clearBtn->OnClick.Subscribe([this] { AutoSelect(false); }));
    Keep(view->_tradeBtn->WhenPressed([this](ResultCallback onAnswer) { Trade(onAnswer); }));
    for (const auto& toggle : view->_rarityToggles)
        Keep(toggle->OnValueChanged.Subscribe([this](bool) { FilterByRarity(); }));
    Keep(feature->OnCollectibleAdded.Subscribe([this](const std::string&) { UpdateCounts(); }));
    // A fetch has replaced the card objects, so the old ones no longer receive deposits.
    Keep(feature->OnFeatureActivated.Subscribe([this] { UpdateCounts(); }));
    AddCells();
    AutoSelect(true);
}

void GlobalCollectionSelectCollectiblesController::AddCells() {
    for (std::size_t i = 0; i < CellsInAFrame && _cells.size() < _collectibles.size(); ++i) {
        const std::size_t index = _cells.size();
        const auto cell = _cells.emplace_back(ShowCopy(*View()->_collectible));
        cell->_collectibleView->Show(_collectibles[index]);
        Keep(cell->_collectibleView->Button()->OnClick.Subscribe([this, index] { OpenCard(index); }));
        Keep(cell->_plusButton->OnClick.Subscribe([this, index] { Change(index, 1); }));
        Keep(cell->_minusButton->OnClick.Subscribe([this, index] { Change(index, -1); }));
    }
    Draw();
    if (_cells.size() < _collectibles.size())
        GetMonoService()->WaitForUpdateFrames(1, WhileAlive([this] { AddCells(); }));
}

// Opens the popup of a card, where the player can send it to friends. Does nothing during a trade: the player could
// send the same cards that are being traded.
void GlobalCollectionSelectCollectiblesController::OpenCard(std::size_t duplicate) {
    if (!_isTrading) GetFeature<GlobalCollectionFeature>()->ShowCollectiblePopup(_collectibles[duplicate]);
}

void GlobalCollectionSelectCollectiblesController::UpdateCounts() {
    // Trade calls this again after a failure, so changes skipped here are caught up then.
    if (_isTrading) return;
    const auto feature = GetFeature<GlobalCollectionFeature>();
    for (std::size_t i = 0; i < _collectibles.size(); ++i) {
        // Find the current object of this card: fetching the albums again replaces all card objects.
        const AlbumCollectiblePtr card = feature->TryGetCollectible(_collectibles[i]->Hri);
        // If the card is gone, keep its old object, because OpenCard and Trade still use this
        // entry. Its Spare becomes 0 below, which hides the cell.
        if (card && card != _collectibles[i]) {
            _collectibles[i] = card;
            if (i < _cells.size()) _cells[i]->_collectibleView->Show(card);
        }
        Duplicate& duplicate = _duplicates[i];
        duplicate.Spare = card && card->Count > 1 ? card->Count - 1 : 0;
        duplicate.Selected = std::min(duplicate.Selected, duplicate.Spare);
    }
    // With the switch off, the player's own choice is kept and only cut down to what is left.
    if (View()->_autoSelectToggle->IsOn()) SelectDuplicates(_duplicates, Data()->PriceInDuplicateRanks);
    Draw();
}

void GlobalCollectionSelectCollectiblesController::AutoSelect(bool isOn) {
    // A price of 0 deselects everything: for rarity 3, SelectDuplicates wants (0 + 2) / 3 = 0
    // copies.
    SelectDuplicates(_duplicates, isOn ? Data()->PriceInDuplicateRanks : 0);
    View()->_autoSelectToggle->SetOnSilently(isOn);
    Draw();
}

void GlobalCollectionSelectCollectiblesController::FilterByRarity() {
    const auto& toggles = View()->_rarityToggles;
    for (Duplicate& duplicate : _duplicates) {
        // Rarities above the number of switches share the last one: with 5 switches, rarity 7
        // reads index 4.
        duplicate.IsEnabled = toggles[std::min<std::size_t>(duplicate.Rarity, toggles.size()) - 1]->IsOn();
        if (!duplicate.IsEnabled) duplicate.Selected = 0;
    }
    // Silently, because a change event would call AutoSelect(false) and clear the cards that are
    // still selected.
    View()->_autoSelectToggle->SetOnSilently(false);
    Draw();
}

void GlobalCollectionSelectCollectiblesController::Change(std::size_t duplicate, int by) {
    // The limits 0 and Spare are kept by the cell, which disables its buttons there.
    _duplicates[duplicate].Selected += by;
    View()->_autoSelectToggle->SetOnSilently(false);
    Draw();
}

void GlobalCollectionSelectCollectiblesController::Draw() {
    const std::int64_t stars = SelectedStars(_duplicates), price = Data()->PriceInDuplicateRanks;
    View()->_selectedCount->SetText(std::to_string(stars) + " of " + std::to_string(price) + " stars");
    View()->_tradeBtn->SetInteractable(stars >= price && !_isTrading);
    // Goes by `_cells`, which is shorter than `_duplicates` until AddCells has finished.
    for (std::size_t i = 0; i < _cells.size(); ++i) _cells[i]->Draw(_duplicates[i], stars >= price);
}

void GlobalCollectionSelectCollectiblesController::Trade(const ResultCallback& onAnswer) {
    _isTrading = true;
    std::vector<std::string> given;
    // Repeats the id once for each copy: 2 selected copies add the same Hri twice.
    for (std::size_t i = 0; i < _duplicates.size(); ++i)
        given.insert(given.end(), static_cast<std::size_t>(_duplicates[i].Selected), _collectibles[i]->Hri);
    const auto open = WhileAlive([this, onAnswer](const Result<std::string>& chest) {
        onAnswer(chest);
        // Must be set before UpdateCounts, which returns at once while a trade is under way.
        _isTrading = chest.Success();
        if (chest.Failed()) return UpdateCounts();
        GetFeature<ChestFeature>()->ShowPopup(ChestPopupDisplayMode::ChestUnlock, chest.Data(), {},
            WhileAlive([this](const Result<>&) { View()->Close(); }));
    });
    GetFeature<GlobalCollectionFeature>()->ClaimTradeShopChest(*Data(), given, open);
}

}  // namespace Engine
