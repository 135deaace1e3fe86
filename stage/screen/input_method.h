// Handles text that an input method composes before writing it. Chinese needs this, for example, because it has more
// characters than a keyboard has keys.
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
    // Call this when a key is pressed. Text that the input method writes after a key is new, so Write must not ignore
    // it.
    void NoteKey() { _finished.clear(); }
    // Corrects the order of events when a key such as Return ends composing. The input method writes the composed text
    // before it passes on the key, but SDL reports the key first. Text that the key itself writes stays after the key.
    void PutComposedBeforeKey(std::span<SDL_Event> events) const;
    // Ends composing. The text field keeps the text as it is.
    void Finish();
    // Called when the player switches to another window. The input method then forgets the text that it was composing,
    // so this function writes that text into the field.
    void Leave(Input& input);

private:
    std::string _composed;
    // The text that Finish or Leave has left in the field. Some input methods write it again afterwards. Write then
    // ignores it, so that it doesn't appear twice.
    std::string _finished;
};

}  // namespace stage
