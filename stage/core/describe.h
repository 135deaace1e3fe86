// Descriptions of classes. One line in a class lets templates, configuration files, JSON, wired events and logs use its
// members:
//
//     class Lamp : public Component {
//     public:
//         void SwitchOn();
//     private:
//         float _brightness = 1;
//         Ref<Image> _bulb;
//         STAGE_DESCRIBE(Lamp, (Component), SwitchOn, _brightness, _bulb)
//     };
//     STAGE_REGISTER(Lamp);      // in the source file: lets files create a Lamp by name
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include <boost/describe/bases.hpp>
#include <boost/describe/class.hpp>
#include <boost/describe/members.hpp>
#include <nlohmann/json_fwd.hpp>

#include "stage/core/enum.h"
#include "stage/core/geometry.h"
#include "stage/core/ref.h"

namespace stage {

// A JSON value. It is declared here but not defined, because many sources include this header without using JSON. To
// use a value, include "stage/core/json.h".
using Json = nlohmann::ordered_json;

class Asset;
class Component;
class Object;
class TypeInfo;

// The context in which JSON is read. Collects the problems that are found, and looks up the objects and assets that the
// JSON names. After a problem, reading continues with the next value.
class ReadContext {
public:
    virtual ~ReadContext() = default;

    // Remembers a problem, with its place in the file as a JSON pointer.
    void Report(std::string_view problem);
    struct Problem {
        std::string place;
        std::string text;
    };
    const std::vector<Problem>& Problems() const { return _problems; }

    // While this object exists, problems are reported with the place of this field or element.
    class At {
    public:
        At(ReadContext& context, std::string step) : _context(context) { _context._place.push_back(std::move(step)); }
        ~At() { _context._place.pop_back(); }
        At(const At&) = delete;

    private:
        ReadContext& _context;
    };

    // Whether to report fields in the JSON that the class doesn't have.
    virtual bool IsStrict() const { return true; }

    // Looks up an object by its path. Calls `found` when all objects of the file exist, with null if there is no such
    // object. Only templates have objects: in any other file, reports a problem instead.
    virtual void FindObject(const std::string& path, std::function<void(Object*)> found);
    virtual std::shared_ptr<const Asset> FindAsset(const TypeInfo& type, const std::string& name);

protected:
    // The steps from the top of the file to the value that is being read.
    std::vector<std::string> _place;

private:
    std::vector<Problem> _problems;
};

// A context for data from the server or from another version of the game. Such data may have fields that the class
// doesn't have.
class DataContext final : public ReadContext {
public:
    bool IsStrict() const override { return false; }
};

// Finds the copy of an object or component to which a field refers, while objects are being copied. Returns the
// original if it isn't copied.
class CopyMap {
public:
    virtual ~CopyMap() = default;
    virtual Entity* operator()(Entity* original) const { return original; }
};

// clang-format off
enum class ValueKind {
    Bool, Int, Long, Float, Text, Enumeration, Vector2, Vector3, Color, Rect,
    Curve, Ease, List, Record, Object, Component, Asset, Event, Json,
};
// clang-format on

// How values of one C++ type are read, written and copied. `value` points at a value of this type.
class ValueType {
public:
    ValueType(ValueKind kind, std::type_index type) : Kind(kind), Type(type) {}
    virtual ~ValueType() = default;

    const ValueKind Kind;
    const std::type_index Type;

    virtual void Read(const Json& json, void* value, ReadContext& context) const = 0;
    virtual void WriteTo(Json& json, const void* value) const = 0;
    Json Write(const void* value) const;
    virtual void Copy(const void* from, void* to, const CopyMap& map) const = 0;
    virtual std::shared_ptr<void> Make() const = 0;
    // Element() is the type of a list's elements. Class() is the class of a record, or the class that a reference to a
    // component or an asset points at. Both are null for all other types.
    virtual const ValueType* Element() const { return nullptr; }
    virtual const TypeInfo* Class() const { return nullptr; }
};

template <class T>
const ValueType& ValueTypeOf();

struct FieldInfo {
    std::string_view Name;
    const ValueType& (*Type)();
    std::size_t Offset;
    const TypeInfo& (*DeclaredIn)();

    void* In(void* owner) const { return static_cast<std::byte*>(owner) + Offset; }
    const void* In(const void* owner) const { return static_cast<const std::byte*>(owner) + Offset; }
};

// A described member function with one argument or none, which wired events can call.
struct OperationInfo {
    std::string_view Name;
    const ValueType* Argument;
    std::size_t Offset;
    void (*Call)(void* declaringObject, const void* argument);

    void operator()(void* owner, const void* argument) const {
        Call(static_cast<std::byte*>(owner) + Offset, argument);
    }
};

// The description of a class. `owner` is always the address of the whole object: dynamic_cast<void*>(component).
class TypeInfo {
public:
    template <class T>
    static const TypeInfo& Of();
    // Finds a registered class by its simple or full name. Null if there is none, or if several share the simple name.
    static const TypeInfo* Find(std::string_view name);
    static const TypeInfo* Find(std::type_index type);
    static std::vector<const TypeInfo*> All();

