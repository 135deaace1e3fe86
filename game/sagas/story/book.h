// A book that shows two pages of a text at a time.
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

class BookPageView final : public BaseView<> {
public:
    // Raised when the size of the page has changed, for example because the screen was rotated.
    stage::Event<> OnResized;

    const stage::Ref<stage::Text>& Words() const { return _text; }

private:
    void OnRectResized() override { OnResized.Raise(); }

    stage::Ref<stage::Text> _text;
    STAGE_DESCRIBE(BookPageView, (BaseView<>), _text)
};

// Two pages, side by side or one below the other, which turn together.
class BookView final : public BaseView<BookData> {
public:
    // Breaks a story into pages, always an even number of them.
    std::vector<std::string> PagesOf(const std::string& story) const;
    // Shows the page with the index `left`, and the next page beside it.
    void ShowPages(const std::vector<std::string>& pages, std::size_t left);

    const stage::Ref<BookPageView>& LeftPage() const { return _leftPage; }
    const stage::Ref<ExtendedButton>& BackButton() const { return _backBtn; }
    const stage::Ref<ExtendedButton>& NextButton() const { return _nextBtn; }

private:
    stage::Ref<BookPageView> _leftPage, _rightPage;
    stage::Ref<stage::Text> _leftNumber, _rightNumber;
    stage::Ref<ExtendedButton> _backBtn, _nextBtn;

    STAGE_DESCRIBE(BookView, (BaseView<BookData>), _leftPage, _rightPage, _leftNumber, _rightNumber, _backBtn, _nextBtn)
};

class BookController final : public BaseViewController<BookView, BookData> {
public:
    // Opens a text at its first page.
    void InjectData(std::shared_ptr<BookData> data) override;

private:
    void OnViewLoaded() override;
    // Breaks the text into pages again at the end of the frame. While the screen turns, the page may change its size
    // several times in a frame, but breaking the text once is enough.
    void RepaginateLater();
    void BreakIntoPages();
    void TurnTo(std::size_t left);
    // Returns the index of the left page of the two pages that contain _place.
    std::size_t LeftPage() const;
    std::size_t CharactersBefore(std::size_t page) const;

    std::vector<std::string> _pages;
    // Where the player is reading: the number of characters before the middle of the two open pages. Used to find the
    // right pages when the screen was turned and the text is divided differently.
    std::size_t _place = 0;
    stage::Subscription _repagination;
};

}  // namespace Engine
