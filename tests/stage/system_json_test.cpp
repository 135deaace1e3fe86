/*
 * Checks that described structs are written as JSON text and can be read back, including a member
 * that converts itself in hooks before writing and after reading.
 */
#include <map>

#include <gtest/gtest.h>

#include "stage/core/describe.h"
#include "stage/core/json.h"

namespace {

// A map is stored as two lists. They are filled before writing, and the map is restored from them after reading.
struct Counts {
    // Not listed in STAGE_DESCRIBE, so it reaches the text only through the two lists.
    std::map<std::string, int> Map;
    std::vector<std::string> keys;
    std::vector<int> values;

    void OnBeforeSerialize() {
        // The same object can be written several times, as the test does. Without clearing, the
        // entries would pile up.
        keys.clear();
        values.clear();
        for (const auto& [key, value] : Map) {
            keys.push_back(key);
            values.push_back(value);
        }
    }
    void OnAfterDeserialize() {
        Map.clear();
        for (std::size_t i = 0; i < keys.size(); ++i) Map.emplace(keys[i], values[i]);
    }
    STAGE_DESCRIBE(Counts, (), keys, values)
};

struct Settings {
    float Volume = 0.1f;
    // The last byte is not valid UTF-8. It is written as the replacement character EF BF BD, so
    // that the text stays valid JSON.
    std::string Name = "Zoë\xff";
    Counts Emoji;
    STAGE_DESCRIBE(Settings, (), Volume, Name, Emoji)
};

TEST(PlainJson, WritesShortNumbersAndCanBeReadAgain) {
    Settings settings;
    settings.Emoji.Map = {{"smile", 3}, {"wink", 1}};
    const std::string text = stage::ToJsonText(settings);
    EXPECT_EQ(text,
        "{\"Volume\":0.1,\"Name\":\"Zoë\xEF\xBF\xBD\",\"Emoji\":{\"keys\":[\"smile\",\"wink\"],\"values\":[3,1]}}");
    EXPECT_TRUE(stage::ToJsonText(settings, true).starts_with("{\n    \"Volume\": 0.1,\n"))
        << "text for people must be indented";

    // Starts with other values than the defaults, so that a field that was not read is noticed.
    Settings read{.Volume = 0, .Name = "", .Emoji = {}};
    ASSERT_TRUE(stage::FromJsonText(text, read));
    EXPECT_EQ(read.Volume, 0.1f);
    EXPECT_EQ(read.Emoji.Map, settings.Emoji.Map);
    EXPECT_TRUE(stage::FromJsonText(R"({"Bass": 2, "Volume": 1})", read))
        << "unknown fields of a newer version are ignored";
    EXPECT_EQ(read.Volume, 1);
    EXPECT_FALSE(stage::FromJsonText("{\"Volume\":", read)) << "unreadable text must not throw";
}

}  // namespace
