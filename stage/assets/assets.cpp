#include "stage/assets/assets.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include "stage/assets/json_text.h"
#include "stage/assets/template.h"
#include "stage/assets/text_asset.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace stage {

namespace {

std::vector<const AssetLoader*>& Loaders() {
    static std::vector<const AssetLoader*> loaders;
    return loaders;
}

const AssetLoader loadTexts(TypeInfo::Of<TextAsset>(),
                            {".txt", ".json", ".bytes", ".csv", ".xml", ".html", ".md"},
                            [](const AssetFile& file) { return std::make_shared<TextAsset>(file.bytes); },
                            AssetLoader::Runs::AnyThread);

// A name that leads out of the folder names nothing.
bool IsInside(const std::string& name) {
    const std::filesystem::path path(name);
    return !name.empty() && path.is_relative() && std::find(path.begin(), path.end(), "..") == path.end();
}

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
    std::ifstream stream(path, std::ios::binary);
    if (!stream) return std::nullopt;
    std::ostringstream content;
    content << stream.rdbuf();
    return std::move(content).str();
}

std::string LastName(const std::string& name) { return name.substr(name.rfind('/') + 1); }

// A data file says its class itself, or is called like it.
const TypeInfo* ClassOf(const Json& json, const std::string& name, AssetContext& context) {
    if (json.is_object() && json.contains("class")) {
        const std::string className = json["class"].is_string() ? json["class"].get<std::string>() : json["class"].dump();
        const TypeInfo* type = TypeInfo::Find(className);
        if (!type || !type->IsAsset()) context.Report("there is no class of assets called " + className);
        return type;
    }
    const TypeInfo* type = TypeInfo::Find(LastName(name));
    return type && type->IsAsset() ? type : nullptr;
}

// When the file does not tell its class, it is of the one that was asked for by name.
std::shared_ptr<Asset> ReadData(const TypeInfo& wanted, bool isAskedByName, const AssetFile& file) {
    auto json = ParseJsonFile(file.bytes, file.FileName());
    if (!json) return nullptr;
    AssetContext context;
    const TypeInfo* type = ClassOf(*json, file.name, context);
    if (!type && isAskedByName && context.Problems().empty()) type = &wanted;
    auto asset = type ? type->MakeAsset() : nullptr;
    if (asset && !wanted.Fits(*asset)) return nullptr;
    if (asset) {
        if (json->is_object()) json->erase("class");
        type->Read(*json, dynamic_cast<void*>(asset.get()), context);
    }
    LogProblems(context, file.bytes, file.FileName());
    return asset;
}

std::shared_ptr<const Asset> FindPart(const Asset& asset, const TypeInfo& type, const std::string& name) {
    for (const auto& part : asset.SubAssets())
        if (part->AssetName() == name && type.Fits(*part)) return part;
    return nullptr;
}

// Says "loading" for as long as it lives.
class Mark {
public:
    Mark(std::vector<std::string>& marks, const std::string& name) : _marks(marks) { _marks.push_back(name); }
    ~Mark() { _marks.pop_back(); }
    Mark(const Mark&) = delete;

private:
    std::vector<std::string>& _marks;
};

}  // namespace

AssetLoader::AssetLoader(const TypeInfo& type, std::vector<std::string> endings, Make make, Runs runs)
    : _type(type), _endings(std::move(endings)), _make(std::move(make)), _runs(runs) {
    Loaders().push_back(this);
}

bool AssetLoader::Serves(const TypeInfo& type) const {
    if (&_type == &type) return true;
    // Every file is a text as well; only those who ask for one want it.
    return &_type != &TypeInfo::Of<TextAsset>() && (_type.Is(type.Type()) || &type == &TypeInfo::Of<Asset>());
}

Assets::Assets(Stage& stage) : _stage(stage) {}
Assets::~Assets() = default;

