#include "stage/assets/assets.h"

#include <deque>
#include <mutex>
#include <set>
#include <sstream>
#include <unordered_set>

#include <boost/algorithm/string/split.hpp>

#include "stage/assets/json_text.h"
#include "stage/assets/template.h"
#include "stage/assets/text_asset.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/main_thread.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/screen/texture.h"
#include "stage/system/files.h"

namespace stage {

namespace {

constexpr int FramesBetweenReleases = 180;

// All loaders. They are registered before main, and may then be read from any thread.
std::vector<const AssetLoader*>& Loaders() {
    static std::vector<const AssetLoader*> loaders;
    return loaders;
}

const AssetLoader loadTexts(
    TypeInfo::Of<TextAsset>(), {".txt", ".json", ".bytes", ".csv", ".xml", ".html", ".md"},
    [](const AssetFile& file) { return std::make_shared<TextAsset>(file.bytes); }, AssetLoader::Runs::AnyThread);

// Whether a name stays inside the assets folder. Other names are refused.
bool IsInside(const std::string& name) {
    const std::filesystem::path path(name);
    return !name.empty() && path.is_relative() && std::find(path.begin(), path.end(), "..") == path.end();
}

// Returns the class that a data file names in "class", or else the class that has the same name as the file.
const TypeInfo* ClassOf(const Json& json, const std::string& name, AssetContext& context) {
    if (json.is_object() && json.contains("class")) {
        const std::string className =
            json["class"].is_string() ? json["class"].get<std::string>() : json["class"].dump();
        const TypeInfo* type = TypeInfo::Find(className);
        if (!type || !type->IsAsset())
            context.Report(AmbiguityOf(className).value_or("there is no class of assets called " + className));
        return type;
    }
    const TypeInfo* type = TypeInfo::Find(name.substr(name.rfind('/') + 1));
    return type && type->IsAsset() ? type : nullptr;
}

// Reads a data asset. If neither the file's content nor its name says the class, it is read as the wanted class.
std::shared_ptr<Asset> ReadData(const TypeInfo& wanted, const AssetFile& file) {
    auto json = ParseJsonFile(file.bytes, file.FileName());
    if (!json) return nullptr;
    AssetContext context;
    const TypeInfo* type = ClassOf(*json, file.name, context);
    if (!type && context.Problems().empty()) type = &wanted;
    auto asset = type ? type->MakeAsset() : nullptr;
    if (asset && !wanted.Fits(*asset)) return nullptr;
    if (asset) {
        if (json->is_object()) json->erase("class");
        type->Read(*json, dynamic_cast<void*>(asset.get()), context);
    }
    LogProblems(context, file.bytes, file.FileName());
    return asset;
}

// Collects the names of all fields that refer to pictures, in this class and in the classes of its fields.
void AddPictureFields(const TypeInfo& type, std::set<std::string_view>& fields) {
    for (const FieldInfo& field : type.Fields()) {
        const ValueType* value = &field.Type();
        while (value->Element()) value = value->Element();
        const TypeInfo* const held = value->Class();
        if (value->Kind == ValueKind::Record && held && held != &type) AddPictureFields(*held, fields);
        if (held == &TypeInfo::Of<Sprite>() || held == &TypeInfo::Of<Texture>()) fields.insert(field.Name);
    }
}

struct Part {
    std::string asset, name;
};

std::optional<Part> PartOf(const std::string& name) {
    const std::size_t colon = name.find(':');
    if (colon == name.npos || name.find(':', colon + 1) != name.npos) return std::nullopt;
    return Part{name.substr(0, colon), name.substr(colon + 1)};
}

std::shared_ptr<const Asset> FindPart(const Asset* asset, const TypeInfo& type, const std::string& name) {
    if (!asset) return nullptr;
    for (const auto& part : asset->SubAssets())
        if (part->AssetName() == name && type.Fits(*part)) return part;
    return nullptr;
}

// The last steps of loads, which only the main thread can do. They are spread over several frames, because all parts of
// a large screen would take longer than one frame.
class PendingLoads {
public:
    explicit PendingLoads(Stage& stage) : _hasNoTimeLimit(stage.Options().drivenClocks) {
        auto& loop = stage.Get<Loop>();
        _subscriptions += loop.At(Phase::Arrivals).Subscribe([this] { GoOn(); });
        _subscriptions += loop.At(Phase::EndOfFrame).Subscribe([this] { _spent = 0; });
    }

