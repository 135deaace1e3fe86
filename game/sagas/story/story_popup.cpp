/*
 * Joins a stop's jigsaw to a book whose text grows with the player's pieces. The texts are fetched
 * for the whole story before the popup opens, so the arrows can move between stops without asking
 * the server. ShowEpisode then sets the titles, the arrows and the jigsaw, and ShowParagraphs puts
 * the text together from the stored descriptions. OnViewLoaded has to run before both, because it
 * creates the book that ShowParagraphs fills.
 */
#include "game/sagas/story/story_popup.h"

#include <algorithm>

#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/collection.h"
#include "game/collections/collection_type_controller.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/stops.h"
#include "game/sagas/story/book.h"
#include "stage/core/stage.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"
#include "stage/system/text.h"
#include "stage/widgets/double_tap.h"

namespace Engine {

class StoryPopupView final : public BasePopupView<StoryPopupData> {
public:
    stage::Ref<stage::Text> _storyText, _episodeText;
    stage::Ref<stage::RectTransform> _place;
    stage::Ref<BookView> _bookView;
    // The text below the jigsaw, which says how many parts are missing.
    stage::Ref<stage::Text> _missingText;

    // Names each arrow after the stop to which it leads. Null hides the arrow.
    void ShowNeighbours(const SagaEpisode* previous, const SagaEpisode* next) {
        const auto show = [](const stage::Ref<ExtendedButton>& button, const SagaEpisode* episode) {
            button->GetObject().SetActive(episode != nullptr);
            if (episode) button->SetButtonText(episode->Name);
        };
        show(_lArrowBtn, previous);
        show(_rArrowBtn, next);
    }
    const stage::Ref<ExtendedButton>& LeftArrow() const { return _lArrowBtn; }
    const stage::Ref<ExtendedButton>& RightArrow() const { return _rArrowBtn; }

private:
    stage::Ref<ExtendedButton> _lArrowBtn, _rArrowBtn;

