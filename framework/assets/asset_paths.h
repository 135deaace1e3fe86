// Lists the files in the assets folder. With thousands of files this takes a while, so it is done on another thread.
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

    // The paths of all assets. They can be looked up by path or by file name. Screens have unique names, so callers
    // don't need to know their folders.
    const std::map<std::string, std::string>& All() const { return _paths.get(); }

private:
    std::shared_future<std::map<std::string, std::string>> _paths;
};

}  // namespace Foundation