    // Runs the step immediately if there is time.
    void Add(std::function<void()> step) {
        _steps.push_back(std::move(step));
        GoOn();
    }

private:
    // Runs at least one step in each frame, however long it takes, and more while there is time.
    void GoOn() {
        while (!_steps.empty() && (_hasNoTimeLimit || _spent < SecondsInFrame)) {
            const auto step = std::move(_steps.front());
            _steps.pop_front();
            const double start = MainThreadCpuSeconds();
            try {
                step();
            } catch (...) {
                LogCurrentException("[Assets] callback of a loaded file");
            }
            _spent += MainThreadCpuSeconds() - start;
        }
    }

    static constexpr double SecondsInFrame = 0.003;

    const bool _hasNoTimeLimit;
    std::deque<std::function<void()>> _steps;
    double _spent = 0;
    Subscriptions _subscriptions;
};

// The names of all loaded assets. Other threads read them while the game is running, and may keep this object for a
// moment after the game has ended.
class LoadedNames : public std::enable_shared_from_this<LoadedNames> {
public:
    explicit LoadedNames(Stage&) {}

    void Add(const std::string& name) {
        const std::lock_guard lock(_mutex);
        _names.insert(name);
    }
    void Remove(const std::string& name) {
        const std::lock_guard lock(_mutex);
        _names.erase(name);
    }
    bool Contains(const std::string& name) const {
        const std::lock_guard lock(_mutex);
        return _names.contains(name);
    }

private:
    mutable std::mutex _mutex;
    std::unordered_set<std::string> _names;
};

// Removes names that have no assets left.
template <class Map>
void ForgetEmpty(Map& loaded) {
    std::erase_if(loaded, [&names = Get<LoadedNames>()](const auto& entry) {
        if (entry.second.empty()) names.Remove(entry.first);
        return entry.second.empty();
    });
}

// An entry in the list of assets that are being loaded. Removed when this object is destroyed.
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
    // Use the loader for texts only if a text is requested: it also accepts the JSON files of other assets.
    return &_type != &TypeInfo::Of<TextAsset>() && (_type.Is(type.Type()) || &type == &TypeInfo::Of<Asset>());
}

// Finds asset files: first in the open bundles, from the latest bundle to the oldest, then in the assets folder, then
// among the pictures that the build has drawn. May be used from any thread.
class Assets::AssetFiles {
public:
    struct Picture {
        std::string name;
        const TypeInfo* type = nullptr;
        Loaded loaded;
    };
    // The assets that a file refers to and that aren't loaded yet.
    struct Contents {
        std::shared_ptr<const LoadedNames> loaded;
        std::unordered_set<std::string> seen;
        std::vector<Picture> pictures;
        // The templates that are parts of this file, innermost first. Only the main thread can make them.
        std::vector<std::string> templates;
    };

    AssetFiles(std::vector<std::shared_ptr<const Bundle>> bundles, Stage& stage, bool keepsPicturesPacked,
        bool keepsLargeOnesPacked)
        : _bundles(std::move(bundles)),
          _folders{stage.Options().assets, stage.Options().drawnAssets},
          _loop(stage.Get<Loop>()),
          _screen(stage.Get<Surface>().Size()),
          _keepsPicturesPacked(keepsPicturesPacked),
          _keepsLargeOnesPacked(keepsLargeOnesPacked) {}

