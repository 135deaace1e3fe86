/*
 * Lists the assets folder on a separate thread and builds a map that leads to an asset's path from
 * either the whole path or the file name alone.
 */
#include "framework/assets/asset_paths.h"

#include "stage/assets/assets.h"
#include "stage/core/main_thread.h"
#include "stage/core/stage.h"

namespace Foundation {

AssetPaths::AssetPaths(stage::Stage& stage)
    : _paths(std::async(std::launch::async, [&assets = stage.Get<stage::Assets>()] {
          stage::NameThread("asset paths");
          std::map<std::string, std::string> paths;
          const auto folder = assets.ListFolder();
          for (const std::string& file : folder->FileNames()) {
              const std::string path = stage::AssetNameOf(file);
              paths.emplace(path, path);
              // A path without a slash is kept whole, as npos + 1 is 0. If two files share a name,
              // emplace keeps the first.
              paths.emplace(path.substr(path.rfind('/') + 1), path);
          }
          return paths;
      })) {}

}  // namespace Foundation
