/*
 * Keeps the registry of described types and uses their descriptions to read, write and copy
 * values. RegisterType just stores functions; the first lookup calls them and fills the maps.
 * TypeInfo then goes through the fields of an object and hands each to its value type, for which
 * the traits and the detail functions below convert single values from and to JSON. Mistakes go to
 * the ReadContext, which adds the place, and reading continues with the next field.
 */
#include "stage/core/describe.h"

#include <atomic>
#include <map>

#include <boost/core/demangle.hpp>

#include "stage/core/json.h"
#include "stage/core/log.h"

namespace stage {

namespace {

struct Registry {
    std::vector<const TypeInfo& (*)()> types;
    // All registered types. The list is built from `types` when it is first needed: the description of a type may need
    // those of types that are registered after it.
    std::vector<const TypeInfo*> all;
    // Holds full and short names. Null marks a short name that several types share.
    std::map<std::string, const TypeInfo*, std::less<>> byName;
    std::map<std::type_index, const TypeInfo*> byType;
};

Registry& TheRegistry() {
    // Made at the first call, so types can register during static initialization, whatever the
    // order of the source files.
    static Registry registry;
    return registry;
}

Registry& FilledRegistry() {
    Registry& registry = TheRegistry();
    // Compares sizes instead of keeping a flag, so types registered after the first lookup are
    // added by the next one.
    while (registry.all.size() < registry.types.size()) {
        const TypeInfo& type = registry.types[registry.all.size()]();
        registry.all.push_back(&type);
        registry.byType.emplace(type.Type(), &type);
        registry.byName.insert_or_assign(type.FullName(), &type);
        // With a::Panel and b::Panel, "Panel" first leads to a::Panel and then becomes null, while
        // both full names stay usable. A type outside a namespace finds its own entry from the
        // line above, which is no clash.
        const auto [known, isNew] = registry.byName.emplace(type.Name(), &type);
        if (!isNew && known->second != &type) known->second = nullptr;
    }
    return registry;
}

ColorFinder& ColorNames() {
    static ColorFinder names;
    return names;
}

}  // namespace

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    // Changes ASCII letters only, whatever the locale; other characters must be identical. Given
    // both ends, std::equal also returns false for different lengths.
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](char x, char y) { return lower(x) == lower(y); });
}

void ReadContext::Report(std::string_view problem) {
    // The steps children, 0 and Text become "/children/0/Text". A slash within a step is written
    // as "~1", so it can't be taken for a separator.
    Json::json_pointer place;
    for (const std::string& step : _place) place.push_back(step);
    _problems.push_back({place.to_string(), std::string(problem)});
}

// The callback is dropped, so what waits for the object is not changed.
void ReadContext::FindObject(const std::string& path, std::function<void(Object*)>) {
    Report("\"" + path + "\" refers to an object, but only templates have objects");
}

std::shared_ptr<const Asset> ReadContext::FindAsset(const TypeInfo&, const std::string&) { return nullptr; }

void RegisterType(const TypeInfo& (*type)()) { TheRegistry().types.push_back(type); }

std::size_t TypeInfo::NextNumber() {
    static std::atomic<std::size_t> last = 0;
    return last++;
}

// Null means that the name is unknown or that several types share it.
const TypeInfo* TypeInfo::Find(std::string_view name) {
    const auto& names = FilledRegistry().byName;
    const auto found = names.find(name);
    return found == names.end() ? nullptr : found->second;
}

const TypeInfo* TypeInfo::Find(std::type_index type) {
    const auto& types = FilledRegistry().byType;
    const auto found = types.find(type);
    return found == types.end() ? nullptr : found->second;
}

std::vector<const TypeInfo*> TypeInfo::All() { return FilledRegistry().all; }

bool TypeInfo::Is(std::type_index type) const {
    return _type == type ||
           std::any_of(_bases.begin(), _bases.end(), [&](const TypeInfo* base) { return base->Is(type); });
}

const FieldInfo* TypeInfo::Field(std::string_view name) const {
    // If a class and its base both have a field of this name, take the class's own.
    const auto found =
        std::find_if(_fields.rbegin(), _fields.rend(), [&](const FieldInfo& f) { return f.Name == name; });
    return found == _fields.rend() ? nullptr : &*found;
}

const OperationInfo* TypeInfo::Operation(std::string_view name) const {
    const auto found =
        std::find_if(_operations.rbegin(), _operations.rend(), [&](const OperationInfo& o) { return o.Name == name; });
    return found == _operations.rend() ? nullptr : &*found;
}

// Changes just the fields that the JSON names, which lets a template adjust a component that
// already has values. _afterRead runs even if a field had a problem, but not if the JSON isn't an
// object.
void TypeInfo::Read(const Json& json, void* owner, ReadContext& context) const {
    if (!json.is_object()) return context.Report("expected an object with the fields of " + _name);
    for (const auto& [name, value] : json.items()) ReadField(name, value, owner, context);
    if (_afterRead) _afterRead(owner, context);
}

