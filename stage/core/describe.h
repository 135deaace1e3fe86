// One description of a class serves templates, configuration files, plain JSON, wired events, and names in logs.
//
//     class Lamp : public Component {
//     public:
//         void SwitchOn();
//     private:
//         float _brightness = 1;
//         Ref<Image> _bulb;
//         STAGE_DESCRIBE(Lamp, (Component), SwitchOn, _brightness, _bulb)
//     };
//     STAGE_REGISTER(Lamp);      // in the source file: makes it from its name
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

// Only named here, since half of all sources see this header. Whoever looks into one includes "stage/core/json.h".
using Json = nlohmann::ordered_json;

class Asset;
class Component;
class Object;
class TypeInfo;

// What a value is read from besides its text. Problems never stop the rest.
class ReadContext {
public:
    virtual ~ReadContext() = default;

    // Remembered with the place in the file, as a JSON pointer.
    void Report(std::string_view problem);
    struct Problem {
        std::string place;
        std::string text;
    };
    const std::vector<Problem>& Problems() const { return _problems; }

    // Names the field or element that is read while this lives.
    class At {
    public:
        At(ReadContext& context, std::string step) : _context(context) { _context._place.push_back(std::move(step)); }
        ~At() { _context._place.pop_back(); }
        At(const At&) = delete;

    private:
        ReadContext& _context;
    };

    // Whether a field that the class does not have is a problem.
    virtual bool IsStrict() const { return true; }

    // Calls back once all objects of the file exist; with nothing when there is none of this name.
    virtual void FindObject(const std::string& path, std::function<void(Object*)> found);
    virtual std::shared_ptr<const Asset> FindAsset(const TypeInfo& type, const std::string& name);

protected:
    // Steps from the top of the file to what is being read.
    std::vector<std::string> _place;

private:
    std::vector<Problem> _problems;
};

// For data that another version of the game, or the server, has written: it may know more fields.
class DataContext final : public ReadContext {
public:
    bool IsStrict() const override { return false; }
};

// Tells what became of an entity in a copy: its twin inside the copy, or the entity itself outside.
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

// How values of one C++ type are read, written and copied. `value` points at such a value.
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
    // Of a list: its elements. Of a record: its class. Of a component or an asset: the class pointed at.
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

// A described function with one argument or none, which events may call.
struct OperationInfo {
    std::string_view Name;
    const ValueType* Argument;
    std::size_t Offset;
    void (*Call)(void* declaringObject, const void* argument);

    void operator()(void* owner, const void* argument) const {
        Call(static_cast<std::byte*>(owner) + Offset, argument);
    }
};

// `owner` is always the address of the whole object: dynamic_cast<void*>(component).
class TypeInfo {
public:
    template <class T>
    static const TypeInfo& Of();
    // Registered classes by simple or full name; nothing when unknown, or when a simple name is ambiguous.
    static const TypeInfo* Find(std::string_view name);
    static const TypeInfo* Find(std::type_index type);
    static std::vector<const TypeInfo*> All();

    const std::string& Name() const { return _name; }
    const std::string& FullName() const { return _fullName; }
    std::type_index Type() const { return _type; }
    // Small and unlike any other's: a place in lists by class.
    std::size_t Number() const { return _number; }
    // Direct bases, interfaces included, as far as they are described.
    const std::vector<const TypeInfo*>& Bases() const { return _bases; }
    bool Is(std::type_index type) const;
    template <class T>
    bool Is() const {
        return Is(std::type_index(typeid(T)));
    }

    // In order of declaration, those of base classes first.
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

    // Unknown names are reported, missing ones keep their value.
    void Read(const Json& json, void* owner, ReadContext& context) const;
    void ReadField(const std::string& name, const Json& json, void* owner, ReadContext& context) const;
    void WriteTo(Json& json, const void* owner) const;
    Json Write(const void* owner) const;
    void Copy(const void* from, void* to, const CopyMap& map) const;

    // Which frame callbacks a component class has; see Component.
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

// Stands at the end of a class: its bases, and whatever files may know of it, private or not.
#define STAGE_DESCRIBE(Class, Bases, ...) BOOST_DESCRIBE_CLASS(Class, Bases, (), (), (__VA_ARGS__))

#define STAGE_JOIN_(a, b) a##b
#define STAGE_JOIN(a, b) STAGE_JOIN_(a, b)
// Lets files name this class. Stands in its source file.
#define STAGE_REGISTER(...) \
    [[maybe_unused]] static const ::stage::Registered<__VA_ARGS__> STAGE_JOIN(registered, __COUNTER__) {}

// For classes that many fields point at: their descriptions are compiled once, not in every source that sees them.
// STAGE_COMPILED_ONCE stands below the class, STAGE_COMPILE in its source; both inside namespace stage, full names.
#define STAGE_COMPILED_ONCE(...)                                                    \
    extern template const TypeInfo& TypeInfo::Of<__VA_ARGS__>();                    \
    extern template const ValueType& ValueTypeOf<detail::FieldWith<__VA_ARGS__>>(); \
    extern template const ValueType& ValueTypeOf<std::vector<detail::FieldWith<__VA_ARGS__>>>()
#define STAGE_COMPILE(...)                                                   \
    template const TypeInfo& TypeInfo::Of<__VA_ARGS__>();                    \
    template const ValueType& ValueTypeOf<detail::FieldWith<__VA_ARGS__>>(); \
    template const ValueType& ValueTypeOf<std::vector<detail::FieldWith<__VA_ARGS__>>>()

// Members in the order of their description. A broken character in a text is replaced.
std::string JsonText(const Json& json, bool isIndented = false);
std::string JsonText(const ValueType& type, const void* value, bool isIndented = false);
bool ReadJsonText(std::string_view text, const ValueType& type, void* value);

// Plain data, without references to scene objects or assets.
template <class T>
std::string ToJsonText(const T& value, bool isIndented = false) {
    return JsonText(ValueTypeOf<T>(), &value, isIndented);
}
template <class T>
void FromJson(const Json& json, T& value, ReadContext& context) {
    ValueTypeOf<T>().Read(json, &value, context);
}
// False when something in the text was wrong; what was right has been read.
template <class T>
bool FromJsonText(std::string_view text, T& value) {
    return ReadJsonText(text, ValueTypeOf<T>(), &value);
}

}  // namespace stage

#include "stage/core/describe_impl.h"
