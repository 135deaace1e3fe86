// Cards with hidden images. The first daub on an image reveals it partly, the last one completely.
#pragma once

#include <string>
#include <vector>

#include "game/room/board/card_controller.h"
#include "game/round/patterns/compound_pattern.h"

namespace Engine {

class ImageRevealView final : public BaseView<> {
public:
    enum class AnimState { NoState, Idle, PartialReveal, Reveal, Bingo };

    const std::string& GroupId() const { return _groupId; }
    AnimState CurrentState() const { return _currentState; }

    void AnimateIdle() { Animate(AnimState::Idle, _idleTrigger, _idleEvent); }
    void AnimatePartialReveal() { Animate(AnimState::PartialReveal, _partilaRevealTrigger, _partilaRevealEvent); }
    void AnimateReveal() { Animate(AnimState::Reveal, _revealTrigger, _revealEvent); }
    void AnimateBingo() { Animate(AnimState::Bingo, _bingoTrigger, _bingoEvent); }
    void StopAnimations();
    void AnimateBingoAlert() { _bingoAnimEvent.Raise(); }

private:
    void Animate(AnimState state, const std::string& trigger, stage::WiredEvent<>& event);

    std::string _groupId;
    std::string _revealTrigger, _partilaRevealTrigger, _bingoTrigger, _idleTrigger, _stopAnimationTrigger;
    stage::WiredEvent<> _revealEvent, _partilaRevealEvent, _bingoEvent, _idleEvent, _stopAnimationEvent,
        _bingoAnimEvent;
    stage::Ref<stage::Animator> _animator;
    AnimState _currentState = AnimState::NoState;

    STAGE_DESCRIBE(ImageRevealView, (BaseView<>), _groupId, _revealTrigger, _partilaRevealTrigger, _bingoTrigger,
        _idleTrigger, _stopAnimationTrigger, _revealEvent, _partilaRevealEvent, _bingoEvent, _idleEvent,
        _stopAnimationEvent, _bingoAnimEvent, _animator)
};

// The hidden images in the card's template, and their parents.
class CardImageRevealComponent final : public BaseView<> {
public:
    // The originals of the images, one for each kind. The card shows a copy for each hidden image.
    const std::vector<stage::Ref<ImageRevealView>>& ImageRevealViews() const { return _imageRevealViews; }
    const stage::Ref<stage::RectTransform>& ImageRectContainer() const { return _imageRectContainer; }
    // The parent of images that are complete.
    const stage::Ref<stage::RectTransform>& WholeContainer() const { return _wholeContainer; }
    int LayoutFramesDelay() const { return _layoutFramesDelay; }

private:
    std::vector<stage::Ref<ImageRevealView>> _imageRevealViews;
    stage::Ref<stage::RectTransform> _imageRectContainer, _wholeContainer;
    int _layoutFramesDelay = 1;

    STAGE_DESCRIBE(CardImageRevealComponent, (BaseView<>), _imageRevealViews, _imageRectContainer, _wholeContainer,
        _layoutFramesDelay)
};

class CardImageRevealController final : public CardController {
public:
    using CardController::Redraw;
    void Redraw() override;
    void AnimateBingoReady() override;

private:
    struct Picture {
        const CompoundPatternGroup* Group;
        const CompoundPatternGroupInstance* Shape;
        stage::Ref<ImageRevealView> View;
    };

    void OnViewLoaded() override;
    void AddBingoAlertOptionalControllers() override;
    void ShowDaubed(SquareController& square, bool moves) override;
    const CardImageRevealComponent& Component() const;
    void CreatePictures();
    void AttachToContainer(const Picture& picture) const;
    // Places the images. Called when the board has appeared, because the squares only have their final places then.
    void OnBoardShown();

    std::shared_ptr<CompoundPattern> _compoundPattern;
    // All hidden images on this card.
    std::vector<Picture> _pictures;
};

}  // namespace Engine
