// How one popup may be shown.
//
//     PopupOptions{.AllowedStates = {StateId::Lobby}, .Priority = 100}
#pragma once

#include <functional>
#include <map>
#include <string>
#include <typeindex>
#include <vector>

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

// On top of a shown popup, with that one hidden meanwhile or not; or, when Regular, after it.
enum class PopupDisplayMode { Regular = 1, OnTopHidePrevious = 2, OnTopShowPrevious = 4 };
BOOST_DESCRIBE_ENUM(PopupDisplayMode, Regular, OnTopHidePrevious, OnTopShowPrevious)

// Which popups a command reaches: those on the screen, those that wait for their turn too, or all.
enum class PopupCloseCommand { CloseIfActive, CloseIfActiveOrDetention, Close };
BOOST_DESCRIBE_ENUM(PopupCloseCommand, CloseIfActive, CloseIfActiveOrDetention, Close)

// What CloseIfActive does to a popup that waits: lets it wait for the next state, or closes it.
enum class PopupCloseReaction { None, ForceCloseWhenMyState };
BOOST_DESCRIBE_ENUM(PopupCloseReaction, None, ForceCloseWhenMyState)

struct PopupOptions {
    struct StateChecker {
        template <stage::DescribedEnum TState>
        StateChecker(TState state, std::function<bool()> checker = {})
            : AllowedState(static_cast<int>(state)), Checker(std::move(checker)) {}

        int AllowedState;
        std::function<bool()> Checker;
    };

    // Empty: in every state.
    std::vector<StateChecker> AllowedStates;
    std::string OverrideSortingLayerName;
    // Plays while the popup is open.
    std::string PopupMusic;
    bool AllowedClosingByHotkey = true;
    bool IsBlockerTransparent = false;
    bool CloseOnBlockerClick = true;
    bool CreateBlocker = true;
    // For popups that open by themselves: not over cards in play, nor during the ride after them.
    bool WaitsForBreak = false;
    // Of the popups that wait, the highest comes first.
    std::int16_t Priority = 0;
    PopupCloseReaction CloseReaction = PopupCloseReaction::ForceCloseWhenMyState;
    // For views that finish their own preparations after they were loaded.
    bool HideViewBeforeLoadCompleted = false;
    // The visit to a state in which the popup was asked for. A checker that compares the two keeps it to that visit.
    int CreatedOnStateNumber = CurrentStateNumber();

    static int CurrentStateNumber();

    bool IsAllowedOnState(int stateId) const;
    // For logs.
    std::string ToString() const;
};

// What applies to popups that are shown without options of their own.
class PopupOptionsLibrary {
public:
    // By class of the view: typeid(InboxPopupView).
    const PopupOptions& GetPopupSettings(std::type_index popupType) { return _options[popupType]; }
    void SetPopupSettings(std::type_index popupType, PopupOptions options) { _options[popupType] = std::move(options); }

private:
    std::map<std::type_index, PopupOptions> _options;
};

}  // namespace Foundation
