#pragma once

#include "game/profile/edit_profile_feature.h"

namespace Engine {

// Returns the message for a name that the server has refused. Null if the error isn't about the name.
inline const char* ProblemOfName(int errorCode) {
    switch (static_cast<ProfileError>(errorCode)) {
        case ProfileError::InvalidCharacters: return "Letters, numbers and spaces only.";
        case ProfileError::TooShort: return "At least three letters.";
        case ProfileError::TooLong: return "Up to sixteen letters.";
        case ProfileError::ProfaneWords: return "Another name, please.";
        default: return nullptr;
    }
}

}  // namespace Engine
