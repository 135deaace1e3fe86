// Images for the drawers. Each image is in one drawer at most, as long as there are more images than drawers.
#pragma once

#include <algorithm>
#include <vector>

#include "game/minigames/memory/memory_cell.h"

namespace Engine {

class SkinCollection {
public:
    // Numbers the images from 0, and shuffles them.
    explicit SkinCollection(int count = 0) {
        for (int skin = 0; skin < count; ++skin) _availableSkins.push_back(skin);
        Shuffle(_availableSkins);
    }

    // An image that isn't in any drawer. 0 if there is none left.
    int GetNewSkin() {
        if (_availableSkins.empty()) return 0;
        _outcomeSkins.push_back(_availableSkins.back());
        _availableSkins.pop_back();
        return _outcomeSkins.back();
    }
    // An image that is in a drawer. It differs from `avoided` if possible.
    int GetAnyUsingSkin(int avoided) const {
        std::vector<int> others = _outcomeSkins;
        std::erase(others, avoided);
        if (others.empty()) return avoided;
        Shuffle(others);
        return others.front();
    }
    // Takes the image out of its drawer. GetNewSkin returns it the next time.
    void ReturnSkin(int skin) {
        if (std::erase(_outcomeSkins, skin) > 0) _availableSkins.push_back(skin);
    }

private:
    std::vector<int> _availableSkins, _outcomeSkins;
};

}  // namespace Engine
