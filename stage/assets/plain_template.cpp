#include "stage/assets/plain_template.h"

#include <unordered_set>

#include "stage/assets/assets.h"
#include "stage/assets/json_text.h"
#include "stage/assets/text_asset.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"

namespace stage {

STAGE_REGISTER(StandIn);

namespace {

constexpr std::size_t ListLength = 3;
// The name of the field that refers to a view's own rectangle.
constexpr std::string_view OwnRectangle = "_viewTarget";

std::unordered_set<const TypeInfo*>& Skipped() {
    static std::unordered_set<const TypeInfo*> skipped;
    return skipped;
}

struct Look {
    // The class for which a file in assets/plain defines the look, and the content of that file.
    std::string className;
    Json json;

    bool IsTemplate() const { return json.is_object(); }
    bool Says(std::string_view word) const { return json.is_string() && json.get<std::string>() == word; }
};

std::optional<Look> ReadLook(const std::string& className, const std::string& rank = "") {
    const std::string name = "plain/" + rank + className;
    const auto file = Get<Assets>().Load<TextAsset>(name);
    auto json = file ? ParseJsonFile(file->Text(), name + ".json") : std::nullopt;
    if (!json) return std::nullopt;
    return Look{className, std::move(*json)};
}

// Returns the look of the class itself, or of its closest base class that has one.
std::optional<Look> LookOf(const TypeInfo& type) {
    if (&type == &TypeInfo::Of<Component>()) return std::nullopt;
    if (auto look = ReadLook(type.Name())) return look;
    for (const TypeInfo* base : type.Bases())
        if (auto look = LookOf(*base)) return look;
    return std::nullopt;
}

// Returns a class that can be instantiated: this one or, if it is abstract, the derived class with the fewest fields.
const TypeInfo* MakeableClass(const TypeInfo& type) {
    if (type.CanMake()) return &type;
    const TypeInfo* plainest = nullptr;
    for (const TypeInfo* candidate : TypeInfo::All()) {
        if (!candidate->CanMake() || !candidate->Is<Component>() || !candidate->Is(type.Type())) continue;
        if (!plainest || candidate->Fields().size() < plainest->Fields().size()) plainest = candidate;
    }
    return plainest;
}

// Words that are left out at the end of captions: players can see whether something is a button or an image, for
// example.
constexpr std::string_view KindWords[] = {" button", " btn", " text", " txt", " image", " img", " toggle", " view",
    " popup", " field", " dropdown", " input", " slider", " list", " container", " label", " progress"};

// Turns "_openInboxButton" into "Open inbox".
std::string InWords(std::string_view fieldName) {
    std::string words;
    for (const char c : fieldName) {
        if (c == '_') continue;
        const bool isUpper = std::isupper(static_cast<unsigned char>(c));
        if (words.empty()) words += static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
        else if (isUpper) (words += ' ') += static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
        else words += c;
    }
    for (bool isDone = false; !isDone;) {
        isDone = true;
        for (const std::string_view kind : KindWords) {
            if (!words.ends_with(kind)) continue;
            words.resize(words.size() - kind.size());
            isDone = false;
        }
    }
    return words;
}

// Whether a button with this caption closes the view. The first such button is drawn as a cross in the corner.
bool IsToClose(const std::string& caption) {
    return caption.starts_with("Close") || caption.starts_with("Exit") || caption.starts_with("Dismiss");
}
bool IsToDestroy(const std::string& caption) {
    return caption.starts_with("Delete") || caption.starts_with("Remove") || caption.starts_with("Reset");
}

void Replace(std::string& text, std::string_view what, const std::string& with) {
    for (std::size_t at = text.find(what); at != text.npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
}

Component* FindOn(const Object& object, const TypeInfo& type) {
    for (const auto& component : object.Components())
        if (component->GetType().Is(type.Type())) return component.get();
    return nullptr;
}

bool IsReference(const ValueType& type) { return type.Kind == ValueKind::Object || type.Kind == ValueKind::Component; }

bool HasReferences(const TypeInfo& type) {
    return std::any_of(type.Fields().begin(), type.Fields().end(), [](const FieldInfo& field) {
        if (Skipped().contains(&field.DeclaredIn())) return false;
        const ValueType& value = field.Type();
        return IsReference(value) || (value.Element() && IsReference(*value.Element())) ||
               (value.Kind == ValueKind::Record && HasReferences(*value.Class()));
    });
}

std::shared_ptr<const Template> Draw(const TypeInfo& type, const Look& look, const std::string& name) {
    Json json = Json::object();
    for (const auto& [key, value] : look.json.items()) json[key == look.className ? type.FullName() : key] = value;
    std::string text = json.dump();
    Replace(text, "{caption}", InWords(name));
    Replace(text, "{class}", type.Name());
    return ParseTemplate(text, "plain/" + look.className);
}

class Builder final : public ReadContext {
public:
    // Makes an object below `parent` with this look, and a component of this class on it. Without a parent, the object
    // becomes the root.
    Component& Make(const TypeInfo& type, const std::optional<Look>& look, const std::string& name, Object* parent) {
        const auto drawing = look ? Draw(type, *look, name) : std::make_shared<Template>(Object::CreateDetached(name));
        if (!parent) _root = drawing->Root().CloneDetached();
        Object& part = parent ? drawing->Root().Clone(parent) : *_root;
        part.SetName(name);
        Component* component = FindOn(part, type);
        if (!component) component = part.Add(type);

        // The look already contains the parts for all fields of its own class. Create the parts that are missing for
        // the fields of derived classes.
        const TypeInfo* drawn = look ? TypeInfo::Find(look->className) : nullptr;
        _open.push_back(component);
        FillFields(type, component->Address(), part, drawn && type.Is(drawn->Type()) ? drawn : nullptr);
        _open.pop_back();
        return *component;
    }

    std::unique_ptr<Object> TakeRoot() { return std::move(_root); }

    void FindObject(const std::string& index, std::function<void(Object*)> found) override {
        found(_found[std::stoul(index)]);
    }

private:
    void FillFields(const TypeInfo& type, void* owner, Object& whole, const TypeInfo* drawn = nullptr) {
        for (const FieldInfo& field : type.Fields()) {
            const TypeInfo& declaredIn = field.DeclaredIn();
            if ((drawn && drawn->Is(declaredIn.Type())) || Skipped().contains(&declaredIn)) continue;
            const ValueType& value = field.Type();
            const std::string name(field.Name);
            // If the part has a look of its own, such as a button, don't fill lists: there is no room for them.
            if (drawn && !IsReference(value)) continue;
            if (IsReference(value)) {
                Object* part = drawn ? FindDrawn(value, whole) : nullptr;
                if (!part) part = MakePart(value, name, whole);
                if (part) Point(value, field.In(owner), {part});
            } else if (value.Kind == ValueKind::List && IsReference(*value.Element())) {
                std::vector<Object*> parts;
                for (std::size_t i = 1; i <= ListLength; ++i)
                    if (Object* part = MakePart(*value.Element(), name + " " + std::to_string(i), whole))
                        parts.push_back(part);
                Point(value, field.In(owner), std::move(parts));
            } else if (value.Kind == ValueKind::Record) {
                FillFields(*value.Class(), field.In(owner), whole);
            }
        }
    }

    // Returns a child of `whole` that a field of this type can refer to. A plain button, for example, already has a
    // label. Null if there is no such child.
    static Object* FindDrawn(const ValueType& value, const Object& whole) {
        if (!value.Class() || value.Class()->Is<Transform>()) return nullptr;
        for (std::size_t i = 0; i < whole.ChildCount(); ++i)
            if (FindOn(*whole.Child(i), *value.Class())) return whole.Child(i);
        return nullptr;
    }

    Object* MakePart(const ValueType& value, const std::string& name, Object& whole) {
        if (name == OwnRectangle) return &whole;
        const bool isPlace = !value.Class() || value.Class() == &TypeInfo::Of<Transform>();
        const TypeInfo& wanted = isPlace ? TypeInfo::Of<RectTransform>() : *value.Class();
        // If a part refers to the class of an object that contains it, use that object. Creating a new one each time
        // would never end.
        for (Component* open : _open)
            if (open->GetType().Is(wanted.Type())) return &open->GetObject();
        const TypeInfo* type = MakeableClass(wanted);
        if (!type) {
            LogWarning("[Assets] the plain " + _open.front()->GetType().Name() + " has no " + name +
                       ": no class of the type " + wanted.Name() + " can be created");
            return nullptr;
        }
        std::optional<Look> look = LookOf(*type);
        if (look && look->Says("none")) return nullptr;
        if (look && look->Says("whole")) {
            if (!FindOn(whole, *type)) whole.Add(*type);
            return &whole;
        }
        if (!look) look = ReadLook(HasReferences(*type) ? "RectTransform" : "Component");
        Object* place = whole.Descendant("Parts");
        if (look && look->className == "Button") place = Rank(*look, InWords(name), whole, place);
        return &Make(*type, look, name, place ? place : &whole).GetObject();
    }

    // Gives a button another look if it is the main one, or if it destroys or closes something. Returns the parent for
    // the button.
    Object* Rank(Look& look, const std::string& caption, Object& whole, Object* place) {
        std::string rank;
        Object* corner = whole.Descendant("Corner");
        if (corner && corner->ChildCount() == 0 && IsToClose(caption)) {
            rank = "Close";
            place = corner;
        } else if (IsToDestroy(caption)) {
            rank = "Destroy";
        } else if (!IsToClose(caption) && !std::exchange(_hasMainButton, true)) {
            rank = "Main";
        }
        if (auto ranked = rank.empty() ? std::nullopt : ReadLook(look.className, rank)) look = std::move(*ranked);
        return place;
    }

    // Makes a field refer to new objects. Fields read their references from JSON as names. Here, the names are indices
    // into `_found`.
    void Point(const ValueType& value, void* address, std::vector<Object*> parts) {
        _found = std::move(parts);
        Json indices = Json::array();
        for (std::size_t i = 0; i < _found.size(); ++i) indices.push_back(std::to_string(i));
        value.Read(value.Kind == ValueKind::List ? indices : indices.front(), address, *this);
    }

    std::unique_ptr<Object> _root;
    std::vector<Component*> _open;
    std::vector<Object*> _found;
    bool _hasMainButton = false;
};

}  // namespace

void SkipPlainFields(const TypeInfo& componentClass) { Skipped().insert(&componentClass); }

std::shared_ptr<const Template> PlainPart(const std::string& className, const std::string& name) {
    const TypeInfo* type = TypeInfo::Find(className);
    const auto look = type ? ReadLook(className) : std::nullopt;
    return look && look->IsTemplate() ? Draw(*type, *look, name) : nullptr;
}

std::shared_ptr<const Template> PlainTemplate(const TypeInfo& componentClass) {
    const auto look = LookOf(componentClass);
    if (!componentClass.CanMake() || (look && look->Says("none"))) return nullptr;
    Builder builder;
    Object& root = builder.Make(componentClass, ReadLook("Screen"), componentClass.Name(), nullptr).GetObject();
    root.GetRect()->Stretch();
    auto plain = std::make_shared<Template>(builder.TakeRoot());
    plain->SetAssetName(componentClass.Name());
    return plain;
}

}  // namespace stage
