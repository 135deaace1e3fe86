/*
 * Shows a won item, and plays a board cell's reactions to it. The item view picks one template
 * object and passes the amount and subtype on to wired events. A press on a cell only raises
 * OnClick. The cell shows content when its owner calls Select, which also plays sounds, or
 * EndGame, which raises one event for the reason.
 */
#include "game/minigames/item_views.h"

#include <algorithm>

#include "framework/core/utilities.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/double_tap.h"
#include "stage/widgets/last_taps.h"

namespace Engine {

STAGE_REGISTER(MinigameItemView);
STAGE_REGISTER(MinigameItemCellView);

void MinigameItemView::Init(const MinigameItemData& item) {
    const auto own = std::ranges::find(_items, item.Type, &Item::Type);
    // The first entry of the same type wins. With an empty list nothing is picked, so GetRandom is
    // never called on it.
    const Item* const shown = own != _items.end() ? &*own : _items.empty() ? nullptr : &GetRandom(_items);
    // Hide all objects first: several kinds may share one.
    for (const Item& other : _items) other.Root->Hide();
    if (shown) shown->Root->Show();
    const bool isEnd = item.Type == MinigameItemType::Fail || item.Type == MinigameItemType::Jackpot;
    SetShown(_number, item.Amount > 0 && !isEnd);
    if (_amount) _amount->SetText(CurrencyUtils::InFull(item.Amount));
    _onAmount.Raise(item.Amount);
    // A negative subtype isn't reported, but 0 is. The amount above is raised whatever its value.
    if (item.SubType >= 0) _onSubType.Raise(item.SubType);
    if (!_row || !item.PrizeItemPair) return;
    stage::RectTransform& row = *item.PrizeItemPair->GetRect();
    // KeepLocal carries over the row's old local placement, so the lines below centre it in its
    // new parent.
    row.GetObject().SetParent(_row.Get(), stage::Reparent::KeepLocal);
    row.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    row.SetPivot({0.5f, 0.5f});
    row.SetAnchoredPosition({0, 0});
}

void MinigameItemCellView::Init() {
    const auto& clock = stage::Get<stage::Clock>();
    // The time is captured when Init runs, so the check for early presses counts from then.
    _clicks = _btn->OnClick.Subscribe([this, &clock, cameAt = clock.RealTime()] {
        // When the cells have just appeared, ignore a press that was probably meant for the previous screen. Later,
        // accept every press, even right after the popup with the rules has closed.
        const bool isNew = clock.RealTime() - cameAt < stage::LastTaps::NoticeTime;
        if (!isNew || !stage::Get<stage::DoubleTap>().WasPressTooEarly()) OnClick.Raise(*this);
    });
    _events.OnInit.Raise();
}

void MinigameItemCellView::Select(const MinigameItemData& item) {
    // A risk token gets the bad sound but, unlike Fail, doesn't raise _onFailSelected.
    const bool isBad = item.Type == MinigameItemType::Fail || item.Type == MinigameItemType::RiskToken;
    GetSoundService()->LoadAndPlaySound(_openSound);
    GetSoundService()->LoadAndPlaySound(isBad ? "sfx_minigame_knock" : "sfx_minigame_found", RevealDelay);
    if (item.Type == MinigameItemType::Fail) _onFailSelected.Raise();
    if (item.Type == MinigameItemType::Jackpot) _onJackpotSelected.Raise();
    _events.OnSelect.Raise(item);
}

void MinigameItemCellView::EndGame(const MinigameItemData& item, RevealType reason) {
    switch (reason) {
        case RevealType::Jackpot: return _events.OnJackpot.Raise(item);
        case RevealType::Fail: return _events.OnFail.Raise(item);
        // UserAction ends up here too, not just NoRolls.
        default: return _events.OnNoRolls.Raise(item);
    }
}

}  // namespace Engine
