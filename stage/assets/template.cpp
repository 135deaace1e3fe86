/*
 * Turns the JSON text of a template into a tree of objects. ParseTemplate sorts out data assets,
 * and a reader then works in two passes. The first makes the root, new or as a copy of an included
 * template, and walks down its keys, which adds children and components or changes copied ones.
 * References to objects are put aside meanwhile, and the second pass looks them up in the finished
 * tree. A mistake is noted with its place and reading goes on, so one run can log several.
 */
#include "stage/assets/template.h"

#include <limits>
#include <unordered_set>

#include "stage/assets/assets.h"
#include "stage/assets/json_text.h"
#include "stage/assets/place_reader.h"
#include "stage/assets/plain_template.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"

namespace stage {

namespace {

constexpr int MostLevels = 200;
constexpr std::string_view PlainParts = "plain/";
// The template that replaces a button whose file can't be loaded. Without any button, players might be unable to leave
// the screen.
constexpr const char* LostButton = "plain/LostButton";

bool IsClassName(const std::string& key) {
    // The cast is needed because isupper is undefined for negative values, which a char outside
    // ASCII can have. An empty key is allowed: key[0] is then the null character, so the result is
    // false.
    return std::isupper(static_cast<unsigned char>(key[0])) || key.find("::") != std::string::npos;
}

class TemplateReader final : public AssetContext {
public:
    std::unique_ptr<Object> Read(const Json& json, const std::string& name) {
        auto root = MakeRoot(json, name);
        Fill(*root, json);
        // Comes last because a component may refer to an object that is described further down in
        // the file.
        Connect(*root);
        return root;
    }

    // Whether objects are missing and only the root is left. The file is then probably damaged.
    bool IsMissingParts(const Object& root) const { return _lacksObjects && root.ChildCount() == 0; }

    void FindObject(const std::string& path, std::function<void(Object*)> found) override {
        // Keeps the place and the referrer of this moment, since both have changed by the time
        // Connect searches for the object or reports a problem.
        _references.push_back({_place, _reading, path, std::move(found)});
    }

private:
    // A reference to an object, which is looked up when all objects exist.
    struct ObjectReference {
        std::vector<std::string> place;
        const Object* referrer;
        std::string path;
        std::function<void(Object*)> found;
    };

    std::shared_ptr<const Template> Included(const Json& json) {
        if (!json.is_object() || !json.contains("template")) return nullptr;
        At at(*this, "template");
        if (const Json& path = json["template"]; path.is_string() && path.get<std::string>().starts_with(PlainParts)) {
            const std::string className = path.get<std::string>().substr(PlainParts.size());
            if (auto part = PlainPart(className, NameOf(json, className))) return part;
        }
        std::shared_ptr<const Template> included;
        ValueTypeOf<std::shared_ptr<const Template>>().Read(json["template"], &included, *this);
        // A path such as "menu/CloseButton" gets the substitute because of its ending. Another
        // path that can't be loaded gives null.
        if (!included && IsButton(json["template"])) included = Get<Assets>().Load<Template>(LostButton);
        return included;
    }

    static bool IsButton(const Json& path) { return path.is_string() && path.get<std::string>().ends_with("Button"); }
    static std::string NameOf(const Json& json, const std::string& otherwise) {
        return json.is_object() && json.contains("name") && json["name"].is_string() ? json["name"].get<std::string>()
                                                                                     : otherwise;
    }
    static Object::Shape ShapeOf(const Json& json) {
        return json.is_object() && json.contains("transform") ? Object::Shape::Plain : Object::Shape::Rectangle;
    }

    std::unique_ptr<Object> MakeRoot(const Json& json, const std::string& name) {
        const auto included = Included(json);
        // Included returns null both without the key and after a failed load. Only the second case
        // means that objects are missing.
        _lacksObjects |= !included && json.is_object() && json.contains("template");
        auto root = included ? included->Root().CloneDetached() : Object::CreateDetached(name, ShapeOf(json));
        // A root without a name of its own is named after the file, even if it is a copy. A child
        // made by AddChild keeps the name of the included root instead.
        root->SetName(NameOf(json, name));
        return root;
    }

    void AddChild(Object& parent, const Json& json) {
        if (!json.is_object()) return Report("expected an object with its own keys and components");
        // The first level is added at depth 0 and level 200 at depth 199, so level 201 is the
        // first to be refused.
        if (_depth >= MostLevels)
            return Report("objects are nested more than " + std::to_string(MostLevels) + " levels deep");
        Object* child = nullptr;
        if (const auto included = Included(json)) {
            child = &included->Instantiate(&parent);
            child->SetName(NameOf(json, included->Root().Name()));
        } else {
            child = &Object::Create(NameOf(json, "Object"), &parent, ShapeOf(json));
        }
        ++_depth;
        Fill(*child, json);
        --_depth;
    }

