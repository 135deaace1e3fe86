// Converts plain data to and from JSON text. Logs errors instead of throwing them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/engine.h"
#include "stage/core/describe.h"
#include "stage/core/ordered_map.h"

namespace Foundation {

// A map that JSON stores as two lists of the same length, one for the keys and one for the values.
template <class TKey, class TValue>
class SerializableDictionary : public stage::OrderedMap<TKey, TValue> {
public:
    void OnBeforeSerialize() {
        keys.clear();
        values.clear();
        for (const auto& [key, value] : *this) {
            keys.push_back(key);
            values.push_back(value);
        }
    }

    void OnAfterDeserialize(stage::ReadContext& context) {
        this->Clear();
        if (keys.size() != values.size())
            return context.Report("there are " + std::to_string(keys.size()) + " keys and " +
                                  std::to_string(values.size()) +
                                  " values after deserialization. Make sure that both key and value types are "
                                  "serializable.");
        for (std::size_t i = 0; i < keys.size(); ++i)
            if (!this->Add(keys[i], values[i])) return context.Report("this list has the same key twice");
    }

private:
    std::vector<TKey> keys;
    std::vector<TValue> values;

    STAGE_DESCRIBE(SerializableDictionary, (), keys, values)
};

class EngineSerializer {
public:
    template <class T>
    static bool TryEncodeJson(const T& value, std::string& json) {
        return Encode(stage::ValueTypeOf<T>(), &value, json);
    }
    // Reads JSON text into `decoded`, which stays unchanged unless the whole text could be read.
    template <class T>
    static bool TryDecodeJson(std::string_view json, T& decoded) {
        T read{};
        if (!Decode(stage::ValueTypeOf<T>(), json, &read)) return false;
        decoded = std::move(read);
        return true;
    }

    // Returns the text if it has at most `max` characters, otherwise its first `max` characters and an ellipsis.
    static std::string Trim(std::string_view text, std::size_t max);
    // Returns the first `max` bytes as text for logs. Tabs and line breaks are written as \t, \r and \n, and other
    // bytes that can't be printed as dots.
    static std::string AsciiPreview(std::string_view bytes, std::size_t max);

private:
    static bool Encode(const stage::ValueType& type, const void* value, std::string& json);
    static bool Decode(const stage::ValueType& type, std::string_view json, void* value);
};

namespace EngineArraySerializeHelper {

// Writes a list as the JSON object `{"Items": […]}`.
std::string ToJson(const stage::ValueType& type, const void* items, bool prettyPrint);
template <class T>
std::string ToJson(const std::vector<T>& items, bool prettyPrint = false) {
    return ToJson(stage::ValueTypeOf<std::vector<T>>(), &items, prettyPrint);
}

}  // namespace EngineArraySerializeHelper

}  // namespace Foundation
