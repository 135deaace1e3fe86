// A text on paper, two pages at a time.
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
    // The phone was turned, and the paper is another one.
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
    // As many as fit; always two by two.
    std::vector<std::string> PagesOf(const std::string& story) const;
    // The first of them is the left one.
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
    // Opens at its first page.
    void InjectData(std::shared_ptr<BookData> data) override;

private:
    void OnViewLoaded() override;
    // Once, at the end of the frame: while his phone turns, the paper changes several times in one.
    void BreakAnew();
    void BreakIntoPages();
    void TurnTo(std::size_t left);
    // The left one of the two that hold his place.
    std::size_t LeftPage() const;
    std::size_t LettersBefore(std::size_t page) const;

    std::vector<std::string> _pages;
    // The middle of the two that he has turned to, in letters. Where his phone is turned, other pages hold it.
    std::size_t _place = 0;
    stage::Subscription _breaking;
};

}  // namespace Engine