    const std::string& Name() const { return _name; }
    const std::string& FullName() const { return _fullName; }
    std::type_index Type() const { return _type; }
    // A small number that identifies the class, for use as an index.
    std::size_t Number() const { return _number; }
    // The direct base classes that are described, including interfaces.
    const std::vector<const TypeInfo*>& Bases() const { return _bases; }
    bool Is(std::type_index type) const;
    template <class T>
    bool Is() const {
        return Is(std::type_index(typeid(T)));
    }

    // All fields in the order of their description, those of base classes first.
    const std::vector<FieldInfo>& Fields() const { return _fields; }
    const FieldInfo* Field(std::string_view name) const;
    const std::vector<OperationInfo>& Operations() const { return _operations; }
    const OperationInfo* Operation(std::string_view name) const;

    bool CanMake() const { return _canMake; }
    std::unique_ptr<Component> MakeComponent() const;
    std::shared_ptr<Asset> MakeAsset() const { return _makeAsset ? _makeAsset() : nullptr; }
    bool IsAsset() const { return _fits != nullptr; }
    // Whether the asset or component is of this class.
    bool Fits(const Asset& asset) const { return _fits && _fits(asset); }
    bool Fits(const Component& component) const { return _fitsComponent && _fitsComponent(component); }

    // Reads the fields that `json` has. All others keep their value. Unknown names are reported if the context is
    // strict.
    void Read(const Json& json, void* owner, ReadContext& context) const;
    void ReadField(const std::string& name, const Json& json, void* owner, ReadContext& context) const;
    void WriteTo(Json& json, const void* owner) const;
    Json Write(const void* owner) const;
    void Copy(const void* from, void* to, const CopyMap& map) const;

    // Whether a component class overrides OnUpdate or OnLateUpdate, and so has to be called every frame.
    bool HasUpdate = false;
    bool HasLateUpdate = false;

private:
    friend struct TypeBuilder;
    friend void RegisterType(const TypeInfo& (*type)());

    static std::size_t NextNumber();

    std::string _name, _fullName;
    std::type_index _type = typeid(void);
    std::size_t _number = NextNumber();
    std::vector<const TypeInfo*> _bases;
    std::vector<FieldInfo> _fields;
    std::vector<OperationInfo> _operations;
    bool _canMake = false;
    Component* (*_makeComponent)() = nullptr;
    std::shared_ptr<Asset> (*_makeAsset)() = nullptr;
    bool (*_fits)(const Asset&) = nullptr;
    bool (*_fitsComponent)(const Component&) = nullptr;
    void (*_beforeWrite)(void*) = nullptr;
    void (*_afterRead)(void*, ReadContext&) = nullptr;
};

void RegisterType(const TypeInfo& (*type)());

template <class T>
struct Registered {
    Registered() { RegisterType(&TypeInfo::Of<T>); }
};

// Describes a class: lists its bases and the members that files may use, including private ones. Put this at the end of
// the class.
#define STAGE_DESCRIBE(Class, Bases, ...) BOOST_DESCRIBE_CLASS(Class, Bases, (), (), (__VA_ARGS__))

#define STAGE_JOIN_(a, b) a##b
#define STAGE_JOIN(a, b) STAGE_JOIN_(a, b)
// Lets files refer to this class by name. Put this into the class's source file.
#define STAGE_REGISTER(...) \
    [[maybe_unused]] static const ::stage::Registered<__VA_ARGS__> STAGE_JOIN(registered, __COUNTER__) {}

// These two macros compile the description of a class only once, not in every source that includes the class. They are
// worth it if many fields refer to the class. Put STAGE_COMPILED_ONCE below the class, and STAGE_COMPILE into its
// source file. Both belong inside namespace stage, and need the full name of the class.
#define STAGE_COMPILED_ONCE(...)                                                    \
    extern template const TypeInfo& TypeInfo::Of<__VA_ARGS__>();                    \
    extern template const ValueType& ValueTypeOf<detail::FieldWith<__VA_ARGS__>>(); \
    extern template const ValueType& ValueTypeOf<std::vector<detail::FieldWith<__VA_ARGS__>>>()
#define STAGE_COMPILE(...)                                                   \
    template const TypeInfo& TypeInfo::Of<__VA_ARGS__>();                    \
    template const ValueType& ValueTypeOf<detail::FieldWith<__VA_ARGS__>>(); \
    template const ValueType& ValueTypeOf<std::vector<detail::FieldWith<__VA_ARGS__>>>()

// Returns JSON text with the members in the order of their description. Replaces invalid UTF-8.
std::string JsonText(const Json& json, bool isIndented = false);
std::string JsonText(const ValueType& type, const void* value, bool isIndented = false);
bool ReadJsonText(std::string_view text, const ValueType& type, void* value);

// Returns `value` as JSON text. It must be plain data, without references to scene objects or assets.
template <class T>
std::string ToJsonText(const T& value, bool isIndented = false) {
    return JsonText(ValueTypeOf<T>(), &value, isIndented);
}
template <class T>
void FromJson(const Json& json, T& value, ReadContext& context) {
    ValueTypeOf<T>().Read(json, &value, context);
}
// Reads `value` from JSON text. If the text isn't valid JSON, returns false and leaves `value` as it is. If only parts
// of it don't fit, returns false and reads all other parts.
template <class T>
bool FromJsonText(std::string_view text, T& value) {
    return ReadJsonText(text, ValueTypeOf<T>(), &value);
}

}  // namespace stage

#include "stage/core/describe_impl.h"
