// The actions that buttons can trigger. A button's template names the action, and a feature binds a function to it:
//
//     GetService<IActionService>()->BindAction(BingoActions::ShowInbox, [this](int tab, ResultCallback done) { … });
//
// While no function is bound to an action, its buttons do nothing.
#pragma once

#include "framework/engine.h"
#include "framework/ui/widgets/action_button.h"

namespace Engine {

// Don't change numbers or names: templates and messages from the server contain them. The notes beside some actions say
// which value a button passes to them.
enum class BingoActions {
    None = 0,
    GoToLobby = 10000,

    NavigateToUrl = 18000,  // with a URL, or a path such as "/home" on the game's server
    OpenAppStore = 18001,

    Logout = 19000,
    ReLoginAsFacebook = 19001,
    ReLoginAsApple = 19002,
    LogOutOfApple = 19003,

    ShowSettingsMenu = 20000,
    ShowDailyClaim = 20100,
    ShowRewardCalendar = 20200,
    ShowDefaultStore = 20300,  // with a ShopType
    ShowQuestPopup = 20400,
    ShowTournamentsPopup = 20500,
    ShowEditProfilePopup = 20600,
    ShowPassportPopup = 20700,
    ShowDauberSelectionPopup = 20800,
    showGaragePopup = 20900,
    showSupportPopup = 20910,
    ShowGlobalCollectionPopup = 21000,  // with the album's id
    ShowPiggyBankPopup = 21002,
    ShowLogOutConfirm = 21003,
    ShowMyChests = 21004,
    ShowInbox = 21100,  // with a tab
    ShowFriendsList = 21169,
    Invite = 21200,
    Claim = 21300,  // with ClaimData from an inbox message

    JoinRoom = 30000,  // with a room's id; GoToRoom does the same
    LeaveRoom = 30001,
    GoToRoom = 30100,
    GoToWheelOfFortuneLow = 30110,
    GoToWheelOfFortuneHigh = 30120,
    GoToContinent = 30200,  // with the continent's id
    GoToShop = 30300,       // with a shop's key
    GoToInvite = 30400,
    Close = 30500,
    GoToState = 30501,           // with the number of a view's state
    GoToSaga = 30600,            // with a saga's name, or "name^3" for its third track
    GoToLobbyContinent = 30601,  // with the continent's id; also works outside the lobby
    VideoPlayBegin = 30700,
    VideoPlayEnd = 30701,
    ToggleNotifications = 30800,  // with true or false
    UserDelete = 30900,
    ShowHighwayPassPopup = 31000,  // with true, also opens the popup that sells passes
    ShowCardMiniGamePopup = 31100,
};
BOOST_DESCRIBE_ENUM(BingoActions, None, GoToLobby, NavigateToUrl, OpenAppStore, Logout, ReLoginAsFacebook,
    ReLoginAsApple, LogOutOfApple, ShowSettingsMenu, ShowDailyClaim, ShowRewardCalendar, ShowDefaultStore,
    ShowQuestPopup, ShowTournamentsPopup, ShowEditProfilePopup, ShowPassportPopup, ShowDauberSelectionPopup,
    showGaragePopup, showSupportPopup, ShowGlobalCollectionPopup, ShowPiggyBankPopup, ShowLogOutConfirm, ShowMyChests,
    ShowInbox, ShowFriendsList, Invite, Claim, JoinRoom, LeaveRoom, GoToRoom, GoToWheelOfFortuneLow,
    GoToWheelOfFortuneHigh, GoToContinent, GoToShop, GoToInvite, Close, GoToState, GoToSaga, GoToLobbyContinent,
    VideoPlayBegin, VideoPlayEnd, ToggleNotifications, UserDelete, ShowHighwayPassPopup, ShowCardMiniGamePopup)

class BingoActionButton final : public ActionButton<BingoActions> {
public:
    // Runs only the button's own action, not the ones that follow it.
    void SimulateBtnPress() { SimulateButtonClick({}); }

    // For a button that starts or ends a video: reads the video's settings from another component of the same object.
    void OnStart() override;

    STAGE_DESCRIBE(BingoActionButton, (ActionButton<BingoActions>))
};

// Binds the actions that services carry out. Features bind their own.
void BindServiceActions(const ServiceResolver& services);

}  // namespace Engine