    // Applies a template's keys to an object. The object's own keys are lower-case; the names of its components begin
    // with a capital letter.
    void Fill(Object& object, const Json& json) {
        if (!json.is_object()) return Report("expected an object with its own keys and components");
        for (const auto& [key, value] : json.items()) {
            At at(*this, key);
            if (key == "name" || key == "template") continue;
            if (key == "active") ReadActive(object, value);
            else if (key == "rect") ReadRectOf(object, value);
            else if (key == "transform") ReadTransform(object.GetTransform(), value);
            else if (key == "children") ReadChildren(object, value);
            else if (key == "overrides") ReadOverrides(object, value);
            else if (IsClassName(key)) ReadComponents(object, key, value);
            else Report("objects have no such key");
        }
    }

    void ReadActive(Object& object, const Json& json) {
        // Starts from the present state, so a Read that writes nothing because of a mistake leaves
        // the object as it was.
        bool active = object.IsActive();
        ValueTypeOf<bool>().Read(json, &active, *this);
        object.SetActive(active);
    }

    void ReadRectOf(Object& object, const Json& json) {
        if (RectTransform* rect = object.GetRect()) ReadRect(json, *rect, *this);
        else Report("this object has no rectangle: write \"transform\" instead");
    }

    void ReadTransform(Transform& transform, const Json& json) {
        if (!json.is_object()) return Report("expected an object with position, rotation or scale");
        for (const auto& [key, value] : json.items()) {
            At at(*this, key);
            if (!ReadPlace(key, value, transform, *this))
                Report("a transform has no such key, only position, rotation and scale");
        }
    }

    void ReadChildren(Object& object, const Json& json) {
        if (!json.is_array()) return Report("expected a list of objects");
        for (std::size_t i = 0; i < json.size(); ++i) {
            At at(*this, std::to_string(i));
            AddChild(object, json[i]);
        }
    }

    // Changes objects that an included template has made.
    void ReadOverrides(Object& object, const Json& json) {
        if (!json.is_object())
            return Report(
                R"(expected an object with paths and their changes, such as { "Panel/Title": { "active": false } })");
        std::vector<const Object*> changed;
        for (const auto& [path, changes] : json.items()) {
            At at(*this, path);
            Object* target = object.Descendant(path);
            _lacksObjects |= !target;
            if (!target) Report("there is no such object in the template");
            else if (std::find(changed.begin(), changed.end(), target) != changed.end())
                Report("this object is changed twice");
            else Fill(*target, changes);
            changed.push_back(target);
        }
    }

    void ReadComponents(Object& object, const std::string& className, const Json& json) {
        const TypeInfo* type = TypeInfo::Find(className);
        if (!type || !type->Is<Component>())
            return Report(AmbiguityOf(className).value_or("there is no component class of this name"));
        // A component outside a list counts as the first of its class. In a list, index 1 means
        // the second component of this class.
        if (!json.is_array()) return ReadComponent(object, *type, 0, json);
        for (std::size_t i = 0; i < json.size(); ++i) {
            At at(*this, std::to_string(i));
            ReadComponent(object, *type, i, json[i]);
        }
    }

    // Changes the component if an included template already has it. Otherwise adds one.
    void ReadComponent(Object& object, const TypeInfo& type, std::size_t index, const Json& json) {
        Component* component = nullptr;
        // Counts down at components of exactly this class. With index 1, the first match lowers it
        // to 0 and the second match is taken. The index then wraps to a huge number, so no later
        // component replaces the choice.
        for (const auto& existing : object.Components())
            if (&existing->GetType() == &type && index-- == 0) component = existing.get();
        if (!component) component = object.Add(type);
        if (!component) return Report("this class can't be added to an object: it is abstract");
        // Refuse to read the same component twice. The second time could free a list into which Connect still has to
        // write references.
        if (!_described.insert(component).second) return Report("this component is described twice");
        _reading = &object;
        type.Read(json, component->Address(), *this);
    }

