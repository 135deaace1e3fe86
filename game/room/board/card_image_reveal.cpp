/*
 * Runs a card whose squares hide pictures. Each shape that the compound pattern has on this card
 * gets its own copy of a template image, which is placed over its squares once the board has
 * appeared. Daubs and redraws then switch the copy between idle, partial and full reveal. The
 * pictures point into the pattern's data, so the controller holds on to the pattern.
 */
#include "game/room/board/card_image_reveal.h"

#include <algorithm>

#include "framework/core/mono_service.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/find_in_room.h"
#include "game/room/play/bingo_alerts.h"
#include "game/round/bingo_feature.h"

namespace Engine {

STAGE_REGISTER(ImageRevealView);
STAGE_REGISTER(CardImageRevealComponent);

// A repeated state is ignored, so a second daub on a picture that is still partial doesn't start
// the partial reveal again. The event doesn't need an animator.
void ImageRevealView::Animate(AnimState state, const std::string& trigger, stage::WiredEvent<>& event) {
    if (_currentState == state) return;
    _currentState = state;
    if (_animator) _animator->SetTrigger(trigger);
    event.Raise();
}

void ImageRevealView::StopAnimations() {
    if (_animator) _animator->SetTrigger(_stopAnimationTrigger);
    _stopAnimationEvent.Raise();
}

void CardImageRevealController::OnViewLoaded() {
    _compoundPattern = GetFeature<BingoFeature>()->Pattern<CompoundPattern>();
    // The images must exist before the base class loads, since any override that it calls may read
    // the list.
    CreatePictures();
    CardController::OnViewLoaded();
    const auto board = FindInRoom<BoardController>(*this);
    if (board && board->View()->HasTransitions())
        Keep(board->View()->OnTransitionInComplete.Subscribe([this] { OnBoardShown(); }));
    else
        GetMonoService()->WaitForLateUpdateFrames(
            Component().LayoutFramesDelay(), WhileAlive([this] { OnBoardShown(); }));
}

const CardImageRevealComponent& CardImageRevealController::Component() const {
    return *View()->GetObject().Find<CardImageRevealComponent>();
}

void CardImageRevealController::CreatePictures() {
    const auto card = _compoundPattern->Cards().find(Data()->CardPosition);
    if (card == _compoundPattern->Cards().end()) return;
    for (const auto& [groupId, group] : card->second)
        for (const auto& original : Component().ImageRevealViews()) {
            // The first original with the group's id serves all shapes of the group: two instances
            // give two copies.
            if (original->GroupId() != groupId) continue;
            for (const auto& [instanceId, instance] : group.Instances) {
                auto& copy = original->GetObject().Clone(&Component().ImageRectContainer()->GetObject());
                copy.Hide();
                _pictures.push_back({&group, &instance, copy.Find<ImageRevealView>()});
            }
            break;
        }
}

void CardImageRevealController::AttachToContainer(const Picture& picture) const {
    const auto& container = picture.Shape->Achieved ? Component().WholeContainer() : Component().ImageRectContainer();
    if (container) picture.View->GetObject().SetParent(&container->GetObject(), stage::Reparent::KeepLocal);
}

void CardImageRevealController::OnBoardShown() {
    for (const Picture& picture : _pictures) {
        // The image goes to the average of its squares' places: squares at (0, 0) and (2, 0) put
        // it at (1, 0). A shape needs at least one position, because the sum is divided by their
        // number.
        stage::Vector3 sum;
        for (const int position : picture.Shape->Positions)
            sum += GetSquare(position)->View()->GetTransform().Position();
        const auto count = static_cast<float>(picture.Shape->Positions.size());
        picture.View->GetObject().Show();
        picture.View->GetTransform().SetPosition({sum.x / count, sum.y / count, 0});
        // A daub or redraw may have set a state before the board appeared, and idle must not
        // replace it.
        if (picture.View->CurrentState() == ImageRevealView::AnimState::NoState) picture.View->AnimateIdle();
    }
}

void CardImageRevealController::AddBingoAlertOptionalControllers() {
    std::vector<stage::Ref<ImageRevealView>> views;
    for (const Picture& picture : _pictures) views.push_back(picture.View);
    AddBingoAlert<BingoAlertImageRevealController>(std::move(views));
}

void CardImageRevealController::ShowDaubed(SquareController& square, bool) {
    const int position = square.Position();
    square.View()->SetEmpty();
    SetCardEmptyViews(position);
    // Must come before the loop, which picks container and animation by Achieved. For a shape on 3
    // and 4, a daub on 3 gives a partial reveal, and one on 4 then the full one.
    _compoundPattern->CheckAllGroups(*Data());
    for (const Picture& picture : _pictures) {
        if (std::ranges::find(picture.Shape->Positions, position) == picture.Shape->Positions.end()) continue;
        AttachToContainer(picture);
        picture.Shape->Achieved ? picture.View->AnimateReveal() : picture.View->AnimatePartialReveal();
    }
}

// Hides a partly revealed image again if a shuffle has left it without a daubed square.
void CardImageRevealController::Redraw() {
    CardController::Redraw();
    const SquareSet daubed = Data()->DaubedSquares();
    for (const Picture& picture : _pictures) {
        // One daubed square is enough to leave the image as it is.
        if (std::ranges::any_of(picture.Shape->Positions, [&](int place) { return daubed & SquareBit(place); }))
            continue;
        AttachToContainer(picture);
        picture.View->AnimateIdle();
    }
}

void CardImageRevealController::AnimateBingoReady() {
    CardController::AnimateBingoReady();
    // A complete image doesn't join in while its group as a whole isn't achieved.
    for (const Picture& picture : _pictures)
        if (picture.Group->Achieved() && picture.Shape->Achieved) picture.View->AnimateBingo();
}

}  // namespace Engine
