/*
 * Prepares a player's text for a label: plain escaping without an atlas, otherwise emojis become
 * letters, then pictures.
 */
#include "framework/ui/chat/chat_message.h"

#include "stage/screen/emoji_letters.h"

namespace Foundation {

STAGE_REGISTER(BaseChatMessageView);

std::string BaseChatMessageView::EscapeChatText(std::string_view text) const {
    if (!_emojis) return stage::EscapeRichText(text);
    return stage::EmojisToPictures(stage::EmojisToLetters(text, *_emojis), *_emojis);
}

}  // namespace Foundation
