/*
 * Splits a story into pages that fit the book and turns them two at a time. The page breaks depend
 * on the size of the left page, so the reading place is kept as a number of characters, not as a
 * page number. After a resize, the story is split anew, and the two pages around this place are
 * shown.
 */
#include "game/sagas/story/book.h"

#include "game/sagas/story/story_pages.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"

namespace Engine {

REGISTER_SCREEN(BookView, BookController);

STAGE_REGISTER(BookPageView);

std::vector<std::string> BookView::PagesOf(const std::string& story) const {
    const auto& text = _leftPage->Words();
    const std::string shown = text->GetText();
    const float height = text->GetRect()->Size().y;
    const auto fits = [&](const std::string& page) {
        text->SetText(page);
        return text->PreferredHeight() <= height;
    };
    auto pages = BreakIntoPages(story, fits);
    // ShowPages fills both pages and reads left + 1, so the number of pages has to be even.
    if (pages.size() % 2 == 1) pages.emplace_back();
    text->SetText(shown);
    return pages;
}

void BookView::ShowPages(const std::vector<std::string>& pages, std::size_t left) {
    _leftPage->Words()->SetText(pages[left]);
    _rightPage->Words()->SetText(pages[left + 1]);
    const bool isFirst = left == 0, isLast = left + 2 == pages.size();
    _leftNumber->SetText(stage::Format("{0}/{1}", left + 1, pages.size()));
    _rightNumber->SetText(stage::Format("{0}/{1}", left + 2, pages.size()));
    _backBtn->GetObject().SetActive(!isFirst);
    _nextBtn->GetObject().SetActive(!isLast);
}

void BookController::OnViewLoaded() {
    Keep(View()->BackButton()->OnClick.Subscribe([this] { TurnTo(LeftPage() - 2); }));
    Keep(View()->NextButton()->OnClick.Subscribe([this] { TurnTo(LeftPage() + 2); }));
    Keep(View()->LeftPage()->OnResized.Subscribe([this] { RepaginateLater(); }));
}

void BookController::RepaginateLater() {
    _repagination = stage::Get<stage::Loop>().At(stage::Phase::EndOfFrame).Subscribe([this] {
        // Ends the subscription, so that this runs once and not at the end of every frame.
        _repagination.End();
        BreakIntoPages();
    });
}

void BookController::InjectData(std::shared_ptr<BookData> data) {
    BaseViewController::InjectData(std::move(data));
    _place = 0;
    BreakIntoPages();
}

void BookController::BreakIntoPages() {
    if (!View() || !Data()) return;
    _pages = View()->PagesOf(Data()->Content);
    View()->ShowPages(_pages, LeftPage());
}

void BookController::TurnTo(std::size_t left) {
    // Keeps the middle of the two pages. With 100 characters a page, turning to index 2 gives (200
    // + 400) / 2 = 300. If a page then grows to 200 characters, the first two pages reach to 400,
    // and LeftPage returns 0.
    _place = (CharactersBefore(left) + CharactersBefore(left + 2)) / 2;
    View()->ShowPages(_pages, left);
}

std::size_t BookController::LeftPage() const {
    std::size_t left = 0;
    while (left + 2 < _pages.size() && CharactersBefore(left + 2) <= _place) left += 2;
    return left;
}

std::size_t BookController::CharactersBefore(std::size_t page) const {
    std::size_t letters = 0;
    for (std::size_t i = 0; i < page; ++i) letters += _pages[i].size();
    return letters;
}

}  // namespace Engine
