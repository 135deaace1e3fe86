#include "game/sagas/story/book.h"

#include "game/sagas/story/story_pages.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/system/format.h"

namespace Engine {

REGISTER_SCREEN(BookView, BookController);

STAGE_REGISTER(BookPageView);

namespace {

// The one that runs from the first page to the second begins there, if there is room.
void KeepParagraphWhole(const std::string& story, std::vector<std::string>& pages,
    const std::function<bool(const std::string& page)>& fits) {
    const std::size_t end = story.find(pages[0]) + pages[0].size(), begin = pages[0].rfind("\n\n");
    if (end >= story.size() || story[end] != ' ' || begin == std::string::npos) return;
    std::string second = pages[0].substr(begin + 2) + ' ' + pages[1];
    if (!fits(second)) return;
    pages[0].resize(begin);
    pages[1] = std::move(second);
}

}  // namespace

std::vector<std::string> BookView::PagesOf(const std::string& story) const {
    const auto& text = _leftPage->Words();
    const std::string shown = text->GetText();
    const float height = text->GetRect()->Size().y;
    const auto fits = [&](const std::string& page) {
        text->SetText(page);
        return text->PreferredHeight() <= height;
    };
    auto pages = BreakIntoPages(story, fits);
    if (pages.size() % 2 == 1) pages.emplace_back();
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    if (!isUpright && pages.size() == 2) KeepParagraphWhole(story, pages, fits);
    // One below the other they read as one, which has a gap between paragraphs.
    for (std::size_t i = 1; isUpright && i < pages.size(); i += 2) {
        const std::size_t end = story.find(pages[i - 1]) + pages[i - 1].size();
        if (end < story.size() && story[end] == '\n' && !fits(pages[i - 1] + "\n.")) pages[i].insert(0, "\n");
    }
    text->SetText(shown);
    return pages;
}

void BookView::ShowPages(const std::vector<std::string>& pages, std::size_t left) {
    _leftPage->Words()->SetText(pages[left]);
    _rightPage->Words()->SetText(pages[left + 1]);
    _line->SetActive(!pages[left + 1].empty());
    const bool isFirst = left == 0, isLast = left + 2 == pages.size();
    _paginationText->SetText(
        isFirst && isLast ? "" : stage::Format("Pages {0} and {1} of {2}", left + 1, left + 2, pages.size()));
    _backBtn->GetObject().SetActive(!isFirst);
    _nextBtn->GetObject().SetActive(!isLast);
}

void BookController::OnViewLoaded() {
    Keep(View()->BackButton()->OnClick.Subscribe([this] { ShowPages(_currentPage - 2); }));
    Keep(View()->NextButton()->OnClick.Subscribe([this] { ShowPages(_currentPage + 2); }));
    Keep(View()->LeftPage()->OnResized.Subscribe([this] { BreakIntoPages(); }));
}

void BookController::InjectData(std::shared_ptr<BookData> data) {
    BaseViewController::InjectData(std::move(data));
    _currentPage = 0;
    BreakIntoPages();
}

void BookController::BreakIntoPages() {
    if (!View() || !Data()) return;
    _pages = View()->PagesOf(Data()->Content);
    ShowPages(std::min(_currentPage, _pages.size() - 2));
}

void BookController::ShowPages(std::size_t left) {
    _currentPage = left;
    View()->ShowPages(_pages, left);
}

}  // namespace Engine
