#pragma once

#include "game/profile/edit_profile_feature.h"

namespace Engine {

// What the player reads below a name that was refused. Nothing for another error.
inline const char* ProblemOfName(int errorCode) {
    switch (static_cast<ProfileError>(errorCode)) {
        case ProfileError::InvalidCharacters: return "Letters, digits and spaces only.";
        case ProfileError::TooShort: return "Three letters at least.";
        case ProfileError::TooLong: return "Sixteen letters at most.";
        case ProfileError::ProfaneWords: return "Another name, please.";
        default: return nullptr;
    }
}

}  // namespace Engine
