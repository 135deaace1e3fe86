#include "stage/assets/plain_template.h"

#include <unordered_set>

#include "stage/core/log.h"
#include "stage/scene/transform.h"

namespace stage {

namespace {

constexpr std::size_t ListLength = 3;
// Every view has it: its own rectangle.
constexpr std::string_view OwnRectangle = "_viewTarget";

std::unordered_map<const TypeInfo*, PlainLook>& Looks() {
    static std::unordered_map<const TypeInfo*, PlainLook> looks;
    return looks;
}

std::unordered_set<const TypeInfo*>& Skipped() {
    static std::unordered_set<const TypeInfo*> skipped;
    return skipped;
}

struct Look {
    const TypeInfo* type = nullptr;
    const PlainLook* draw = nullptr;
};

Look LookOf(const TypeInfo& type) {
    if (const auto found = Looks().find(&type); found != Looks().end() && found->second) return {&type, &found->second};
    for (const TypeInfo* base : type.Bases())
        if (const Look look = LookOf(*base); look.draw) return look;
    return {};
}

bool StaysUnset(const TypeInfo& type) {
    const auto found = Looks().find(&type);
    return found != Looks().end() && !found->second;
}

// Of an abstract class the plainest one that can be made.
const TypeInfo* MakeableClass(const TypeInfo& type) {
    if (type.CanMake()) return &type;
    const TypeInfo* plainest = nullptr;
    for (const TypeInfo* candidate : TypeInfo::All()) {
        if (!candidate->CanMake() || !candidate->Is<Component>() || !candidate->Is(type.Type())) continue;
        if (!plainest || candidate->Fields().size() < plainest->Fields().size()) plainest = candidate;
    }
    return plainest;
}

// "_closeButton" is "Close button".
std::string InWords(std::string_view fieldName) {
    std::string words;
    for (const char c : fieldName) {
        if (c == '_') continue;
        const bool isUpper = std::isupper(static_cast<unsigned char>(c));
        if (words.empty()) words += static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
        else if (isUpper) (words += ' ') += static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
        else words += c;
    }
    return words;
}

bool IsReference(const ValueType& type) { return type.Kind == ValueKind::Object || type.Kind == ValueKind::Component; }

// `complete` is the class whose look has made its own parts.
bool IsSkipped(const FieldInfo& field, const TypeInfo* complete) {
    const TypeInfo& owner = field.DeclaredIn();
    return (complete && complete->Is(owner.Type())) || Skipped().contains(&owner);
}

bool HasReferences(const TypeInfo& type, const TypeInfo* complete) {
    return std::any_of(type.Fields().begin(), type.Fields().end(), [&](const FieldInfo& field) {
        if (IsSkipped(field, complete)) return false;
        const ValueType& value = field.Type();
        return IsReference(value) || (value.Element() && IsReference(*value.Element())) ||
               (value.Kind == ValueKind::Record && HasReferences(*value.Class(), nullptr));
    });
}

class Builder final : public ReadContext {
public:
    // A look completes the parts that its own class knows of; the fields of derived classes are filled here.
    void Fill(Component& component, const std::string& caption) {
        const Look look = LookOf(component.GetType());
        if (look.draw) (*look.draw)(component, caption);
        if (!HasReferences(component.GetType(), look.type)) return;
        if (!look.draw) Fill(component.GetTransform(), caption);
        _open.push_back(&component);
        FillFields(component.GetType(), component.Address(), component.GetObject(), look.type);
        _open.pop_back();
    }

    void FindObject(const std::string& index, std::function<void(Object*)> found) override { found(_found[std::stoul(index)]); }

private:
    void FillFields(const TypeInfo& type, void* owner, Object& parent, const TypeInfo* complete = nullptr) {
        for (const FieldInfo& field : type.Fields()) {
            if (IsSkipped(field, complete)) continue;
            const ValueType& value = field.Type();
            const std::string name(field.Name);
            if (IsReference(value)) {
                if (Object* part = MakePart(value, name, parent)) Point(value, field.In(owner), {part});
            } else if (value.Kind == ValueKind::List && IsReference(*value.Element())) {
                std::vector<Object*> parts;
                for (std::size_t i = 1; i <= ListLength; ++i)
                    if (Object* part = MakePart(*value.Element(), name + " " + std::to_string(i), parent)) parts.push_back(part);
                Point(value, field.In(owner), std::move(parts));
            } else if (value.Kind == ValueKind::Record) {
                FillFields(*value.Class(), field.In(owner), parent);
            }
        }
    }

    Object* MakePart(const ValueType& value, const std::string& name, Object& parent) {
        if (name == OwnRectangle) return &parent;
        const TypeInfo& wanted = value.Class() ? *value.Class() : TypeInfo::Of<RectTransform>();
        if (StaysUnset(wanted)) return nullptr;
        // Parts that know the whole they belong to would never end.
        for (Component* whole : _open)
            if (whole->GetType().Is(wanted.Type())) return &whole->GetObject();
        const TypeInfo* type = MakeableClass(wanted);
        if (!type) {
            LogWarning("[Assets] the plain " + _open.front()->GetType().Name() + " has no " + name + ": there is no " + wanted.Name() + " that can be made");
            return nullptr;
        }
        Object& part = Object::Create(name, &parent);
        const bool isRect = part.GetTransform().GetType().Is(wanted.Type());
        Fill(isRect ? part.GetTransform() : *part.Add(*type), InWords(name));
        return &part;
    }

    // Fields know how to take references from a file; here the file is what was just made.
    void Point(const ValueType& value, void* address, std::vector<Object*> parts) {
        _found = std::move(parts);
        Json indices = Json::array();
        for (std::size_t i = 0; i < _found.size(); ++i) indices.push_back(std::to_string(i));
        value.Read(value.Kind == ValueKind::List ? indices : indices.front(), address, *this);
    }

    std::vector<Component*> _open;
    std::vector<Object*> _found;
};

}  // namespace

void SetPlainLook(const TypeInfo& componentClass, PlainLook look) { Looks()[&componentClass] = std::move(look); }

void SkipPlainFields(const TypeInfo& componentClass) { Skipped().insert(&componentClass); }

std::shared_ptr<const Template> PlainTemplate(const TypeInfo& componentClass) {
    auto root = Object::CreateDetached(componentClass.Name());
    Component* component = root->Add(componentClass);
    if (!component) return nullptr;
    root->GetRect()->Stretch();
    Builder().Fill(*component, InWords(componentClass.Name()));
    auto plain = std::make_shared<Template>(std::move(root));
    plain->SetAssetName(componentClass.Name());
    return plain;
}

}  // namespace stage
