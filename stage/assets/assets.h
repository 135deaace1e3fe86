// Loads everything that has a name and is then shared, read-only: templates, configuration, texts, pictures, sounds.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/assets/bundle.h"
#include "stage/core/describe.h"
#include "stage/core/event.h"
#include "stage/core/geometry.h"
#include "stage/core/late_callback.h"

namespace stage {

class Stage;

// A file from which a loader makes an asset.
struct AssetFile {
    std::string name;    // "buttons/green"
    std::string ending;  // ".png"
    std::string bytes;
    // Whether the content may stay packed until it is needed. `mayStayPackedIfLarge` applies only to large pictures.
    bool mayStayPacked = false, mayStayPackedIfLarge = false;
    // The size of the screen in pixels. Pictures are unpacked at the size at which they will probably be shown on it.
    Vector2 screen;
    // Reads the bytes again, for loaders that don't keep them. Returns an empty string if the file is gone. May be
    // called from any thread.
    std::function<std::string()> again;

    std::string FileName() const { return name + ending; }
};

// A loader for a class of assets. Define it in the source file of that class, with the endings of the files:
//
//     const AssetLoader loadSounds(TypeInfo::Of<Sound>(), {".ogg", ".wav"}, [](const AssetFile& file) { … });
//
// Data assets need no loader: any registered class that derives from Asset is read from JSON.
class AssetLoader {
public:
    // Makes the asset. If the file can't be used, logs why and returns null.
    using Make = std::function<std::shared_ptr<Asset>(const AssetFile&)>;
    // AnyThread is for loaders that use nothing but the file. LoadLater then runs them on another thread.
    enum class Runs { MainThread, AnyThread };

    AssetLoader(const TypeInfo& type, std::vector<std::string> endings, Make make, Runs runs = Runs::MainThread);

private:
    friend class Assets;
    bool Serves(const TypeInfo& type) const;

    const TypeInfo& _type;
    std::vector<std::string> _endings;
    Make _make;
    Runs _runs;
};

class Assets {
public:
    using Found = LateCallback<std::shared_ptr<const Asset>>;

    explicit Assets(Stage& stage);
    ~Assets();

    // Loads an asset by its path below the assets folder, without the file's ending: "Common/SoundConfig". "sheet:star"
    // is the part called star inside the asset called sheet. Null, without a log entry, if there is no such asset or if
    // it is of another class.
    template <class T>
    std::shared_ptr<const T> Load(const std::string& name) {
        return std::dynamic_pointer_cast<const T>(Load(TypeInfo::Of<T>(), name));
    }
    std::shared_ptr<const Asset> Load(const TypeInfo& type, const std::string& name);
    // Returns an asset if it is loaded already, otherwise null.
    template <class T>
    std::shared_ptr<const T> FindLoaded(const std::string& name) const {
        return std::dynamic_pointer_cast<const T>(FindLoaded(TypeInfo::Of<T>(), name));
    }

    // Loads an asset, as far as possible on another thread. Calls `done` once, at the start of a later frame, with null
    // if the asset can't be loaded.
    template <class T>
    void LoadLater(const std::string& name, LateCallback<std::shared_ptr<const T>> done) {
        LoadLater(TypeInfo::Of<T>(), name, InAnyCase([done = done.Take()](std::shared_ptr<const Asset> asset) {
            done(std::dynamic_pointer_cast<const T>(std::move(asset)));
        }));
    }
    // Which pictures to unpack immediately. A picture that code requests is usually shown soon. A picture that only
    // another file refers to may never be shown.
    enum class Pictures { Unpacked, LargeOnesPacked, Packed };
    void LoadLater(const TypeInfo& type, const std::string& name, Found done, Pictures pictures = Pictures::Unpacked);

    // Opens a bundle. Its assets can then be loaded like all others. They replace assets of the same name in the
    // folder, unless those are already loaded. If the bundle can't be used, logs why and returns null.
    std::shared_ptr<const Bundle> OpenBundle(std::string bytes);
    // Lists the assets folder, or a folder inside it, without opening it as a bundle.
    std::shared_ptr<const Bundle> ListFolder(const std::string& folder = "") const;
    // Opens a bundle on another thread. Calls `done` at the start of a later frame, with null if the bundle can't be
    // used.
    void OpenBundleLater(std::filesystem::path path, LateCallback<std::shared_ptr<const Bundle>> done);
    void OpenBundleLater(std::string bytes, LateCallback<std::shared_ptr<const Bundle>> done);
    const std::vector<std::shared_ptr<const Bundle>>& Bundles() const { return _bundles; }
    // Forgets a bundle and everything that was loaded from it. Assets that are in use stay in memory until they are
    // released.
    void CloseBundle(const std::shared_ptr<const Bundle>& bundle);

    // Forgets all assets that are no longer in use.
    void UnloadUnused();

    // Whether pictures and sounds stay packed until they are needed, instead of being unpacked when they are loaded.
    // Tests set this, because they seldom show pictures, and unpacking takes longer than everything else they do.
    void KeepPicturesPacked(bool packed) { _keepsPicturesPacked = packed; }

private:
    struct Loaded {
        std::shared_ptr<const Asset> asset;
        std::shared_ptr<const Bundle> origin;  // null for the folder
    };
    class AssetFiles;

    std::shared_ptr<const Asset> FindLoaded(const TypeInfo& type, const std::string& name) const;
    std::shared_ptr<const Asset> Keep(Loaded loaded, const std::string& name);
    std::shared_ptr<const Bundle> Add(std::shared_ptr<const Bundle> bundle);
    AssetFiles CurrentFiles(Pictures pictures = Pictures::Unpacked) const;

    Stage& _stage;
    std::unordered_map<std::string, std::vector<Loaded>> _loaded;
    std::vector<std::shared_ptr<const Bundle>> _bundles;
    // The names of the assets that are being loaded now, to notice an asset that needs itself.
    std::vector<std::string> _loading;
    bool _keepsPicturesPacked = false;
    int _framesSinceRelease = 0;
    Subscription _releasing;
};

// A context that finds the assets to which fields refer.
class AssetContext : public ReadContext {
public:
    std::shared_ptr<const Asset> FindAsset(const TypeInfo& type, const std::string& name) override;
};

}  // namespace stage
