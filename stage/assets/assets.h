// Everything that is loaded by name and then shared read-only: templates, configuration, texts, pictures, sounds.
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

namespace stage {

class Stage;

// What a loader makes an asset from.
struct AssetFile {
    std::string name;    // "buttons/green"
    std::string ending;  // ".png"
    std::string bytes;
    // A picture may stay packed until somebody looks at it: any, or only a large one.
    bool mayStayPacked = false, mayStayPackedIfLarge = false;
    // In pixels. No picture is shown larger than this.
    Vector2 screen;
    // The bytes once more, for whoever doesn't keep them. Any thread may ask; empty when the file has gone.
    std::function<std::string()> again;

    std::string FileName() const { return name + ending; }
};

// A kind of asset and the files it comes from. Stands in the source file of the asset's class:
//
//     const AssetLoader loadSounds(TypeInfo::Of<Sound>(), {".ogg", ".wav"}, [](const AssetFile& file) { … });
//
// Data assets need none: any registered class that derives from Asset is read from JSON.
class AssetLoader {
public:
    // Gives nothing, and logs why, when the file is no good.
    using Make = std::function<std::shared_ptr<Asset>(const AssetFile&)>;
    // AnyThread is for those that look at nothing but the file. Loads for later then do their work elsewhere.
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
    using Found = std::function<void(std::shared_ptr<const Asset>)>;

    explicit Assets(Stage& stage);
    ~Assets();

    // By path below the assets folder and without file ending: "Common/SoundConfig". "sheet:star" is the part called
    // star inside the asset called sheet. Nothing, silently, when there is no such asset or it is of another class.
    template <class T>
    std::shared_ptr<const T> Load(const std::string& name) {
        return std::dynamic_pointer_cast<const T>(Load(TypeInfo::Of<T>(), name));
    }
    std::shared_ptr<const Asset> Load(const TypeInfo& type, const std::string& name);
    // Nothing when it would have to be read first.
    template <class T>
    std::shared_ptr<const T> FindLoaded(const std::string& name) const {
        return std::dynamic_pointer_cast<const T>(FindLoaded(TypeInfo::Of<T>(), name));
    }

    // Answers once, at the start of a following frame, whatever comes of it.
    template <class T>
    void LoadLater(const std::string& name, std::function<void(std::shared_ptr<const T>)> done) {
        LoadLater(TypeInfo::Of<T>(), name, [done = std::move(done)](std::shared_ptr<const Asset> asset) {
            done(std::dynamic_pointer_cast<const T>(std::move(asset)));
        });
    }
    // Whoever asks for a picture shows it at once. What another file names may never be seen.
    enum class Pictures { Unpacked, LargeOnesPacked, Packed };
    void LoadLater(const TypeInfo& type, const std::string& name, Found done, Pictures pictures = Pictures::Unpacked);

    // The assets of an open bundle load like all others, and before those of the folder. Nothing, and a line in the
    // log, when it cannot be used.
    std::shared_ptr<const Bundle> OpenBundle(std::string bytes);
    // What lies in the assets folder, or in a folder of it, without opening it.
    std::shared_ptr<const Bundle> ListFolder(const std::string& folder = "") const;
    // Answers at the start of a following frame.
    void OpenBundleLater(std::filesystem::path path, std::function<void(std::shared_ptr<const Bundle>)> done);
    void OpenBundleLater(std::string bytes, std::function<void(std::shared_ptr<const Bundle>)> done);
    const std::vector<std::shared_ptr<const Bundle>>& Bundles() const { return _bundles; }
    // Forgets it with all that was loaded from it. What somebody still holds lives on until he lets go.
    void CloseBundle(const std::shared_ptr<const Bundle>& bundle);

    // Forgets what nobody holds any more.
    void UnloadUnused();

    // Pictures stay packed until somebody looks at them, instead of being ready when they are loaded: tests seldom
    // look, and unpacking takes longer than all they do besides.
    void KeepPicturesPacked(bool packed) { _keepsPicturesPacked = packed; }

private:
    struct Loaded {
        std::shared_ptr<const Asset> asset;
        std::shared_ptr<const Bundle> origin;  // nothing for the folder
    };
    class Shelf;

    std::shared_ptr<const Asset> FindLoaded(const TypeInfo& type, const std::string& name) const;
    std::shared_ptr<const Asset> Keep(Loaded loaded, const std::string& name);
    std::shared_ptr<const Bundle> Add(std::shared_ptr<const Bundle> bundle);
    Shelf CurrentShelf(Pictures pictures = Pictures::Unpacked) const;

    Stage& _stage;
    std::unordered_map<std::string, std::vector<Loaded>> _loaded;
    std::vector<std::shared_ptr<const Bundle>> _bundles;
    // What is being loaded right now, so that one that needs itself is noticed.
    std::vector<std::string> _loading;
    bool _keepsPicturesPacked = false;
    int _framesSinceRest = 0;
    Subscription _resting;
};

// Where fields find the assets they name.
class AssetContext : public ReadContext {
public:
    std::shared_ptr<const Asset> FindAsset(const TypeInfo& type, const std::string& name) override;
};

}  // namespace stage
