// Builds descriptions from C++ types. To describe a new kind of value, specialize ValueTraits beside its definition.
#pragma once

#include <limits>

namespace stage {

// Turns C++ types into the run-time descriptions that ValueType and TypeInfo offer. A
// specialization of ValueTraits gives the Kind, Read and Write of a type, and where needed Copy,
// Element and Class. TypedValue puts these static functions behind the virtual functions of
// ValueType, and ValueTypeOf keeps one such object per type. For classes, TypeBuilder fills a
// TypeInfo on the first call of TypeInfo::Of: first the members of the bases, moved to their place
// in the derived class, then the class's own. Reading and copying then work with untyped addresses
// plus stored offsets, so an address has to match the type of its description exactly.
template <class T>
struct ValueTraits;

namespace detail {

// Json is incomplete in this header, so the templates below can't call its members. They go
// through these functions, which take JSON by reference and otherwise use plain types.
bool IsNull(const Json& json);
bool ReadBool(const Json& json, bool& value, ReadContext& context);
// The callers use the number only after a result of true. That is how a value that can't be read
// leaves the field as it was. ReadInteger, ReadText and ReadNumbers are used in the same way.
bool ReadNumber(const Json& json, double& value, ReadContext& context);
bool ReadInteger(const Json& json, std::int64_t min, std::int64_t max, std::int64_t& value, ReadContext& context);
// Returns the double with the same shortest decimal form as `value`, so that 0.1f is written as 0.1.
double Readable(float value);
bool ReadText(const Json& json, std::string& value, ReadContext& context);
// Reads a list of exactly `count` numbers.
bool ReadNumbers(const Json& json, float* values, std::size_t count, ReadContext& context);
// Reads an enumerator into `number` or into `name`. True if the file gives a number.
bool ReadEnumerator(const Json& json, std::int64_t& number, std::string& name, ReadContext& context);
bool ReadListSize(const Json& json, std::size_t& size, ReadContext& context);
const Json& ElementAt(const Json& list, std::size_t index);

void WriteNull(Json& json);
void WriteBool(Json& json, bool value);
void WriteInteger(Json& json, std::int64_t value);
void WriteUnsigned(Json& json, std::uint64_t value);
void WriteNumber(Json& json, double value);
void WriteText(Json& json, std::string value);
void WriteNumbers(Json& json, std::initializer_list<float> values);
void BeginList(Json& json);
// Use the returned reference before adding the next element: a growing list may move its elements.
Json& AddElement(Json& list);
void WriteReference(Json& json, const Entity* entity);

// `matches` is a plain function pointer, so this function needn't be a template. The wanted type
// is known only inside the function that is passed.
Component* FindComponent(Object& object, bool (*matches)(Component*));
std::string AssetName(const Asset* asset);

// True for a shared pointer to a const class. It doesn't check that the class derives from Asset,
// because that would need the complete class, while std::is_class_v also accepts one that is
// merely declared.
template <class T>
constexpr bool IsAssetPointer = false;
template <class T>
constexpr bool IsAssetPointer<std::shared_ptr<const T>> = std::is_class_v<T>;

// The type of a field for a T: a shared pointer to an asset, a Ref to a component, and anything else by value.
template <class T>
using FieldWith = std::conditional_t<std::is_base_of_v<Asset, T>, std::shared_ptr<const T>,
    std::conditional_t<std::is_base_of_v<Component, T>, Ref<T>, T>>;

}  // namespace detail

// bool is also an integral type. This full specialization takes precedence over the one for
// integers below.
template <>
struct ValueTraits<bool> {
    static constexpr ValueKind Kind = ValueKind::Bool;
    static void Read(const Json& json, bool& value, ReadContext& context) { detail::ReadBool(json, value, context); }
    static void Write(Json& json, bool value) { detail::WriteBool(json, value); }
};

template <std::integral T>
struct ValueTraits<T> {
    // Depends on the size alone: a std::uint32_t is an Int, although its largest values don't fit
    // into a signed 32-bit integer.
    static constexpr ValueKind Kind = sizeof(T) > 4 ? ValueKind::Long : ValueKind::Int;
    static void Read(const Json& json, T& value, ReadContext& context) {
        std::int64_t number = 0;
        // The limits are passed as std::int64_t. For std::uint8_t they are 0 and 255. The maximum
        // of std::uint64_t doesn't fit and would turn into -1, so 8-byte types use the maximum of
        // std::int64_t instead.
        constexpr auto max = sizeof(T) == 8 ? std::numeric_limits<std::int64_t>::max()
                                            : static_cast<std::int64_t>(std::numeric_limits<T>::max());
        if (detail::ReadInteger(json, static_cast<std::int64_t>(std::numeric_limits<T>::min()), max, number, context))
            value = static_cast<T>(number);
    }
    static void Write(Json& json, T value) {
        // Unsigned values have their own path, because a std::uint64_t from 2^63 upwards would
        // become negative as a std::int64_t.
        if constexpr (std::is_signed_v<T>) detail::WriteInteger(json, value);
        else detail::WriteUnsigned(json, value);
    }
};

template <std::floating_point T>
struct ValueTraits<T> {
    static constexpr ValueKind Kind = ValueKind::Float;
    static void Read(const Json& json, T& value, ReadContext& context) {
        if (double number = 0; detail::ReadNumber(json, number, context)) value = static_cast<T>(number);
    }
    static void Write(Json& json, T value) {
        // Widening a float directly would put digits such as 0.10000000149011612 into the file. A
        // double needs no such step.
        if constexpr (std::is_same_v<T, float>) detail::WriteNumber(json, detail::Readable(value));
        else detail::WriteNumber(json, value);
    }
};

template <>
struct ValueTraits<std::string> {
    static constexpr ValueKind Kind = ValueKind::Text;
    static void Read(const Json& json, std::string& value, ReadContext& context) {
        detail::ReadText(json, value, context);
    }
    static void Write(Json& json, const std::string& value) { detail::WriteText(json, value); }
};

template <DescribedEnum T>
struct ValueTraits<T> {
    static constexpr ValueKind Kind = ValueKind::Enumeration;
    static void Read(const Json& json, T& value, ReadContext& context) {
        std::int64_t number = 0;
        std::string name;
        // A number takes the same path as a name: 2 becomes the text "2" and is then parsed.
        // IsEnumerator afterwards rejects a parsed value that isn't one of the enumerators.
        if (detail::ReadEnumerator(json, number, name, context)) name = std::to_string(number);
        // With no name there is nothing to parse. The value stays as it is, and nothing more is
        // reported here.
        if (name.empty()) return;
        const auto parsed = ParseEnum<T>(name);
        if (parsed && IsEnumerator(*parsed)) value = *parsed;
        else context.Report("\"" + name + "\" is not one of the names allowed here");
    }
    static void Write(Json& json, T value) { detail::WriteText(json, EnumName(value)); }
};

template <>
struct ValueTraits<Vector2> {
    static constexpr ValueKind Kind = ValueKind::Vector2;
    static void Read(const Json& json, Vector2& value, ReadContext& context) {
        // The array is uninitialized, so it may be used only if ReadNumbers succeeds. Going
        // through it also means that a bad list never changes just one of the coordinates.
        if (float v[2]; detail::ReadNumbers(json, v, 2, context)) value = {v[0], v[1]};
    }
    static void Write(Json& json, Vector2 v) { detail::WriteNumbers(json, {v.x, v.y}); }
};

template <>
struct ValueTraits<Vector3> {
    static constexpr ValueKind Kind = ValueKind::Vector3;
    static void Read(const Json& json, Vector3& value, ReadContext& context) {
        if (float v[3]; detail::ReadNumbers(json, v, 3, context)) value = {v[0], v[1], v[2]};
    }
    static void Write(Json& json, Vector3 v) { detail::WriteNumbers(json, {v.x, v.y, v.z}); }
};

template <>
struct ValueTraits<Rect> {
    static constexpr ValueKind Kind = ValueKind::Rect;
    static void Read(const Json& json, Rect& value, ReadContext& context) {
        // The order in files is x, y, width, height. Write lists the members by name, but here the
        // order of the members in Rect decides, so the two must stay in step.
        if (float v[4]; detail::ReadNumbers(json, v, 4, context)) value = {v[0], v[1], v[2], v[3]};
    }
    static void Write(Json& json, Rect v) { detail::WriteNumbers(json, {v.x, v.y, v.width, v.height}); }
};

// A colour in a file: "#RRGGBB", "#RRGGBBAA", or the name of a colour of the theme.
template <>
struct ValueTraits<Color> {
    static constexpr ValueKind Kind = ValueKind::Color;
    static void Read(const Json& json, Color& value, ReadContext& context);
    static void Write(Json& json, Color value);
};
// A function that finds a colour by name. The theme provides it.
using ColorFinder = std::function<std::optional<Color>(std::string_view)>;
void SetColorNames(ColorFinder find);
std::optional<Color> ParseColor(std::string_view text);
std::string ColorCode(Color color);

template <>
struct ValueTraits<Json> {
    static constexpr ValueKind Kind = ValueKind::Json;
    static void Read(const Json& json, Json& value, ReadContext& context);
    static void Write(Json& json, const Json& value);
};

// A Json field for headers that don't include "stage/core/json.h". Null if the file has no value for it.
template <>
struct ValueTraits<std::shared_ptr<Json>> {
    // There is no Copy here, so copying a field copies the pointer: the original and the copy then
    // share one JSON value.
    static constexpr ValueKind Kind = ValueKind::Json;
    static void Read(const Json& json, std::shared_ptr<Json>& value, ReadContext& context);
    static void Write(Json& json, const std::shared_ptr<Json>& value);
};

// T must be default constructible and copyable. A std::vector<bool> doesn't work here, because its
// elements have no addresses to read into.
template <class T>
struct ValueTraits<std::vector<T>> {
    static constexpr ValueKind Kind = ValueKind::List;
    static void Read(const Json& json, std::vector<T>& value, ReadContext& context) {
        std::size_t size = 0;
        if (!detail::ReadListSize(json, size, context)) return;
        // Fill the list in place: references inside it are looked up later, and stored at these addresses.
        value.assign(size, T{});
        // An element that can't be read keeps its default, and the loop goes on. If the second of
        // three integers is unreadable, the list still has three elements, with 0 in the middle.
        for (std::size_t i = 0; i < size; ++i) {
            ReadContext::At at(context, std::to_string(i));
            ValueTypeOf<T>().Read(detail::ElementAt(json, i), &value[i], context);
        }
    }
    static void Write(Json& json, const std::vector<T>& value) {
        // This comes before the loop so that an empty vector is written as well. Without it,
        // `json` would stay untouched.
        detail::BeginList(json);
        for (const T& element : value) ValueTypeOf<T>().WriteTo(detail::AddElement(json), &element);
    }
    // Copies element by element, so that references inside the elements pass through `map`.
    // Assigning the whole vector would leave them pointing at the originals.
    static void Copy(const std::vector<T>& from, std::vector<T>& to, const CopyMap& map) {
        to.resize(from.size());
        for (std::size_t i = 0; i < from.size(); ++i) ValueTypeOf<T>().Copy(&from[i], &to[i], map);
    }
    static const ValueType* Element() { return &ValueTypeOf<T>(); }
};

template <class T>
struct ValueTraits<std::optional<T>> {
    static constexpr ValueKind Kind = ValueTraits<T>::Kind;
    static void Read(const Json& json, std::optional<T>& value, ReadContext& context) {
        // Null empties the optional. Any other value first replaces the content with a new T, so
        // nothing of the old content survives: record fields that the file leaves out get their
        // defaults. If the value can't be read, the optional holds a default T and isn't empty.
        if (detail::IsNull(json)) value.reset();
        else ValueTypeOf<T>().Read(json, &value.emplace(), context);
    }
    static void Write(Json& json, const std::optional<T>& value) {
        if (value) ValueTypeOf<T>().WriteTo(json, &*value);
        else detail::WriteNull(json);
    }
};

// A reference to an object or component. Files give the object's name; the first component that fits is taken.
template <class T>
struct ValueTraits<Ref<T>> {
    static constexpr ValueKind Kind = std::is_same_v<T, Object> ? ValueKind::Object : ValueKind::Component;
    static void Read(const Json& json, Ref<T>& value, ReadContext& context) {
        if (detail::IsNull(json)) {
            value = nullptr;
            return;
        }
        std::string path;
        if (!detail::ReadText(json, path, context)) return;
        // The function may run long after Read has returned. It captures `value` and `context` by
        // reference, so both must still exist at the same addresses by then. `path` is a local
        // variable and is therefore captured by copy.
        context.FindObject(path, [&value, &context, path](Object* object) {
            // `object` is null if the path leads nowhere. A reference to an Object then becomes
            // null, while a reference to a component keeps its value.
            if constexpr (std::is_same_v<T, Object>) {
                value = object;
            } else if (object) {
                // FindComponent returns a Component, so the result has to be cast once more.
                // dynamic_cast also reaches a T that doesn't derive from Component, such as an
                // interface that the component implements.
                Component* found =
                    detail::FindComponent(*object, [](Component* c) { return dynamic_cast<T*>(c) != nullptr; });
                if (found) value = Ref<T>(dynamic_cast<T*>(found));
                else context.Report("\"" + path + "\" has no component that fits here");
            }
        });
    }
    static void Write(Json& json, const Ref<T>& value) {
        detail::WriteReference(json, value ? dynamic_cast<const Entity*>(value.Get()) : nullptr);
    }
    static void Copy(const Ref<T>& from, Ref<T>& to, const CopyMap& map) {
        if (!from) {
            to = nullptr;
            return;
        }
        Entity* original = dynamic_cast<Entity*>(from.Get());
        Entity* twin = map(original);
        // If the target is copied too, the new reference points at its copy; otherwise it keeps
        // pointing at the original. When a panel is copied with its button, the new panel refers
        // to the new button, but still to the same object outside the panel.
        to = twin == original ? from : Ref<T>(dynamic_cast<T*>(twin));
    }
    static const TypeInfo* Class() {
        if constexpr (std::is_same_v<T, Object>) return nullptr;
        else return &TypeInfo::Of<T>();
    }
};

// A reference to an asset. Files give its name.
template <class T>
    requires detail::IsAssetPointer<std::shared_ptr<const T>>
struct ValueTraits<std::shared_ptr<const T>> {
    static constexpr ValueKind Kind = ValueKind::Asset;
    static void Read(const Json& json, std::shared_ptr<const T>& value, ReadContext& context) {
        if (detail::IsNull(json)) return value.reset();
        std::string name;
        if (!detail::ReadText(json, name, context)) return;
        // The cast gives null for an asset of another class, so a wrong kind and a missing asset
        // are reported alike. The field is null afterwards and doesn't keep its old asset, unlike
        // when the JSON holds no text at all.
        value = std::dynamic_pointer_cast<const T>(context.FindAsset(TypeInfo::Of<T>(), name));
        if (!value) context.Report("there is no asset \"" + name + "\" of this kind");
    }
    static void Write(Json& json, const std::shared_ptr<const T>& value) {
        if (value) detail::WriteText(json, detail::AssetName(value.get()));
        else detail::WriteNull(json);
    }
    static const TypeInfo* Class() { return &TypeInfo::Of<T>(); }
};

// A field whose type is a described class.
template <class T>
    requires(std::is_class_v<T> && boost::describe::has_describe_members<T>::value)
struct ValueTraits<T> {
    static constexpr ValueKind Kind = ValueKind::Record;
    static void Read(const Json& json, T& value, ReadContext& context) {
        // The field holds the record itself, so `&value` is the address of the whole object, as
        // TypeInfo requires.
        TypeInfo::Of<T>().Read(json, &value, context);
    }
    static void Write(Json& json, const T& value) { TypeInfo::Of<T>().WriteTo(json, &value); }
    // Goes through the description instead of assigning, so that references inside the record are
    // redirected by `map`.
    static void Copy(const T& from, T& to, const CopyMap& map) { TypeInfo::Of<T>().Copy(&from, &to, map); }
    static const TypeInfo* Class() { return &TypeInfo::Of<T>(); }
};

// The general ValueTraits is declared but never defined, so this is false for a type without a
// specialization. The compiler may remember the answer, so a specialization must be visible before
// the type is first used as a value.
template <class T>
concept ValueDescribed = requires { ValueTraits<T>::Kind; };

namespace detail {

// Don't use make_shared: instantiating it for every class takes longer to compile than the rest of this header.
template <class T>
std::shared_ptr<void> MakeAny() {
    // The pointer and the deleter have the same types for all T, because the unary plus turns the
    // lambda into a plain function pointer. So one kind of std::shared_ptr control block serves
    // all of them. `new T()` also sets plain numbers to zero.
    return {static_cast<void*>(new T()), +[](void* value) { delete static_cast<T*>(value); }};
}

// The casts from void* check nothing: `value` must point at exactly a T, not at a class derived
// from it or at one of its bases. Make is virtual and so is compiled for each T used here, which
// means that T must be default constructible.
template <class T>
class TypedValue final : public ValueType {
    using Traits = ValueTraits<T>;

public:
    TypedValue() : ValueType(Traits::Kind, typeid(T)) {}
    void Read(const Json& json, void* value, ReadContext& context) const override {
        Traits::Read(json, *static_cast<T*>(value), context);
    }
    void WriteTo(Json& json, const void* value) const override { Traits::Write(json, *static_cast<const T*>(value)); }
    void Copy(const void* from, void* to, const CopyMap& map) const override {
        // Without a Copy in the traits, the value is simply assigned. A new specialization whose
        // values contain references to objects must define Copy; if it is missing or misspelled,
        // the code still compiles, but the copies refer to the originals.
        if constexpr (requires { &Traits::Copy; })
            Traits::Copy(*static_cast<const T*>(from), *static_cast<T*>(to), map);
        else *static_cast<T*>(to) = *static_cast<const T*>(from);
    }
    std::shared_ptr<void> Make() const override { return MakeAny<T>(); }
    const ValueType* Element() const override {
        if constexpr (requires { Traits::Element(); }) return Traits::Element();
        else return nullptr;
    }
    const TypeInfo* Class() const override {
        if constexpr (requires { Traits::Class(); }) return Traits::Class();
        else return nullptr;
    }
};

std::string TypeName(const std::type_info& type);

// Returns a pointer to memory with the size of a T. No T is ever constructed there: only the addresses of its parts are
// compared.
template <class T>
T* Dummy() {
    // Static, so that the address stays valid after the return, and aligned like a T, so that its
    // parts lie where they would in a real object.
    alignas(T) static std::byte memory[sizeof(T)];
    return reinterpret_cast<T*>(memory);
}

template <class From, class To>
std::size_t Distance(const From* from, const To* to) {
    // `to` must not lie before `from`: the result is unsigned, and a negative distance would wrap
    // to a huge number.
    return static_cast<std::size_t>(reinterpret_cast<const std::byte*>(to) - reinterpret_cast<const std::byte*>(from));
}

// Finds the argument type of a member function. The general form has no definition, so describing
// a function that is const or noexcept, or that has two parameters, doesn't compile. The return
// type is free, because the result is dropped.
template <class F>
struct OperationOf;
template <class C, class R>
struct OperationOf<R (C::*)()> {
    using Argument = void;
};
// A parameter of type `const std::string&` gives std::string, a type that ValueTypeOf can
// describe. Call passes a const value, so a parameter that is a non-const reference doesn't
// compile.
template <class C, class R, class A>
struct OperationOf<R (C::*)(A)> {
    using Argument = std::remove_cvref_t<A>;
};

// Whether T, or a base class between T and Component, overrides a frame callback. If the callback isn't public, this
// can't be checked, and the answer is true.
#define STAGE_OVERRIDES(T, Base, Name)                                                                           \
    [] {                                                                                                         \
        if constexpr (requires { &T::Name; }) return !std::is_same_v<decltype(&T::Name), decltype(&Base::Name)>; \
        else return true;                                                                                        \
    }()

}  // namespace detail

template <class T>
const ValueType& ValueTypeOf() {
    static_assert(ValueDescribed<T>, "describe this type, or specialize ValueTraits beside its definition");
    // Created on the first call and kept, so callers can store its address. Creating it doesn't
    // build the description of a class: Class() asks for that later.
    static const detail::TypedValue<T> type;
    return type;
}

// A friend of TypeInfo, so that it can fill the private members. Outside this builder,
// descriptions are handed out as const.
struct TypeBuilder {
    template <class T>
    static TypeInfo Build() {
        TypeInfo info;
        info._type = typeid(T);
        info._fullName = detail::TypeName(typeid(T));
        info._name = SimpleName(info._fullName);
        // Don't use Boost's public functions for these lists. They sort the members by access first, which takes as
        // long to compile as everything else here.
        if constexpr (boost::describe::has_describe_bases<T>::value)
            AddBases<T>(info, decltype(boost_base_descriptor_fn(static_cast<T**>(nullptr)))());
        // STAGE_DESCRIBE puts all members into the private list, whatever their access is, so this
        // one list is enough. The call must follow AddBases, because TypeInfo promises the fields
        // of base classes first. decltype supplies only the type of the list; the function is
        // never called.
        if constexpr (boost::describe::has_describe_members<T>::value)
            AddMembers<T>(info, decltype(boost_private_member_descriptor_fn(static_cast<T**>(nullptr)))());
        // An abstract class, or one without a public default constructor, is described but can't
        // be made. _canMake is also set for plain records, which get neither of the two functions
        // below.
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) {
            info._canMake = true;
            if constexpr (std::is_base_of_v<Component, T>) info._makeComponent = []() -> Component* { return new T(); };
            if constexpr (std::is_base_of_v<Asset, T>)
                info._makeAsset = []() { return std::shared_ptr<Asset>(new T()); };
        }
        // Set for asset classes alone. IsAsset relies on this, as it only checks whether _fits is
        // null.
        if constexpr (std::is_base_of_v<Asset, T>)
            info._fits = [](const Asset& asset) { return std::is_same_v<T, Asset> || dynamic_cast<const T*>(&asset); };
        if constexpr (std::is_base_of_v<Component, T>)
            info._fitsComponent = [](const Component& component) {
                return std::is_same_v<T, Component> || dynamic_cast<const T*>(&component);
            };
        // The callbacks are recognized by name, and an inherited one counts too. One that isn't
        // accessible from here, such as a private one, is ignored without an error.
        if constexpr (requires(T& t) { t.OnBeforeSerialize(); })
            info._beforeWrite = [](void* owner) { static_cast<T*>(owner)->OnBeforeSerialize(); };
        // If a class has both forms, the one without a context is used.
        if constexpr (requires(T& t) { t.OnAfterDeserialize(); })
            info._afterRead = [](void* owner, ReadContext&) { static_cast<T*>(owner)->OnAfterDeserialize(); };
        else if constexpr (requires(T& t, ReadContext& context) { t.OnAfterDeserialize(context); })
            info._afterRead = [](void* owner, ReadContext& context) {
                static_cast<T*>(owner)->OnAfterDeserialize(context);
            };
        // Component itself is left out, so its HasUpdate and HasLateUpdate stay false.
        if constexpr (std::is_base_of_v<Component, T> && !std::is_same_v<Component, T>)
            FindCallbacks<T, Component>(info);
        return info;
    }

private:
    static std::string SimpleName(const std::string& fullName);