void TypeInfo::ReadField(const std::string& name, const Json& json, void* owner, ReadContext& context) const {
    ReadContext::At at(context, name);
    if (const FieldInfo* field = Field(name)) field->Type().Read(json, field->In(owner), context);
    else if (context.IsStrict()) context.Report(_name + " has no field of this name");
}

void TypeInfo::WriteTo(Json& json, const void* owner) const {
    // This step may change the owner, hence the const_cast, and has to run before the fields are
    // written.
    if (_beforeWrite) _beforeWrite(const_cast<void*>(owner));
    json = Json::object();
    // Two fields of the same name share one key. The later one overwrites the earlier, and it is
    // also the one that Field finds.
    for (const FieldInfo& field : _fields) field.Type().WriteTo(json[std::string(field.Name)], field.In(owner));
}

Json TypeInfo::Write(const void* owner) const {
    Json json;
    WriteTo(json, owner);
    return json;
}

Json ValueType::Write(const void* value) const {
    Json json;
    WriteTo(json, value);
    return json;
}

void TypeInfo::Copy(const void* from, void* to, const CopyMap& map) const {
    for (const FieldInfo& field : _fields) field.Type().Copy(field.In(from), field.In(to), map);
}

std::string TypeBuilder::SimpleName(const std::string& fullName) {
    // Cuts off the template arguments first, as they may contain "::" themselves:
    // "a::List<b::Item>" becomes "a::List" and then "List".
    const std::string plain = fullName.substr(0, fullName.find('<'));
    const std::size_t colon = plain.rfind("::");
    return colon == plain.npos ? plain : plain.substr(colon + 2);
}

std::string JsonText(const Json& json, bool isIndented) {
    // With `replace`, invalid UTF-8 becomes a replacement character instead of raising an
    // exception.
    return json.dump(isIndented ? 4 : -1, ' ', false, Json::error_handler_t::replace);
}

std::string JsonText(const ValueType& type, const void* value, bool isIndented) {
    return JsonText(type.Write(value), isIndented);
}

// On false, the value may have been changed in part, because reading goes on after a mistake.
bool ReadJsonText(std::string_view text, const ValueType& type, void* value) {
    const Json json = Json::parse(text, nullptr, false);
    if (json.is_discarded()) return false;
    DataContext context;
    type.Read(json, value, context);
    return context.Problems().empty();
}

void ValueTraits<Json>::Read(const Json& json, Json& value, ReadContext&) { value = json; }
void ValueTraits<Json>::Write(Json& json, const Json& value) { json = value; }

void ValueTraits<std::shared_ptr<Json>>::Read(const Json& json, std::shared_ptr<Json>& value, ReadContext&) {
    value = json.is_null() ? nullptr : std::make_shared<Json>(json);
}
void ValueTraits<std::shared_ptr<Json>>::Write(Json& json, const std::shared_ptr<Json>& value) {
    json = value ? *value : Json();
}

void ValueTraits<Color>::Read(const Json& json, Color& value, ReadContext& context) {
    std::string text;
    if (!detail::ReadText(json, text, context)) return;
    if (const auto color = ParseColor(text)) value = *color;
    else context.Report("\"" + text + "\" is neither a colour code such as \"#FF8800\" nor the name of a colour");
}

void ValueTraits<Color>::Write(Json& json, Color value) { json = ColorCode(value); }

void SetColorNames(ColorFinder find) { ColorNames() = std::move(find); }

std::optional<Color> ParseColor(std::string_view text) {
    if (!text.starts_with('#')) return ColorNames() ? ColorNames()(text) : std::nullopt;
    text.remove_prefix(1);
    if (text.size() != 6 && text.size() != 8) return std::nullopt;
    // "#FF8800" gives 255, 136 and 0, which become 1, about 0.533 and 0. Alpha stays 1 unless
    // eight digits are given.
    float channels[4] = {1, 1, 1, 1};
    for (std::size_t i = 0; i < text.size() / 2; ++i) {
        const char* const end = text.data() + 2 * i + 2;
        unsigned channel = 0;
        // from_chars stops at the first character that isn't a hexadecimal digit. Comparing with
        // the end refuses "1G", which would otherwise count as 1.
        if (std::from_chars(end - 2, end, channel, 16).ptr != end) return std::nullopt;
        channels[i] = static_cast<float>(channel) / 255;
    }
    return Color{channels[0], channels[1], channels[2], channels[3]};
}

std::string ColorCode(Color color) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string code = "#";
    for (const float channel : {color.r, color.g, color.b, color.a}) {
        // 0.5 gives 127.5, which is rounded to 128 and written as "80". Clamping to 0 to 1 keeps
        // both indexes within the 16 digits.
        const int value = static_cast<int>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
        code += digits[value / 16];
        code += digits[value % 16];
    }
    return code;
}

