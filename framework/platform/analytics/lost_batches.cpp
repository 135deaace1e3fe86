/*
 * Keeps unsent analytics events in the preferences as one JSON text and reads them back in the
 * next session. Each batch is held both as events, for sending, and as its finished JSON, so that
 * Store only has to join texts. Load and SaveBatches both go through Add, which numbers the
 * batches and enforces the limit on events. Ids are given out anew in each session and aren't
 * stored.
 */
#include "framework/platform/analytics/lost_batches.h"

#include <charconv>

#include "framework/logs/debugger.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Foundation {

using stage::Json;

namespace {

constexpr const char* BatchesKey = "analytics_lost_batches";
constexpr std::size_t MostEvents = 500;

// Values are stored as text, so a number or a bool comes back as a string: 3 as "3" and true as
// "True".
std::string ToText(const AnalyticsValue& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* number = std::get_if<std::int64_t>(&value)) return std::to_string(*number);
    return std::get<bool>(value) ? "True" : "False";
}

std::string StoredText(const AnalyticsEvents& events) {
    Json list = Json::array();
    for (const AnalyticsEvent& event : events) {
        Json keys = Json::array(), values = Json::array();
        for (const auto& [key, value] : event.Properties) {
            keys.push_back(key);
            values.push_back(ToText(value));
        }
        list.push_back({{"Name", event.Name}, {"Propertie_Keys", keys}, {"Propertie_Values", values}});
    }
    return stage::JsonText({{"LocalLostBatch", list}});
}

// A missing name or list throws, which ends Load. The constructor catches it.
AnalyticsEvent ReadEvent(const Json& json) {
    AnalyticsEvent event{.Name = json.at("Name").get<std::string>()};
    const Json &keys = json.at("Propertie_Keys"), &values = json.at("Propertie_Values");
    // If the two lists differ in length, the surplus entries are ignored.
    for (std::size_t i = 0; i < std::min(keys.size(), values.size()); ++i) {
        const auto& [key, value] =
            event.Properties.emplace_back(keys[i].get<std::string>(), values[i].get<std::string>());
        const auto& text = std::get<std::string>(value);
        // EventId isn't stored separately but recovered from the property. It stays 0 if the text
        // doesn't start with a number.
        if (key == "event_id") std::from_chars(text.data(), text.data() + text.size(), event.EventId);
    }
    return event;
}

}  // namespace

std::string AnalyticsEvent::ToJsonText() const {
    Json json = Json::object();
    // If a key occurs twice, the later value replaces the earlier one.
    for (const auto& [key, value] : Properties)
        std::visit([&, &name = key](const auto& plain) { json[name] = plain; }, value);
    return stage::JsonText(json);
}

AnalyticsLocalSave::AnalyticsLocalSave() {
    try {
        // Batches that were read before the damaged place are kept and can still be sent.
        Load();
    } catch (...) {
        Debugger::LogException("[Service][Analytics] events of earlier sessions are damaged and can't be sent");
    }
}

void AnalyticsLocalSave::Load() {
    const std::string text = stage::Get<stage::Preferences>().GetString(BatchesKey);
    if (text.empty()) return;
    const Json stored = Json::parse(text);
    for (const Json& batch : stored.at("LocalLostBatches")) {
        AnalyticsEvents events;
        for (const Json& event : batch.at("LocalLostBatch")) events.push_back(ReadEvent(event));
        Add(std::move(events));
    }
}

void AnalyticsLocalSave::SaveBatches(std::deque<AnalyticsEvents> batches) {
    if (batches.empty()) return;
    for (AnalyticsEvents& events : batches) Add(std::move(events));
    Store();
}

void AnalyticsLocalSave::Add(AnalyticsEvents events) {
    // The text has to be created before the next line moves the events away.
    std::string text = StoredText(events);
    _batches.push_back({_nextId++, std::move(events), std::move(text)});
    std::size_t count = 0;
    for (const Batch& batch : _batches) count += batch.Events.size();
    // Drops whole batches from the front. With 300, 150 and 100 events the sum is 550, so the
    // first batch goes and 250 remain. The newest batch stays even if it alone exceeds the limit.
    // The events are subtracted before pop_front removes their batch.
    for (; count > MostEvents && _batches.size() > 1; _batches.pop_front()) count -= _batches.front().Events.size();
}

void AnalyticsLocalSave::DeleteBatch(int id) {
    // Writes the preferences only if the batch was still there, since Add may have dropped it
    // already.
    if (std::erase_if(_batches, [&](const Batch& batch) { return batch.Id == id; }) > 0) Store();
}

void AnalyticsLocalSave::Store() const {
    constexpr std::string_view Begin = R"({"LocalLostBatches":[)", End = "]}";
    // Reserve the memory for the whole text in advance, because the text can be long.
    std::size_t size = Begin.size() + End.size();
    for (const Batch& batch : _batches) size += batch.Text.size() + 1;
    std::string text;
    text.reserve(size);
    text += Begin;
    for (const Batch& batch : _batches) (text += batch.Text) += ',';
    // Removes the comma after the last batch. Without batches there is none, and the bracket of
    // `Begin` must stay.
    if (!_batches.empty()) text.pop_back();
    text += End;
    stage::Get<stage::Preferences>().SetString(BatchesKey, std::move(text));
}

}  // namespace Foundation
