#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/round/balls_line_feature.h"
#include "stage/motion/animator.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

// The state of a number: not called yet, called, or one of the player's lucky numbers.
enum class BallBoardItemType { Usual, Appeared, LNumbers };

struct BallBoardItemConfig {
    stage::Color BgColor{0.2f, 0.07f, 0.42f, 1};
    stage::Color TextColor{1, 1, 1, 0.6f};
    STAGE_DESCRIBE(BallBoardItemConfig, (), BgColor, TextColor)
};

struct BallBoardThemeItemConfig {
    std::string ThemeName;
    BallBoardItemConfig UsualConfig, LuckyNumbersConfig;
    // The looks of called numbers, one for each column, in the colours of the balls.
    std::vector<BallBoardItemConfig> AppearedConfig;
    STAGE_DESCRIBE(BallBoardThemeItemConfig, (), ThemeName, UsualConfig, LuckyNumbersConfig, AppearedConfig)
};

class BallBoardItemView final : public BaseView<> {
public:
    BallBoardItemType Type() const { return _type; }
    void SetType(BallBoardItemType type);
    void SetNumber(int number);
    void SetTheme(const BallBoardThemeItemConfig& theme);

private:
    void SetColor();

    stage::Ref<stage::Text> _text;
    stage::Ref<stage::Image> _bg;
    BallBoardItemType _type = BallBoardItemType::Usual;
    std::size_t _column = 0;
    const BallBoardThemeItemConfig* _theme = nullptr;
    STAGE_DESCRIBE(BallBoardItemView, (BaseView<>), _text, _bg)
};

class BallBoardView final : public BaseView<> {
public:
    // Creates the 75 labels.
    void SetNumbers();
    // Uses the first theme if the name is unknown.
    void SetRoomTheme(const std::string& theme);
    void MarkBall(const BallData& ball, bool replaceLucky);
    void SetLNumber(int number);
    void HideAppearedBallLabels();
    void StopTitleAnim();

private:
    BallBoardItemView* LabelOf(int number) const;

    std::vector<BallBoardThemeItemConfig> _colorConfigs;
    // The parents of the labels, one for each column.
    std::vector<stage::Ref<stage::Object>> _columns;
    stage::Ref<BallBoardItemView> _label;
    stage::Ref<stage::Animator> _animator;
    // The triggers that animate a new ball, one for each column.
    std::vector<std::string> _ballTriggers;
    std::string _idleTrigger = "Idle";

    std::vector<stage::Ref<BallBoardItemView>> _labels;

    STAGE_DESCRIBE(BallBoardView, (BaseView<>), _colorConfigs, _columns, _label, _animator, _ballTriggers, _idleTrigger)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::BallBoardView);

}  // namespace stage
