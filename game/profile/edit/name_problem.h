#pragma once

#include "game/profile/edit_profile_feature.h"

namespace Engine {

// Returns the message for a name that the server has refused. Null if the error isn't about the name.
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