    STAGE_DESCRIBE(StoryPopupView, (BasePopupView<StoryPopupData>), _storyText, _episodeText, _place, _bookView,
        _missingText, _lArrowBtn, _rArrowBtn)
};

REGISTER_SCREEN(StoryPopupView, StoryPopupController);

// The index must be within Levels. Go doesn't check this itself: it relies on ShowNeighbours,
// which hides an arrow that has no stop to lead to.
const SagaEpisode& StoryPopupController::Episode() const {
    return Data()->Story->Levels[static_cast<std::size_t>(Data()->SelectedEpisodeIndex)];
}

// Compares addresses, not contents, so the lambda has to take each stop by reference. In a story
// with five stops, the result is 2 if the player is at the third, and 4 if the current stop isn't
// in this story or is null.
int StoryPopupController::LastEpisodeIndex() const {
    const auto& levels = Data()->Story->Levels;
    const SagaEpisode* const current = GetFeature<SagaFeature>()->TryGetCurrentEpisode(*Data()->SagaTrack);
    const auto here = std::ranges::find_if(levels, [&](const SagaEpisode& stop) { return &stop == current; });
    return static_cast<int>(here == levels.end() ? levels.size() - 1 : here - levels.begin());
}

void StoryPopupController::OnPreLoadAssets(ResultCallback onComplete) {
    if (!Data()->SagaTrack->Collection)
        return onComplete(Result<>::Failure("the popup can't open: this story's track has no collection"));
    FetchParagraphs(std::move(onComplete));
}

// Reports success even if the request fails. The popup then still opens, the descriptions from an
// earlier fetch stay, and pieces without a description are shown as missing parts.
void StoryPopupController::FetchParagraphs(ResultCallback onComplete) {
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    std::vector<int> owned;
    for (const SagaEpisode& episode : Data()->Story->Levels)
        for (const auto* const piece : JigsawOf(episode, *GetFeatureResolver())->Set())
            if (collectibles->UserCollectibles()[piece->Id] > 0) owned.push_back(piece->Id);
    collectibles->GetCollectibleDescriptions(
        owned, WhileAlive([this, onComplete = std::move(onComplete)](const auto& descriptions) {
            if (descriptions.Success()) _collectibleDescriptions = descriptions.Data();
            onComplete({});
        }));
}

void StoryPopupController::OnViewLoaded() {
    _book = Create<BookController>(BookData(), *View()->_bookView);
    Keep(View()->LeftArrow()->OnClick.Subscribe([this] { Go(-1); }));
    Keep(View()->RightArrow()->OnClick.Subscribe([this] { Go(1); }));
}

// Does nothing while the jigsaw is moving. `_set` exists by the time an arrow can be used, because
// ShowEpisode creates it when the popup loads.
void StoryPopupController::Go(int stops) {
    if (_set->IsMoving()) return;
    Data()->SelectedEpisodeIndex += stops;
    // Ignore the second press of a double tap: the arrows lead to other stops now.
    stage::Get<stage::DoubleTap>().NoteNewFront();
    ShowEpisode();
}

void StoryPopupController::ShowEpisode(ResultCallback onReady) {
    const auto view = View();
    const auto& levels = Data()->Story->Levels;
    const int shown = Data()->SelectedEpisodeIndex;
    view->_storyText->SetText(stage::ToUpper(Data()->Story->Name));
    view->_episodeText->SetText(stage::ToUpper(Episode().Name));
    view->ShowNeighbours(shown > 0 ? &levels[static_cast<std::size_t>(shown - 1)] : nullptr,
        shown < LastEpisodeIndex() ? &levels[static_cast<std::size_t>(shown + 1)] : nullptr);
    // The jigsaw is created once and then reused for other stops by changing its tier. That is
    // also why the subscription below belongs to the first call: made at each stop, it would fetch
    // the texts several times after one trade.
    if (_set) {
        _set->Data()->Tier = Episode().RollingGroup;
        _set->UpdateView();
        if (onReady) onReady({});
    } else {
        _set = ShowSet(
            *this, *view->_place, JigsawOf(Episode(), *GetFeatureResolver()), std::move(onReady), "JigsawAlone");
        // Update the text after a trade: with a new piece, the player also gets a part of the story.
        Keep(_set->OnStopped.Subscribe([this] { FetchParagraphs([this](const Result<>&) { ShowParagraphs(); }); }));
    }
    ShowParagraphs();
}

void StoryPopupController::ShowParagraphs() {
    std::string story;
    int number = 0, missing = 0;
    for (const auto* const piece : JigsawOf(Episode(), *GetFeatureResolver())->Set()) {
        // Counts the missing pieces too, so a part keeps its number whatever the player has. With
        // three pieces of which only the second is missing, the text says PART 2, and `missing` is
        // 1.
        ++number;
        const auto told = _collectibleDescriptions.find(piece->Id);
        const bool isTold = told != _collectibleDescriptions.end();
        if (!isTold) ++missing;
        // The two spaces are the indent that BreakIntoPages keeps at the top of a page. It cuts at
        // plain spaces and line breaks, so the no-break spaces hold the notice and both of its
        // color tags together on one page.
        story += isTold ? "  " + told->second.Description + '\n'
                        : stage::Format("<color=#a68c73>MISSING\u00a0PART\u00a0{0}</color> \n", number);
    }
    View()->_missingText->SetText(missing == 0   ? "The whole story."
                                  : missing == 1 ? "One part still missing."
                                                 : std::to_string(missing) + " parts still missing.");
    // Injecting a text opens the book at its first page. Skip this if nothing has changed, or else
    // a trade that adds no part here would make the player lose the place.
    if (!_book->Data() || _book->Data()->Content != story)
        _book->InjectData(std::make_shared<BookData>(BookData{story}));
}

}  // namespace Engine
