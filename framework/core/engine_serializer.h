// Plain data as JSON text, with a log line instead of an exception when something is wrong with it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/engine.h"
#include "stage/core/describe.h"
#include "stage/core/ordered_map.h"

namespace Foundation {

// A map that travels in plain JSON, as two lists of equal length.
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
            if (!this->Add(keys[i], values[i])) return context.Report("a key stands there twice");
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
    // `decoded` is only touched when all of the text made sense.
    template <class T>
    static bool TryDecodeJson(std::string_view json, T& decoded) {
        T read{};
        if (!Decode(stage::ValueTypeOf<T>(), json, &read)) return false;
        decoded = std::move(read);
        return true;
    }

    // Cut to `max` characters, with an ellipsis in place of the rest.
    static std::string Trim(std::string_view text, std::size_t max);
    // The first bytes as far as they are readable.
    static std::string AsciiPreview(std::string_view bytes, std::size_t max);

private:
    static bool Encode(const stage::ValueType& type, const void* value, std::string& json);
    static bool Decode(const stage::ValueType& type, std::string_view json, void* value);
};

namespace EngineArraySerializeHelper {

// Plain JSON knows no list at the top: it becomes the one member `Items`.
std::string ToJson(const stage::ValueType& type, const void* items, bool prettyPrint);
template <class T>
std::string ToJson(const std::vector<T>& items, bool prettyPrint = false) {
    return ToJson(stage::ValueTypeOf<std::vector<T>>(), &items, prettyPrint);
}

}  // namespace EngineArraySerializeHelper

}  // namespace Foundation
