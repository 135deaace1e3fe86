// A text on paper, one page at a time.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/screen/text.h"

namespace Engine {

struct BookData {
    std::string Content;
};

class BookView final : public BaseView<BookData> {
public:
    // The phone was turned, and the paper is another one.
    stage::Event<> OnResized;

    std::vector<std::string> PagesOf(const std::string& story) const;
    void ShowPage(const std::string& words, std::size_t number, std::size_t count);

    const stage::Ref<ExtendedButton>& BackButton() const { return _backBtn; }
    const stage::Ref<ExtendedButton>& NextButton() const { return _nextBtn; }

private:
    void OnRectResized() override { OnResized.Raise(); }

    stage::Ref<stage::Text> _text, _paginationText;
    stage::Ref<ExtendedButton> _backBtn, _nextBtn;

    STAGE_DESCRIBE(BookView, (BaseView<BookData>), _text, _paginationText, _backBtn, _nextBtn)
};

class BookController final : public BaseViewController<BookView, BookData> {
public:
    // Opens at its first page.
    void InjectData(std::shared_ptr<BookData> data) override;

private:
    void OnViewLoaded() override;
    void BreakIntoPages();
    void ShowPage(std::size_t page);

    std::vector<std::string> _pages;
    std::size_t _currentPage = 0;
};

}  // namespace Engine
