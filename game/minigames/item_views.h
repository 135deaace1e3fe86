// Views of an item that is won in a minigame: in a cell, in the list of what was won, and in the reward.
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

// Seconds from the opening of a cell until its content is visible. The sound for the content is played then.
constexpr float RevealDelay = 0.25f;

// Shows the template's object for this kind of item, or a random one if there is none for it.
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
    // In a reward popup, the item's row becomes a child of this object. May be null.
    stage::Ref<stage::Object> _row;
    stage::Ref<stage::Text> _amount;
    // The amount with its background. Hidden if the amount is 0, and for items that end a board.
    stage::Ref<stage::Object> _number;
    stage::WiredEvent<std::int64_t> _onAmount, _onSubType;

    STAGE_DESCRIBE(MinigameItemView, (BaseEngineBehaviour), Init, _items, _row, _amount, _number, _onAmount, _onSubType)
};

// Why a cell shows its content: the player has picked it, or the board has ended.
enum class RevealType { UserAction, Jackpot, Fail, NoRolls };

// A cell of a board, such as a bottle, a tent or a mushroom.
class MinigameItemCellView final : public BaseEngineBehaviour {
public:
    stage::Event<MinigameItemCellView&> OnClick;

    void Init();
    void EnableClicks(bool areEnabled) { _btn->SetInteractable(areEnabled); }
    // Shows an item that the player has found.
    void Select(const MinigameItemData& item);
    // Shows an item that the player hasn't picked.
    void EndGame(const MinigameItemData& item, RevealType reason);

private:
    struct InternalEvents {
        stage::WiredEvent<> OnInit;
        stage::WiredEvent<MinigameItemData> OnSelect, OnJackpot, OnFail, OnNoRolls;
        STAGE_DESCRIBE(InternalEvents, (), OnInit, OnSelect, OnJackpot, OnFail, OnNoRolls)
    };

    stage::Ref<stage::Button> _btn;
    InternalEvents _events;
    // The sound of the cell when it opens. A second sound follows when its content is visible.
    std::string _openSound = "sfx_minigame_cork";
    // Raised when the cell shows an item of the type Jackpot or Fail.
    stage::WiredEvent<> _onJackpotSelected, _onFailSelected;

    stage::Subscription _clicks;

    STAGE_DESCRIBE(
        MinigameItemCellView, (BaseEngineBehaviour), _btn, _events, _openSound, _onJackpotSelected, _onFailSelected)
};

}  // namespace Engine
