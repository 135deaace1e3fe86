/*
 * Keeps text that is being composed apart from text that is final, so that the field doesn't get
 * it twice. Compose shows a draft, and Write replaces it with the result. If Finish or Leave ends
 * composing early, the draft moves from _composed to _finished, where Write looks for repeats.
 */
#include "stage/screen/input_method.h"

#include <algorithm>
#include <utility>

#include <SDL.h>

#include "stage/widgets/input.h"

namespace stage {

void InputMethod::Compose(const std::string& text, Input& input) {
    _composed = text;
    if (!text.empty()) _finished.clear();
    input.FeedText(text, true);
}

void InputMethod::Write(const std::string& text, Input& input) {
    _composed.clear();
    // After Finish or Leave, some input methods write the same text again, sometimes in several parts. Ignore each
    // part.
    if (_finished.starts_with(text)) return void(_finished.erase(0, text.size()));
    _finished.clear();
    input.FeedText(text);
}

void InputMethod::PutComposedBeforeKey(std::span<SDL_Event> events) const {
    if (_composed.empty() || events.front().type != SDL_KEYDOWN) return;
    // Text right after a key-down counts as the key's own, unless it equals _composed.
    const auto written = std::ranges::adjacent_find(events, [this](const SDL_Event& before, const SDL_Event& event) {
        return event.type == SDL_TEXTINPUT && (before.type != SDL_KEYDOWN || event.text.text == _composed);
    });
    // Moves only the text to the front: key, text becomes text, key.
    if (written != events.end()) std::rotate(events.begin(), written + 1, written + 2);
}

void InputMethod::Finish() {
    if (_composed.empty()) return;
    _finished = std::exchange(_composed, "");
    SDL_StopTextInput();
    SDL_StartTextInput();
}

void InputMethod::Leave(Input& input) {
    if (!_composed.empty()) input.FeedText(_composed);
    _finished = std::exchange(_composed, "");
}

}  // namespace stage
