#include "game/sagas/story/book.h"

#include "game/sagas/story/story_pages.h"

namespace Engine {

REGISTER_SCREEN(BookView, BookController);

std::vector<std::string> BookView::PagesOf(const std::string& story) const {
    const std::string shown = _text->GetText();
    const float height = _text->GetRect()->Size().y;
    auto pages = BreakIntoPages(story, [&](const std::string& page) {
        _text->SetText(page);
        return _text->PreferredHeight() <= height;
    });
    _text->SetText(shown);
    return pages;
}

void BookView::ShowPage(const std::string& words, std::size_t number, std::size_t count) {
    _text->SetText(words);
    _paginationText->SetText(count > 1 ? "Page " + std::to_string(number) + " of " + std::to_string(count) : "");
    _backBtn->GetObject().SetActive(number > 1);
    _nextBtn->GetObject().SetActive(number < count);
}

void BookController::OnViewLoaded() {
    Keep(View()->BackButton()->OnClick.Subscribe([this] { ShowPage(_currentPage - 1); }));
    Keep(View()->NextButton()->OnClick.Subscribe([this] { ShowPage(_currentPage + 1); }));
    Keep(View()->OnResized.Subscribe([this] { BreakIntoPages(); }));
}

void BookController::InjectData(std::shared_ptr<BookData> data) {
    BaseViewController::InjectData(std::move(data));
    _currentPage = 0;
    BreakIntoPages();
}

void BookController::BreakIntoPages() {
    if (!View() || !Data()) return;
    _pages = View()->PagesOf(Data()->Content);
    ShowPage(std::min(_currentPage, _pages.size() - 1));
}

void BookController::ShowPage(std::size_t page) {
    _currentPage = page;
    View()->ShowPage(_pages[page], page + 1, _pages.size());
}

}  // namespace Engine
