// The page where players choose their country from all flags.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/lists/pooled_list.h"
#include "framework/ui/lists/scroll_strip.h"
#include "framework/ui/view_controller.h"
#include "game/profile/edit/country_flag.h"
#include "stage/screen/text.h"

namespace Engine {

struct CountryChoice {
    // 0 for no country. `Code` is empty then.
    int Id = 0;
    std::string Code, Name;
    bool IsSelected = false;
};

class CountryItem final : public BaseView<const CountryChoice> {
public:
    stage::Ref<stage::Button> Button;

private:
    void OnDataInjected() override;

    stage::Ref<CountryFlag> _icon;
    stage::Ref<stage::Text> _name;
    stage::Ref<stage::Object> _selected;

    STAGE_DESCRIBE(CountryItem, (BaseView<const CountryChoice>), Button, _icon, _name, _selected)
};

using CountriesPool = PooledGridController<const CountryChoice, CountryItem>;
class CountriesGrid final : public CountriesPool {
    STAGE_DESCRIBE(CountriesGrid, (CountriesPool))
};

class PickCountryView final : public SubView<> {
public:
    stage::Ref<stage::Button> _btnClose, _btnSet;
    // The buttons that scroll by as many columns as are visible.
    stage::Ref<stage::Button> _next, _previous;
    // The area that scrolls, and the grid of flags in it.
    stage::Ref<ScrollRectExtended> _scroll;
    stage::Ref<CountriesGrid> _countries;
    int _rowsCount = 4, _uprightRowsCount = 6;

    STAGE_DESCRIBE(PickCountryView, (SubView<>), _btnClose, _btnSet, _next, _previous, _scroll, _countries, _rowsCount,
        _uprightRowsCount)
};

class PickCountryController final : public BaseViewController<PickCountryView> {
public:
    // Raised when the player has chosen another country.
    stage::Event<int> OnChanged;
    stage::Event<> OnCancel;

    // Opens the page, with the current country in the middle.
    void Show(int countryId);

private:
    void OnViewLoaded() override;
    void Select(int countryId);
    // Returns the number of rows that fit on this screen.
    int Rows() const;
    void Arrange();
    int ChosenColumn() const;

    int _initial = 0, _selected = 0, _rows = 1;
};

}  // namespace Engine