namespace detail {

std::string TypeName(const std::type_info& type) { return boost::core::demangle(type.name()); }

bool IsNull(const Json& json) { return json.is_null(); }

bool ReadBool(const Json& json, bool& value, ReadContext& context) {
    if (!json.is_boolean()) {
        context.Report("expected true or false");
        return false;
    }
    value = json.get<bool>();
    return true;
}

// True means that a number was read. False with a name leaves it to the caller to look up that
// name. After a mistake the result is false, too, and the name is empty or still as it was passed
// in.
bool ReadEnumerator(const Json& json, std::int64_t& number, std::string& name, ReadContext& context) {
    if (json.is_number_integer()) {
        number = json.get<std::int64_t>();
        return true;
    }
    if (ReadText(json, name, context) && name.empty()) context.Report("expected a name, not an empty text");
    return false;
}

bool ReadListSize(const Json& json, std::size_t& size, ReadContext& context) {
    if (!json.is_array()) {
        context.Report("expected a list");
        return false;
    }
    size = json.size();
    return true;
}

const Json& ElementAt(const Json& list, std::size_t index) { return list[index]; }

void WriteNull(Json& json) { json = nullptr; }
void WriteBool(Json& json, bool value) { json = value; }
void WriteInteger(Json& json, std::int64_t value) { json = value; }
void WriteUnsigned(Json& json, std::uint64_t value) { json = value; }
void WriteNumber(Json& json, double value) { json = value; }
void WriteText(Json& json, std::string value) { json = std::move(value); }
void WriteNumbers(Json& json, std::initializer_list<float> values) { json = std::vector<float>(values); }
void BeginList(Json& json) { json = Json::array(); }
// The reference is valid until the next element is added, which may move the list's elements.
Json& AddElement(Json& list) { return list.emplace_back(); }

// Whether a number fits into a float. A larger one would become infinite.
static bool IsFloat(double value) { return std::abs(value) <= std::numeric_limits<float>::max(); }

bool ReadNumber(const Json& json, double& value, ReadContext& context) {
    if (!json.is_number()) {
        context.Report("expected a number");
        return false;
    }
    // The value is set even if it is too large, so callers must heed the result.
    value = json.get<double>();
    if (IsFloat(value)) return true;
    context.Report("this number is too large");
    return false;
}

// Returns the double that looks like the shortest text for this float. 0.1f as a double is about
// 0.1000000015, but its shortest text is "0.1", which is read back as the double 0.1.
double Readable(float value) {
    char digits[32];
    const char* end = std::to_chars(digits, std::end(digits), value).ptr;
    double number = value;
    std::from_chars(digits, end, number);
    return number;
}

bool ReadInteger(const Json& json, std::int64_t min, std::int64_t max, std::int64_t& value, ReadContext& context) {
    // Accept true and false for single bytes: lists of flags are stored as bytes.
    if (json.is_boolean() && max == std::numeric_limits<std::uint8_t>::max()) {
        value = json.get<bool>();
        return true;
    }
    if (!json.is_number_integer()) {
        context.Report("expected a whole number");
        return false;
    }
    // A number above INT64_MAX would turn negative when converted: 2^64 - 1 would become -1 and
    // could pass the range check. It is set to 0 and refused instead.
    const bool isHuge = json.is_number_unsigned() && json.get<std::uint64_t>() > static_cast<std::uint64_t>(INT64_MAX);
    value = isHuge ? 0 : json.get<std::int64_t>();
    if (!isHuge && value >= min && value <= max) return true;
    context.Report("expected a number from " + std::to_string(min) + " to " + std::to_string(max));
    return false;
}

bool ReadText(const Json& json, std::string& value, ReadContext& context) {
    if (!json.is_string()) {
        context.Report("expected a text");
        return false;
    }
    value = json.get<std::string>();
    return true;
}

bool ReadNumbers(const Json& json, float* values, std::size_t count, ReadContext& context) {
    // Checks the whole list before writing, so that a bad element leaves the values as they were.
    const bool fits = json.is_array() && json.size() == count &&
                      std::all_of(json.begin(), json.end(),
                          [](const Json& element) { return element.is_number() && IsFloat(element.get<double>()); });
    if (!fits) {
        context.Report("expected a list of " + std::to_string(count) + " numbers");
        return false;
    }
    for (std::size_t i = 0; i < count; ++i) values[i] = json[i].get<float>();
    return true;
}

}  // namespace detail

// Explicit instantiations: the code for these types is generated here, for other files to link to.
template const ValueType& ValueTypeOf<bool>();
template const ValueType& ValueTypeOf<std::int32_t>();
template const ValueType& ValueTypeOf<std::int64_t>();
template const ValueType& ValueTypeOf<float>();
template const ValueType& ValueTypeOf<std::string>();
template const ValueType& ValueTypeOf<Vector2>();
template const ValueType& ValueTypeOf<Vector3>();
template const ValueType& ValueTypeOf<Color>();
template const ValueType& ValueTypeOf<Rect>();
template const ValueType& ValueTypeOf<Json>();
template const ValueType& ValueTypeOf<std::vector<std::string>>();
template const ValueType& ValueTypeOf<std::vector<std::int32_t>>();

}  // namespace stage