    // Loads an asset from a JSON data file, if there is one and the class can be read from it. Otherwise uses the
    // loaders for this class. On another thread, returns an empty result if the file can only be loaded on the main
    // thread.
    Loaded Make(const TypeInfo& type, const std::string& name, bool isMainThread, Pictures pictures) const {
        const auto& loaders = Loaders();
        const auto own = std::ranges::find(loaders, &type, [](auto* loader) { return &loader->_type; });
        const bool mayBeData =
            own == loaders.end() || (!type.Fields().empty() && std::ranges::count((*own)->_endings, ".json") == 0);
        if (mayBeData) {
            const auto [file, origin] = Find(name, ".json");
            if (file && !isMainThread) return {};
            if (file)
                if (auto asset = Guarded([&] { return ReadData(type, *file); }, *file))
                    return {Named(asset, name), origin};
        }
        for (const AssetLoader* loader : loaders) {
            if (!loader->Serves(type)) continue;
            for (const std::string& ending : loader->_endings) {
                auto [file, origin] = Find(name, ending);
                if (!file) continue;
                file->mayStayPacked |= pictures == Pictures::Packed;
                if (!isMainThread && loader->_runs == AssetLoader::Runs::MainThread) return {};
                if (auto asset = Guarded([&] { return loader->_make(*file); }, *file))
                    return {Named(asset, name), origin};
            }
        }
        return {};
    }

    // Loads the pictures of a template and of the templates in it. Pictures take the longest, and any thread can read
    // them. For data assets, loads only the pictures in `fields`: other fields may name pictures that aren't needed
    // yet.
    void MakePictures(
        const std::string& name, Contents& contents, const std::set<std::string_view>* fields = nullptr) const {
        const auto file = Find(name, ".json").first;
        if (!file) return;
        std::istringstream lines(file->bytes);
        for (std::string line; std::getline(lines, line);) {
            // Fields called `_texture` refer to textures. All other pictures are sprites.
            const TypeInfo& type =
                line.find("_texture\"") == line.npos ? TypeInfo::Of<Sprite>() : TypeInfo::Of<Texture>();
            std::vector<std::string> words;
            boost::split(words, line, [](char c) { return c == '"'; });
            for (std::size_t i = 0; i < words.size(); ++i) {
                if (_loop.IsQuitting()) return;
                if (fields && (i < 2 || !fields->contains(words[i - 2]))) continue;
                std::string& word = words[i];
                word.erase(std::min(word.find(':'), word.size()));
                const bool isPath = word.find('/') != word.npos && word.find_first_of(" {[<") == word.npos;
                if (!isPath || !IsInside(word) || !contents.seen.insert(word).second) continue;
                if (contents.loaded->Contains(word)) continue;
                const std::string_view key = !fields && i >= 2 ? std::string_view(words[i - 2]) : "";
                const bool isShown = key == "_sprite";
                if (Loaded picture = Make(type, word, false, isShown ? Pictures::Unpacked : Pictures::Packed);
                    picture.asset) {
                    contents.pictures.push_back({word, &type, std::move(picture)});
                } else {
                    MakePictures(word, contents);
                    if (key == "template") contents.templates.push_back(word);
                }
            }
        }
    }

private:
    std::pair<std::optional<AssetFile>, std::shared_ptr<const Bundle>> Find(
        const std::string& name, const std::string& ending) const {
        for (auto bundle = _bundles.rbegin(); bundle != _bundles.rend(); ++bundle)
            if (auto bytes = (*bundle)->Read(name + ending)) {
                auto again = [bundle = *bundle, file = name + ending] { return bundle->Read(file).value_or(""); };
                return {FileOf(name, ending, std::move(*bytes), std::move(again)), *bundle};
            }
        for (const auto& folder : _folders)
            if (auto bytes = ReadFile(folder / (name + ending))) {
                auto again = [file = folder / (name + ending)] { return ReadFile(file).value_or(""); };
                return {FileOf(name, ending, std::move(*bytes), std::move(again)), nullptr};
            }
        return {};
    }

    AssetFile FileOf(const std::string& name, const std::string& ending, std::string bytes,
        std::function<std::string()> again) const {
        return {.name = name,
            .ending = ending,
            .bytes = std::move(bytes),
            .mayStayPacked = _keepsPicturesPacked,
            .mayStayPackedIfLarge = _keepsLargeOnesPacked,
            .screen = _screen,
            .again = std::move(again)};
    }

