// What an input method composes before it writes it, as for scripts with more signs than a keyboard has keys.
#pragma once

#include <span>
#include <string>

union SDL_Event;

namespace stage {

class Input;

class InputMethod {
public:
    void Compose(const std::string& text, Input& input);
    void Write(const std::string& text, Input& input);
    // What is written from now on is new.
    void NoteKey() { _finished.clear(); }
    // An input method leaves some keys alone, such as Return, and first writes what it was composing. SDL tells that
    // after the key. What a key writes itself comes right behind it.
    void PutComposedBeforeKey(std::span<SDL_Event> events) const;
    // Whoever reads the text has taken it as it was.
    void Finish();
    // The player has turned to another window, and the input method forgets it.
    void Leave(Input& input);

private:
    std::string _composed;
    // Taken before the input method wrote it.
    std::string _finished;
};

}  // namespace stage
