/*
 * Lets the player pick a country from a grid that scrolls sideways by columns. Show stores the
 * country that the player starts with, and Arrange then sets the number of rows and rebuilds the
 * list through Select. The chosen column is read back from the marked entry in that list, so
 * Arrange has to run before ChosenColumn. A press on a flag just moves the mark; the choice leaves
 * the page through OnChanged when the player presses the set button.
 */
#include "game/profile/edit/pick_country.h"

#include <algorithm>

#include "framework/core/mono_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/profile.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/layout.h"

namespace Engine {

STAGE_REGISTER(CountryItem);
STAGE_REGISTER(CountriesGrid);
REGISTER_SCREEN(PickCountryView, PickCountryController);

void CountryItem::OnDataInjected() {
    if (_icon) _icon->Show(Data()->Code);
    _name->SetText(Data()->Name);
    _selected->SetActive(Data()->IsSelected);
}

void PickCountryController::OnViewLoaded() {
    View()->GetObject().Hide();
    View()->_countries->OnNewElement = [this](CountryItem& item) {
        // The id is read when the player presses, not when the cell is created, so a cell that has
        // been given other data since then still selects the country that it shows.
        Keep(item.Button->OnClick.Subscribe([this, &item] { Select(item.Data()->Id); }));
    };
    Keep(View()->_btnSet->OnClick.Subscribe([this] {
        View()->GetObject().Hide();
        OnChanged.Raise(_selected);
    }));
    Keep(View()->_btnClose->OnClick.Subscribe([this] {
        View()->GetObject().Hide();
        OnCancel.Raise();
    }));
    // Both indexes are inclusive, hence the 1: if columns 3 to 7 are in view, the page scrolls by
    // 5.
    const auto columnsInView = [scroll = View()->_scroll] {
        return scroll->GetMaxVisibleIndex() - scroll->GetMinVisibleIndex() + 1;
    };
    Keep(View()->_next->OnClick.Subscribe([this, columnsInView] { View()->_scroll->TweenFrontOn(columnsInView()); }));
    Keep(
        View()->_previous->OnClick.Subscribe([this, columnsInView] { View()->_scroll->TweenBackOn(columnsInView()); }));
    Keep(stage::Get<stage::Surface>().OnResized.Subscribe([this] {
        // Turning a phone with a notch raises this event twice. Ignore the second event, because the flags aren't laid
        // out yet at that time.
        if (!View()->GetObject().IsActive() || Rows() == _rows) return;
        // Scroll to the chosen country only if it was in view.
        const int column = ChosenColumn();
        const bool isChosenSeen =
            column >= View()->_scroll->GetMinVisibleIndex() && column <= View()->_scroll->GetMaxVisibleIndex();
        // Whether the flag was in view has to be known before this call, because Arrange changes
        // `_rows` and so moves the countries to other columns. Entry 13 is in column 3 with 4
        // rows, but in column 2 with 6.
        Arrange();
        // The grid needs a frame to lay out its cells anew before the strip can be centred. The
        // column is looked up again at that time, for the new number of rows.
        if (isChosenSeen)
            GetMonoService()->WaitForLateUpdateFrames(
                1, WhileAlive([this] { View()->_scroll->SetToCenter(ChosenColumn()); }));
    }));
}

// Both fields are set before Arrange, because Select compares them to decide whether the set
// button can be pressed. A choice that the player left without confirming is forgotten here.
void PickCountryController::Show(int countryId) {
    _initial = countryId;
    _selected = countryId;
    View()->GetObject().Show();
    Arrange();
    View()->_scroll->SetToCenter(ChosenColumn());
}

int PickCountryController::Rows() const {
    return stage::Get<stage::Surface>().IsUpright() ? View()->_uprightRowsCount : View()->_rowsCount;
}

// Divides the position in the list by the rows in a column, so `_rows` must match the current
// layout and be above zero. Returns the first column if no entry is marked, for example when the
// id isn't in the catalogue.
int PickCountryController::ChosenColumn() const {
    const auto& countries = View()->_countries->Data();
    const auto selected = std::ranges::find_if(countries, [](const auto& country) { return country->IsSelected; });
    return selected == countries.end() ? 0 : static_cast<int>(selected - countries.begin()) / _rows;
}

void PickCountryController::Arrange() {
    _rows = Rows();
    View()->_scroll->Content()->GetObject().Find<stage::GridLayout>()->SetConstraint(
        stage::GridConstraint::FixedRows, _rows);
    // Select fills the grid, so it has to come before the count of elements is read below.
    Select(_selected);
    // Rounds up, so that a last column that is partly filled counts too: 10 entries in 4 rows give
    // (10 + 3) / 4 = 3 columns.
    View()->_scroll->SettingUpScroll((View()->_countries->TotalElementsCount() + _rows - 1) / _rows, false);
}

void PickCountryController::Select(int countryId) {
    _selected = countryId;
    View()->_btnSet->SetInteractable(countryId != _initial);
    // This is a copy, so sorting it leaves the order in the catalogue alone. The sort is stable:
    // countries with the same DisplayOrderId keep their places each time the list is rebuilt.
    auto countries = GetFeature<GameContentFeature>()->GetGameContentModel().Countries;
    std::ranges::stable_sort(countries, {}, &GameContentCountry::DisplayOrderId);
    // The entry for no country has the id 0 and is added ahead of the sorted ones, so it stays
    // first whatever their order.
    CountriesGrid::List choices{
        std::make_shared<CountryChoice>(CountryChoice{.Name = "Not set", .IsSelected = countryId == 0})};
    for (const GameContentCountry* const country : countries)
        choices.push_back(std::make_shared<CountryChoice>(
            CountryChoice{country->Id, country->Code, country->Name, country->Id == countryId}));
    View()->_countries->Replace(std::move(choices));
}

}  // namespace Engine