    // `&T::OnUpdate` has the type of the class that declares the function. If Lamp merely inherits
    // it, the type is that of a Component member and the answer is false; if Lamp overrides it,
    // the type names Lamp and the answer is true. C is a template parameter so that Component's
    // members are looked up only on instantiation, when the class must be complete.
    template <class T, class C>
    static void FindCallbacks(TypeInfo& info) {
        info.HasUpdate = STAGE_OVERRIDES(T, C, OnUpdate);
        info.HasLateUpdate = STAGE_OVERRIDES(T, C, OnLateUpdate);
    }

    // The list object carries no data; it is there so that the compiler can deduce Bases. The fold
    // over the comma runs from left to right, which keeps the order of the description.
    template <class T, template <class...> class List, class... Bases>
    static void AddBases(TypeInfo& info, List<Bases...>) {
        (AddBase<T, typename Bases::type>(info), ...);
    }
    template <class T, template <class...> class List, class... Members>
    static void AddMembers(TypeInfo& info, List<Members...>) {
        (AddMember<T, Members>(info), ...);
    }

    template <class T, class B>
    static void AddBase(TypeInfo& info) {
        // Builds the base's description first if it doesn't exist yet. That one already includes
        // the members of its own bases, so one level is enough here. It is never destroyed before
        // the program ends, so its address can be kept.
        const TypeInfo& base = TypeInfo::Of<B>();
        info._bases.push_back(&base);
        const T* derived = detail::Dummy<T>();
        // For an ordinary base, this conversion adds a fixed distance and doesn't look into the
        // memory. A virtual base wouldn't work, because its place has to be read from a real
        // object.
        const std::size_t offset = detail::Distance(derived, static_cast<const B*>(derived));
        // Works on a copy, so the base's own description stays unchanged. If the base starts at
        // byte 16 and its field is at offset 8, the field is at offset 24 in the derived class.
        // DeclaredIn still names the base.
        for (FieldInfo field : base.Fields()) {
            field.Offset += offset;
            info._fields.push_back(field);
        }
        for (OperationInfo operation : base.Operations()) {
            // Call casts to the class that declares the function, so the offset must lead from the
            // whole object to that part.
            operation.Offset += offset;
            info._operations.push_back(operation);
        }
    }

