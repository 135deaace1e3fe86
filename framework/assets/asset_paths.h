// What lies in the assets folder. To list thousands of files takes a while, so it is done beside whatever the game does
// first.
#pragma once

#include <future>
#include <map>
#include <string>

namespace stage {
class Stage;
}

namespace Foundation {

class AssetPaths {
public:
    explicit AssetPaths(stage::Stage& stage);

    // By path and by file name: screens have unique names, so that nobody has to know their folders.
    const std::map<std::string, std::string>& All() const { return _paths.get(); }

private:
    std::shared_future<std::map<std::string, std::string>> _paths;
};

}  // namespace Foundation