    void Connect(Object& root) {
        // The keys are views of the objects' names, so no object may be renamed or destroyed while
        // the map is in use.
        std::unordered_multimap<std::string_view, Object*> byName;
        if (!_references.empty()) root.ForEach([&](Object& object) { byName.emplace(object.Name(), &object); });
        for (std::size_t i = 0; i < _references.size(); ++i) {
            // Moves the reference out and counts by index, because the callback may call
            // FindObject: the constant of an event's call can itself refer to an object. That
            // appends to _references and may move its elements. The loop then reaches the new
            // entry as well.
            const ObjectReference wanted = std::move(_references[i]);
            // Restores the state of the first pass, so that problems and further references get
            // the right place and referrer.
            _place = wanted.place;
            _reading = wanted.referrer;
            Object* const object = Find(root, byName, wanted);
            _lacksObjects |= !object;
            wanted.found(object);
        }
        _place.clear();
    }

    // Finds the nearest object with this path: first below the object that refers to it, then below that object's
    // parent, and so on.
    Object* Find(
        Object& root, const std::unordered_multimap<std::string_view, Object*>& byName, const ObjectReference& wanted) {
        if (wanted.path == ".") return &root;
        if (wanted.path.empty()) return const_cast<Object*>(wanted.referrer);
        const std::string_view path = wanted.path;
        std::vector<Object*> candidates;
        // For "Panel/Title" this looks up "Title". Without a slash, rfind returns npos, which plus
        // 1 is 0, so the whole path is the name.
        const auto [begin, end] = byName.equal_range(path.substr(path.rfind('/') + 1));
        for (auto named = begin; named != end; ++named)
            if (EndsWith(*named->second, path)) candidates.push_back(named->second);
        for (const Object* around = wanted.referrer; around; around = around->Parent()) {
            Object* nearest = nullptr;
            // Candidates 3, 2 and 2 levels down give count 1, then 1 again for the shorter way,
            // then 2, which is ambiguous. Levels 3 and 1 give a clear result: the second
            // candidate.
            int shortest = std::numeric_limits<int>::max(), count = 0;
            for (Object* const candidate : candidates) {
                const int steps = StepsDown(*around, candidate);
                if (steps < 0 || steps > shortest) continue;
                count = steps < shortest ? 1 : count + 1;
                shortest = steps;
                nearest = candidate;
            }
            if (count == 1) return nearest;
            if (count == 0) continue;
            Report("\"" + wanted.path + "\" names " + std::to_string(count) +
                   " objects; write more of its path, such as \"Parent/Child\"");
            return nullptr;
        }
        Report("there is no object \"" + wanted.path + "\" in this template");
        return nullptr;
    }

    // Returns the number of levels from `top` down to the object, or -1 if the object isn't below it.
    static int StepsDown(const Object& top, const Object* object) {
        // The object itself is 0 levels down, so in Find the referrer can match its own name.
        int steps = 0;
        for (; object && object != &top; object = object->Parent()) ++steps;
        return object ? steps : -1;
    }

    // Compares from the end of the path upwards. For "Panel/Title", the object must be named
    // "Title" and its direct parent "Panel". Another object between the two makes the match fail.
    static bool EndsWith(const Object& object, std::string_view path) {
        const std::size_t slash = path.rfind('/');
        if (object.Name() != path.substr(slash + 1)) return false;
        return slash == path.npos || (object.Parent() && EndsWith(*object.Parent(), path.substr(0, slash)));
    }

    std::vector<ObjectReference> _references;
    std::unordered_set<const Component*> _described;
    int _depth = 0;
    // Set by a lost template of the root, a lost target of an override or a lost reference. By
    // itself it doesn't reject the template; see IsMissingParts.
    bool _lacksObjects = false;
    const Object* _reading = nullptr;
};

// Whether this is a data asset. Such files are JSON too, but give their class, or are named after it.
bool IsData(const Json& json, const std::string& name) {
    if (json.is_object() && json.contains("class")) return true;
    // For "data/Prices", looks for a class named Prices. Without such a class, the file is taken
    // for a template.
    const TypeInfo* type = TypeInfo::Find(name.substr(name.rfind('/') + 1));
    return type && type->IsAsset();
}

const AssetLoader loadTemplates(
    TypeInfo::Of<Template>(), {".json"}, [](const AssetFile& file) { return ParseTemplate(file.bytes, file.name); });

}  // namespace

std::shared_ptr<Template> ParseTemplate(const std::string& text, const std::string& name) {
    const auto json = ParseJsonFile(text, name + ".json");
    if (!json || IsData(*json, name)) return nullptr;
    TemplateReader reader;
    auto root = reader.Read(*json, name.substr(name.rfind('/') + 1));
    // Logs before the check below, so that the reasons are known for a rejected template, too.
    LogProblems(reader, text, name + ".json");
    if (reader.IsMissingParts(*root)) return nullptr;
    return std::make_shared<Template>(std::move(root));
}

STAGE_COMPILE(Template);

}  // namespace stage