    template <class T, class D>
    static void AddMember(TypeInfo& info) {
        if constexpr (std::is_member_function_pointer_v<std::remove_const_t<decltype(D::pointer)>>)
            AddOperation<T, D>(info);
        else AddField<T, D>(info);
    }

    template <class T, class D>
    static void AddField(TypeInfo& info) {
        using Value = std::remove_reference_t<decltype(std::declval<T&>().*D::pointer)>;
        const T* owner = detail::Dummy<T>();
        // Both functions are stored, not called. Calling TypeInfo::Of<T>() here would enter the
        // initialization of the same static variable again, which is undefined behaviour.
        info._fields.push_back(
            {D::name, &ValueTypeOf<Value>, detail::Distance(owner, &(owner->*D::pointer)), &TypeInfo::Of<T>});
    }

    // D::pointer is a constant, so its type is const, and no form of OperationOf would match it
    // without remove_const.
    template <class T, class D>
    static void AddOperation(TypeInfo& info) {
        using Shape = detail::OperationOf<std::remove_const_t<decltype(D::pointer)>>;
        using Argument = typename Shape::Argument;
        // The offset is 0 because T declares the function itself; AddBase adds to it for derived
        // classes. Argument stays null if the function takes none.
        OperationInfo operation{D::name, nullptr, 0, nullptr};
        if constexpr (std::is_void_v<Argument>) {
            operation.Call = [](void* owner, const void*) { (static_cast<T*>(owner)->*D::pointer)(); };
        } else {
            operation.Argument = &ValueTypeOf<Argument>();
            // `argument` must point at a value of the type that operation.Argument describes. It
            // is dereferenced without a check, so it must not be null.
            operation.Call = [](void* owner, const void* argument) {
                (static_cast<T*>(owner)->*D::pointer)(*static_cast<const Argument*>(argument));
            };
        }
        info._operations.push_back(operation);
    }
};

template <class T>
const TypeInfo& TypeInfo::Of() {
    // Built once, on the first call. Meanwhile, Build calls Of only for the base classes, so the
    // nested calls climb the hierarchy and come to an end.
    static const TypeInfo info = TypeBuilder::Build<T>();
    return info;
}

// These common types are compiled in one source file instead of in each one that uses them. A type
// added here also needs its explicit instantiation in a source file, or linking fails.
extern template const ValueType& ValueTypeOf<bool>();
extern template const ValueType& ValueTypeOf<std::int32_t>();
extern template const ValueType& ValueTypeOf<std::int64_t>();
extern template const ValueType& ValueTypeOf<float>();
extern template const ValueType& ValueTypeOf<std::string>();
extern template const ValueType& ValueTypeOf<Vector2>();
extern template const ValueType& ValueTypeOf<Vector3>();
extern template const ValueType& ValueTypeOf<Color>();
extern template const ValueType& ValueTypeOf<Rect>();
extern template const ValueType& ValueTypeOf<Json>();
extern template const ValueType& ValueTypeOf<std::vector<std::string>>();
extern template const ValueType& ValueTypeOf<std::vector<std::int32_t>>();

}  // namespace stage
