// How one thing looks that is won in a minigame: in a cell of its board, in a line of a sum, and in the reward.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/minigames/minigame_items.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

// From the opening of a cell to what it holds, which is heard by itself.
constexpr float SecondsToSee = 0.25f;

// Shows the part that its template has for this kind, or any of them where it has none.
class MinigameItemView final : public BaseEngineBehaviour {
public:
    void Init(const MinigameItemData& item);

private:
    struct Item {
        MinigameItemType Type = MinigameItemType::None;
        stage::Ref<stage::Object> Root;
        STAGE_DESCRIBE(Item, (), Type, Root)
    };

    std::vector<Item> _items;
    // Where its row of a reward goes, if it has one.
    stage::Ref<stage::Object> _row;
    stage::Ref<stage::Text> _amount;
    // What the amount stands on. What ends a board has none.
    stage::Ref<stage::Object> _number;
    stage::WiredEvent<std::int64_t> _onAmount, _onSubType;

    STAGE_DESCRIBE(MinigameItemView, (BaseEngineBehaviour), Init, _items, _row, _amount, _number, _onAmount, _onSubType)
};

// Why a cell shows what is in it: it was picked, or the board has ended.
enum class RevealType { UserAction, Jackpot, Fail, NoRolls };

// A cell of a board: a bottle, a tent, a mushroom.
class MinigameItemCellView final : public BaseEngineBehaviour {
public:
    stage::Event<MinigameItemCellView&> OnClick;

    void Init();
    void EnableClicks(bool areEnabled) { _btn->SetInteractable(areEnabled); }
    // The player has found this.
    void Select(const MinigameItemData& item);
    // This is what he has not picked.
    void EndGame(const MinigameItemData& item, RevealType reason);

private:
    struct InternalEvents {
        stage::WiredEvent<> OnInit;
        stage::WiredEvent<MinigameItemData> OnSelect, OnJackpot, OnFail, OnNoRolls;
        STAGE_DESCRIBE(InternalEvents, (), OnInit, OnSelect, OnJackpot, OnFail, OnNoRolls)
    };

    stage::Ref<stage::Button> _btn;
    InternalEvents _events;
    // As it opens. What it holds has a sound of its own.
    std::string _openSound = "sfx_minigame_cork";
    // It holds what ends the board.
    stage::WiredEvent<> _onJackpotSelected, _onFailSelected;

    stage::Subscription _clicks;

    STAGE_DESCRIBE(
        MinigameItemCellView, (BaseEngineBehaviour), _btn, _events, _openSound, _onJackpotSelected, _onFailSelected)
};

}  // namespace Engine