std::shared_ptr<const Asset> Assets::Load(const TypeInfo& type, const std::string& name) {
    if (const std::size_t colon = name.find(':'); colon != std::string::npos) {
        const auto main = Load(TypeInfo::Of<Asset>(), name.substr(0, colon));
        return main ? FindPart(*main, type, name.substr(colon + 1)) : nullptr;
    }
    return Load(type, name, true);
}

std::shared_ptr<const Asset> Assets::Load(const TypeInfo& type, const std::string& name, bool isAskedByName) {
    if (auto loaded = FindLoaded(type, name)) return loaded;
    if (!IsInside(name)) return nullptr;
    if (std::find(_loading.begin(), _loading.end(), name) != _loading.end()) {
        LogError("[Assets] " + name + " needs itself; it stays without");
        return nullptr;
    }
    const Mark loading(_loading, name);
    return Keep(Make(type, name, isAskedByName), name);
}

std::shared_ptr<Asset> Assets::Make(const TypeInfo& type, const std::string& name, bool isAskedByName) const {
    const auto read = [&](const std::string& ending) -> std::optional<AssetFile> {
        auto bytes = ReadFile(_stage.Options().assets / (name + ending));
        if (!bytes) return std::nullopt;
        return AssetFile{name, ending, std::move(*bytes)};
    };
    bool hasLoader = false;
    for (const AssetLoader* loader : Loaders()) {
        if (!loader->Serves(type)) continue;
        hasLoader |= &loader->_type == &type;
        for (const std::string& ending : loader->_endings) {
            const auto file = read(ending);
            if (!file) continue;
            if (auto asset = loader->_make(*file)) return asset;
        }
    }
    if (hasLoader) return nullptr;
    const auto file = read(".json");
    return file ? ReadData(type, isAskedByName, *file) : nullptr;
}

std::shared_ptr<const Asset> Assets::FindLoaded(const TypeInfo& type, const std::string& name) const {
    const auto found = _loaded.find(name);
    if (found == _loaded.end()) return nullptr;
    for (const auto& asset : found->second)
        if (type.Fits(*asset)) return asset;
    return nullptr;
}

std::shared_ptr<const Asset> Assets::Keep(std::shared_ptr<Asset> asset, const std::string& name) {
    if (!asset) return nullptr;
    asset->SetAssetName(name);
    _loaded[name].push_back(asset);
    return asset;
}

void Assets::LoadLater(const TypeInfo& type, const std::string& name,
                       std::function<void(std::shared_ptr<const Asset>)> done) {
    _stage.Get<Loop>().Post([this, &type, name, done = std::move(done)] { done(Load(type, name)); });
}

std::vector<std::shared_ptr<const Asset>> Assets::LoadAll(const TypeInfo& type, const std::string& folder) {
    namespace fs = std::filesystem;
    const fs::path& top = _stage.Options().assets;
    std::set<std::string> names;
    std::error_code none;
    for (fs::recursive_directory_iterator entry(top / folder, none), end; entry != end; entry.increment(none))
        if (entry->is_regular_file(none)) names.insert(entry->path().lexically_relative(top).replace_extension().generic_string());
    std::vector<std::shared_ptr<const Asset>> result;
    for (const std::string& name : names)
        if (auto asset = Load(type, name, false)) result.push_back(std::move(asset));
    return result;
}

void Assets::UnloadUnused() {
    // What an asset held may be unused once it is gone.
    for (bool isDone = false; !isDone;) {
        isDone = true;
        for (auto& [name, assets] : _loaded)
            if (std::erase_if(assets, [](const auto& asset) { return asset.use_count() == 1; }) > 0) isDone = false;
    }
    std::erase_if(_loaded, [](const auto& entry) { return entry.second.empty(); });
}

std::shared_ptr<const Asset> AssetContext::FindAsset(const TypeInfo& type, const std::string& name) {
    return Get<Assets>().Load(type, name);
}

}  // namespace stage
