// Settings for when and how a popup is shown.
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

// How a popup is shown while another one is open. Regular: after the open popup has closed. OnTopHidePrevious:
// immediately, and the open popup is hidden in the meantime. OnTopShowPrevious: immediately, in front of the open
// popup.
enum class PopupDisplayMode { Regular = 1, OnTopHidePrevious = 2, OnTopShowPrevious = 4 };
BOOST_DESCRIBE_ENUM(PopupDisplayMode, Regular, OnTopHidePrevious, OnTopShowPrevious)

// Which popups a command closes, besides those on the screen. CloseIfActive: popups that wait for their turn, except
// those with the CloseReaction `None`. CloseIfActiveOrDetention: all popups that wait for their turn. Close: also those
// that wait for another application state.
enum class PopupCloseCommand { CloseIfActive, CloseIfActiveOrDetention, Close };
BOOST_DESCRIBE_ENUM(PopupCloseCommand, CloseIfActive, CloseIfActiveOrDetention, Close)

// What CloseIfActive does to a popup that waits for its turn: `None` lets it wait for the next application state,
// `ForceCloseWhenMyState` closes it.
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

    // The application states in which the popup may be shown, each with an optional condition. Empty for all states.
    std::vector<StateChecker> AllowedStates;
    std::string OverrideSortingLayerName;
    // Music that plays while the popup is open.
    std::string PopupMusic;
    bool AllowedClosingByHotkey = true;
    bool IsBlockerTransparent = false;
    bool CloseOnBlockerClick = true;
    bool CreateBlocker = true;
    // Whether the popup waits while the player is busy, for example while bingo cards are in play, or while the prizes
    // of a round are shown. Set this for popups that open by themselves.
    bool WaitsWhileBusy = false;
    // If several popups wait, the one with the highest priority is shown first.
    std::int16_t Priority = 0;
    PopupCloseReaction CloseReaction = PopupCloseReaction::ForceCloseWhenMyState;
    // Keeps the view inactive until OnPostLoadAssets has finished. Without this, the view is active at that time, but
    // invisible.
    bool HideViewBeforeLoadCompleted = false;
    // The value of CurrentStateNumber() when these options were created. A `Checker` can compare it with the current
    // value, so that the popup isn't shown after the application has entered another state.
    int CreatedOnStateNumber = CurrentStateNumber();

    static int CurrentStateNumber();

    bool IsAllowedOnState(int stateId) const;
    // Returns a description for logs.
    std::string ToString() const;
};

// The default options of popups. PopupService uses them if a popup is requested without any options.
class PopupOptionsLibrary {
public:
    // Returns the options for a class of views: GetPopupSettings(typeid(InboxPopupView)).
    const PopupOptions& GetPopupSettings(std::type_index popupType) { return _options[popupType]; }
    void SetPopupSettings(std::type_index popupType, PopupOptions options) { _options[popupType] = std::move(options); }

private:
    std::map<std::type_index, PopupOptions> _options;
};

}  // namespace Foundation
