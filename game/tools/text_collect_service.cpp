/*
 * Listens to the engine's event for measured texts and keeps each text worth saving, together with
 * its screen, controller and object name. OnTextChanged filters a text, finds its screen and
 * replaces its numbers before it stores the entry. The entries are in a set, so a text that is
 * measured many times, or differs only in its numbers, is kept once. ToCSV and ToJson write out
 * that set and don't change it.
 */
#include "game/tools/text_collect_service.h"

#include "framework/logs/type_name.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/text.h"
#include "stage/screen/text_changes.h"
#include "stage/system/regex.h"
#include "stage/system/text.h"

namespace Engine {

STAGE_REGISTER(TextCollectServiceConfig);

namespace {

// Returns the topmost ancestor, or the object itself.
const stage::Object& TopOf(const stage::Object& object) {
    const stage::Object* top = &object;
    while (top->Parent()) top = top->Parent();
    return *top;
}

// Returns the name of a screen without what the engine and the popup service add to it.
std::string NameOf(const stage::Object& screen) {
    // Turns "#Popup Id:12 Shop(Clone)" into "Shop", so that each opening of a popup gives the same
    // name.
    static const stage::Regex added(R"(#Popup\sId:\d+\s+|\(Clone\))");
    return added.Replace(screen.Name(), "");
}

// Returns an empty string if the screen has no view or its view isn't registered. The text is
// collected even so.
std::string ControllerOf(const stage::Object& screen) {
    const auto* const view = screen.Find<ViewBase>();
    const auto* const registered = view ? ScreenRegistry::FindForView(view->GetType()) : nullptr;
    return registered ? SimpleName(registered->Controller) : "";
}

// Puts the text in quotes and on one line.
std::string QuoteCSV(const std::string& text) {
    std::string quoted = "\"";
    // A quote is doubled and a line break becomes the two characters \n: Say "hi" becomes "Say
    // ""hi""".
    for (const char c : text) quoted += c == '"' ? "\"\"" : c == '\n' ? "\\n" : std::string(1, c);
    return quoted + "\"";
}

}  // namespace

void TextCollectService::Initialize() {
    Keep(stage::OnTextMeasured().Subscribe([this](const stage::Text& text) { OnTextChanged(text); }));
}

void TextCollectService::OnTextChanged(const stage::Text& text) {
    const std::string words = stage::Trim(text.GetText());
    const stage::Object& object = text.GetObject();
    // Skip players' names: they aren't texts of the game.
    if (object.Name() == "Name" || !IsSavableString(words)) return;
    const stage::Object& screen = TopOf(object);
    // A text without a parent belongs to no screen, so it is skipped.
    if (&screen != &object)
        _texts.insert({NameOf(screen), ControllerOf(screen), object.Name(), ReplaceTextNumbers(words)});
}

bool TextCollectService::IsSavableString(std::string_view text) {
    // Matches "x10", "12:30", "3/5", "50%" and "(3)", but not "Level 5".
    static const stage::Regex number(R"(^[(x+\-$]?\d+([:.\\/]\d+)*[%kK)]?$)");
    return stage::TextLength(text) >= 2 && !number.Matches(text);
}

std::string TextCollectService::ReplaceTextNumbers(std::string_view text) {
    // Don't replace numbers inside tags.
    static const stage::Regex numbers(R"((?<!<[^<>]{0,40})\d+(,\d+)*)");
    // Numbering starts again for each text: "<size=20>Win 1,500 of 3" becomes "<size=20>Win {0} of
    // {1}".
    int place = 0;
    return numbers.Replace(text, [&](const stage::Regex::Match&) { return "{" + std::to_string(place++) + "}"; });
}

std::string TextCollectService::ToCSV() const {
    std::string table;
    // The set is sorted by screen first, then by controller, field and text, so the rows of a
    // screen stay together.
    for (const TextCollectInfo& info : _texts)
        table +=
            info.TopParentName + ", " + info.ControllerName + ", " + info.FieldName + ", " + QuoteCSV(info.Text) + "\n";
    return table;
}

std::string TextCollectService::ToJson() const {
    // Starts as an array, so that without any texts Items is an empty list.
    stage::Json items = stage::Json::array();
    for (const TextCollectInfo& info : _texts)
        items.push_back({{"TopParentName", info.TopParentName}, {"ControllerName", info.ControllerName},
            {"FieldName", info.FieldName}, {"Text", info.Text}});
    return stage::Json{{"Items", std::move(items)}}.dump();
}

}  // namespace Engine