    static std::shared_ptr<Asset> Guarded(const std::function<std::shared_ptr<Asset>()>& make, const AssetFile& file) {
        try {
            return make();
        } catch (...) {
            LogCurrentException("[Assets] loading " + file.FileName());
            return nullptr;
        }
    }

    static std::shared_ptr<const Asset> Named(const std::shared_ptr<Asset>& asset, const std::string& name) {
        if (asset) asset->SetAssetName(name);
        return asset;
    }

    std::vector<std::shared_ptr<const Bundle>> _bundles;
    std::array<std::filesystem::path, 2> _folders;
    const Loop& _loop;
    Vector2 _screen;
    bool _keepsPicturesPacked, _keepsLargeOnesPacked;
};

Assets::Assets(Stage& stage) : _stage(stage) {
    _releasing = stage.Get<Loop>().At(Phase::EndOfFrame).Subscribe([this] {
        if (++_framesSinceRelease < FramesBetweenReleases) return;
        _framesSinceRelease = 0;
        for (const auto& [name, assets] : _loaded)
            for (const Loaded& loaded : assets) loaded.asset->ReleaseUnused();
    });
}
Assets::~Assets() = default;

Assets::AssetFiles Assets::CurrentFiles(Pictures pictures) const {
    return {_bundles, _stage, _keepsPicturesPacked, pictures == Pictures::LargeOnesPacked};
}

std::shared_ptr<const Asset> Assets::Load(const TypeInfo& type, const std::string& name) {
    if (const auto part = PartOf(name))
        return FindPart(Load(TypeInfo::Of<Asset>(), part->asset).get(), type, part->name);
    if (auto loaded = FindLoaded(type, name)) return loaded;
    if (!IsInside(name)) return nullptr;
    if (std::find(_loading.begin(), _loading.end(), name) != _loading.end()) {
        LogError("[Assets] " + name + " refers to itself, perhaps through other assets; this reference stays empty");
        return nullptr;
    }
    const auto pictures = _loading.empty() ? Pictures::Unpacked : Pictures::Packed;
    const Mark loading(_loading, name);
    return Keep(CurrentFiles().Make(type, name, true, pictures), name);
}

void Assets::LoadLater(const TypeInfo& type, const std::string& name, Found done, Pictures pictures) {
    if (const auto part = PartOf(name))
        return LoadLater(TypeInfo::Of<Asset>(), part->asset,
            InAnyCase([&type, name = part->name, done = done.Take()](
                          auto asset) { done(FindPart(asset.get(), type, name)); }),
            pictures);
    auto& loop = _stage.Get<Loop>();
    auto& pendingLoads = _stage.Get<PendingLoads>();
    auto answer = [this, &type, name, done = done.Take()] { done(Load(type, name)); };
    if (FindLoaded(type, name))
        return loop.Post(
            InAnyCase([&pendingLoads, answer = std::move(answer)]() mutable { pendingLoads.Add(std::move(answer)); }));

    struct Early {
        Loaded asset;
        AssetFiles::Contents contents;
    };
    auto early = std::make_shared<Early>();
    early->contents.loaded = _stage.Get<LoadedNames>().shared_from_this();
    const bool isScreen = &type == &TypeInfo::Of<Template>() || &type == &TypeInfo::Of<Asset>();
    std::set<std::string_view> fields;
    if (!isScreen) AddPictureFields(type, fields);
    auto prepare = [assetFiles = CurrentFiles(pictures), early, &type, name, isScreen, fields = std::move(fields)] {
        if (!IsInside(name)) return;
        early->asset = assetFiles.Make(type, name, false, Pictures::Unpacked);
        if (!early->asset.asset && (isScreen || !fields.empty()))
            assetFiles.MakePictures(name, early->contents, isScreen ? nullptr : &fields);
    };
    auto finish = [this, &pendingLoads, early, &type, name, isScreen, answer = std::move(answer)]() mutable {
        // Keep the asset, unless another request has already loaded it or its bundle has been closed in the meantime.
        const auto keep = [this](const TypeInfo& type, Loaded& loaded, const std::string& name) {
            const bool isOpen =
                !loaded.origin || std::find(_bundles.begin(), _bundles.end(), loaded.origin) != _bundles.end();
            if (loaded.asset && isOpen && !FindLoaded(type, name)) Keep(std::move(loaded), name);
        };
        keep(type, early->asset, name);
        for (auto& [path, type, picture] : early->contents.pictures) keep(*type, picture, path);
        for (const std::string& part : early->contents.templates)
            pendingLoads.Add([this, part] { Load<Template>(part); });
        // Make the template in a step of its own, so that a caller who builds a large screen from it has a whole frame
        // for that.
        if (isScreen) pendingLoads.Add([this, &type, name] { Load(type, name); });
        pendingLoads.Add(std::move(answer));
    };
    loop.InBackground(InAnyCase(std::move(prepare)), InAnyCase(std::move(finish)));
}

std::shared_ptr<const Asset> Assets::FindLoaded(const TypeInfo& type, const std::string& name) const {
    const auto found = _loaded.find(name);
    if (found == _loaded.end()) return nullptr;
    for (const Loaded& loaded : found->second)
        if (type.Fits(*loaded.asset)) return loaded.asset;
    return nullptr;
}

std::shared_ptr<const Asset> Assets::Keep(Loaded loaded, const std::string& name) {
    if (!loaded.asset) return nullptr;
    _stage.Get<LoadedNames>().Add(name);
    return _loaded[name].emplace_back(std::move(loaded)).asset;
}

std::shared_ptr<const Bundle> Assets::OpenBundle(std::string bytes) {
    return Add(Bundle::FromMemory(std::move(bytes)));
}
std::shared_ptr<const Bundle> Assets::ListFolder(const std::string& folder) const {
    return Bundle::FromFolder(_stage.Options().assets, folder, _stage.Options().drawnAssets);
}

void Assets::OpenBundleLater(std::filesystem::path path, LateCallback<std::shared_ptr<const Bundle>> done) {
    auto bundle = std::make_shared<std::shared_ptr<const Bundle>>();
    _stage.Get<Loop>().InBackground(InAnyCase([bundle, path = std::move(path)] { *bundle = Bundle::FromFile(path); }),
        InAnyCase([this, bundle, done = done.Take()] { done(Add(std::move(*bundle))); }));
}

void Assets::OpenBundleLater(std::string bytes, LateCallback<std::shared_ptr<const Bundle>> done) {
    auto bundle = std::make_shared<std::shared_ptr<const Bundle>>();
    _stage.Get<Loop>().InBackground(
        InAnyCase([bundle, bytes = std::move(bytes)]() mutable { *bundle = Bundle::FromMemory(std::move(bytes)); }),
        InAnyCase([this, bundle, done = done.Take()] { done(Add(std::move(*bundle))); }));
}

std::shared_ptr<const Bundle> Assets::Add(std::shared_ptr<const Bundle> bundle) {
    if (bundle) _bundles.push_back(bundle);
    return bundle;
}

void Assets::CloseBundle(const std::shared_ptr<const Bundle>& bundle) {
    std::erase(_bundles, bundle);
    for (auto& [name, assets] : _loaded)
        std::erase_if(assets, [&](const Loaded& loaded) { return loaded.origin == bundle; });
    ForgetEmpty(_loaded);
}

void Assets::UnloadUnused() {
    // Repeat this: after an asset is unloaded, other assets that only this one has used can be unloaded too.
    for (bool isDone = false; !isDone;) {
        isDone = true;
        for (auto& [name, assets] : _loaded)
            if (std::erase_if(assets, [](const Loaded& loaded) { return loaded.asset.use_count() == 1; }) > 0)
                isDone = false;
    }
    ForgetEmpty(_loaded);
}

std::shared_ptr<const Asset> AssetContext::FindAsset(const TypeInfo& type, const std::string& name) {
    return Get<Assets>().Load(type, name);
}

}  // namespace stage
