/*
 * Declares the view behind the room's headline, which a controller fills with plain numbers and
 * strings, so nothing here depends on the round's data. Texts, colours and widgets are all fields,
 * and the macro at the end of the class lists them together. The button and the double achievement
 * parts are handed out by reference for the controller to work with directly.
 */
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class RoomHeadLineView final : public BaseView<> {
public:
    // Shows the time until the next round. `hasCards` is true if the player has cards for that round.
    void SetTimer(int seconds, bool hasCards);
    void SetBingoLeft(int bingosLeft);
    void SetCatchUp(int ballsLeft);
    void SetWaitingUsers();
    void SetRoomName(const std::string& name);
    void SetTotalCollectibles(int current, int total);
    void SetTier(const std::string& tier);
    void SetLogo(const std::shared_ptr<const stage::Sprite>& logo);

    const stage::Ref<ExtendedButton>& PuzzleButton() const { return _puzzleButton; }
    // Visible during a happy hour that doubles the prize for completing a set of souvenirs in this room.
    const stage::Ref<stage::RectTransform>& DoubleAchievementContainer() const { return doubleAchievementContainer; }
    const stage::Ref<TimerText>& DoubleAchievementTimer() const { return _doubleAchievementTimer; }

private:
    // Takes everything that differs between the headline's messages, so that they can share the
    // two texts _titleText and _valueText.
    void Show(const std::string& title, std::string value, stage::Color color);

    stage::Ref<stage::Text> _titleText, _valueText, _nameText, _totalCollectibles, _tier;
    stage::Ref<stage::Image> _logo;
    stage::Ref<ExtendedButton> _puzzleButton;
    // The message for waiting users has a title below but no colour of its own here.
    stage::Color _timerColor{1, 1, 1, 1}, _catchUpColor{1, 1, 1, 1}, _bingosLeftColor{1, 1, 1, 1};
    std::string _timerTitle = "GAME STARTS IN:", _ownTimerTitle = "YOUR ROUND STARTS IN:";
    std::string _bingoLeftTitle = "BINGOS LEFT:";
    std::string _catchUpTitle = "JOIN ROUND WITHIN:";
    std::string _waitingUsersTitle = "Waiting for users:";
    stage::Ref<stage::RectTransform> doubleAchievementContainer;
    stage::Ref<TimerText> _doubleAchievementTimer;

    // Names the fields by their identifiers, so a field that is renamed or removed above has to
    // change here too.
    STAGE_DESCRIBE(RoomHeadLineView, (BaseView<>), _titleText, _valueText, _nameText, _totalCollectibles, _tier, _logo,
        _puzzleButton, _timerColor, _catchUpColor, _bingosLeftColor, _timerTitle, _ownTimerTitle, _bingoLeftTitle,
        _catchUpTitle, _waitingUsersTitle, doubleAchievementContainer, _doubleAchievementTimer)
};

}  // namespace Engine
