/*
 * Turns the widgets on the current screen into lines of text, so that tests can state what a
 * player should see. Read walks the object tree and takes one line from Describe for each visible
 * widget, and ReadPrizes adds lines that sum up groups of prizes. CompareWithScreen searches these
 * lines for the expected places, so it depends on their exact format: names joined by slashes, a
 * space, then the details. TextAt and LitByGuide query the scene directly, while WriteDownScreen
 * logs the same lines to a file for each test.
 */
#include "tests/game/reading.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>
#include <sstream>
#include <utility>

#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/system/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/toggle.h"

namespace Engine {

// An active object whose group is faded out completely counts as unseen, but any alpha above 0 is
// enough to be seen.
bool IsSeen(const stage::Object& object) {
    return object.IsActiveInHierarchy() && stage::GroupStateOf(object).alpha > 0;
}

namespace {

// Returns the name of the object. Leaves out the number at the beginning of a popup's name: "#Popup Id:12  Shop"
// becomes "Shop".
std::string NameOf(const stage::Object& object) {
    const std::string& name = object.Name();
    // The last pair of spaces marks where the name proper starts, so single spaces within it
    // survive.
    return name.starts_with("#Popup") ? name.substr(name.rfind("  ") + 2) : name;
}

// Builds a line such as: Shop/Offer/Buy "Get it" disabled. An object with none of the four widgets
// gives an empty string, which Read takes as nothing to report.
std::string Describe(const stage::Object& object) {
    // Players don't see a text or image that is switched off.
    const auto* text = object.Find<stage::Text>();
    if (text && !text->IsEnabled()) text = nullptr;
    const auto* image = object.Find<stage::Image>();
    if (image && !image->IsEnabled()) image = nullptr;
    const auto* const button = object.Find<stage::Button>();
    const auto* const toggle = object.Find<stage::Toggle>();
    if (!text && !image && !button && !toggle) return {};
    std::ostringstream line;
    const stage::Object* const parent = object.Parent();
    if (parent && parent->Parent()) line << NameOf(*parent->Parent()) << '/';
    if (parent) line << NameOf(*parent) << '/';
    line << NameOf(object);
    if (text) {
        std::string words = text->VisibleText();
        // A line break in the text would split the entry, and expected texts are compared with a
        // single line.
        std::ranges::replace(words, '\n', ' ');
        line << " \"" << stage::Trim(words) << '"';
    }
    if (image && image->ShownSprite()) line << ' ' << image->ShownSprite()->AssetName();
    if (image && image->FillAmount() != 1) line << " filled to " << image->FillAmount();
    if (button && !button->IsInteractable()) line << " disabled";
    if (toggle) line << (toggle->IsOn() ? " on" : " off");
    return line.str();
}

// Returns the place of an object: its name and those of the two objects above it, such as "Inbox/Badge/Number".
std::string PlaceOf(const stage::Object& object) {
    std::string place = NameOf(object);
    const stage::Object* above = object.Parent();
    // Stops before the topmost object, so its name is left out here, although Describe does
    // include it.
    for (int i = 0; i < 2 && above && above->Parent(); ++i, above = above->Parent())
        place = NameOf(*above) + '/' + place;
    return place;
}

// Returns an amount and its picture, such as "3 gems".
std::string DescribePrize(const stage::Object& prize) {
    std::string amount, picture;
    prize.ForEach([&](const stage::Object& part) {
        if (!IsSeen(part)) return;
        if (const auto* const text = part.Find<stage::Text>()) amount = stage::Trim(text->VisibleText());
        if (const auto* const image = part.Find<stage::Image>(); image && image->ShownSprite())
            picture = image->ShownSprite()->AssetName();
    });
    // Keeps what follows the last slash: "icons/gem" becomes "gem". Without a slash, npos + 1
    // wraps to 0 and nothing is erased.
    picture.erase(0, picture.rfind('/') + 1);
    return amount + (amount.empty() || picture.empty() ? "" : " ") + picture;
}

// Adds a line for each object that holds prizes, such as: Paper/Left/Prizes "12 credits, 3 gems"
void ReadPrizes(const stage::Object& object, std::vector<std::string>& lines) {
    if (!object.IsActive()) return;
    std::string prizes;
    for (std::size_t i = 0; i < object.ChildCount(); ++i) {
        const stage::Object& child = *object.Child(i);
        // A prize is summed up as a whole and not searched further. Other children are searched
        // first, so lines of nested groups come before the line of this object.
        if (child.Name() != "InventoryItemPair") ReadPrizes(child, lines);
        else if (IsSeen(child)) prizes += (prizes.empty() ? "" : ", ") + DescribePrize(child);
    }
    if (!prizes.empty()) lines.push_back(PlaceOf(object) + " \"" + prizes + '"');
}

void Read(const stage::Object& object, const std::set<std::string>& without, std::vector<std::string>& lines) {
    // An excluded name drops the whole subtree, not just one line. An entry can be a bare name or,
    // as checked next, "Parent/Name" to exclude it under one parent only.
    if (!object.IsActive() || without.contains(NameOf(object))) return;
    if (object.Parent() && without.contains(NameOf(*object.Parent()) + '/' + NameOf(object))) return;
    // An unseen object only loses its own line; its children are still visited and judged by their
    // own group state.
    if (const std::string line = Describe(object); !line.empty() && IsSeen(object)) lines.push_back(line);
    for (std::size_t i = 0; i < object.ChildCount(); ++i) Read(*object.Child(i), without, lines);
}

}  // namespace

std::vector<std::string> ReadWidgets(const stage::Object& top, const std::set<std::string>& without) {
    std::vector<std::string> lines;
    Read(top, without, lines);
    return lines;
}

std::string TextAt(std::string_view place) {
    // Without a slash, find returns npos and the minimum is the full length, so the whole place is
    // the name to look for.
    const std::size_t slash = std::min(place.find('/'), place.size());
    std::optional<std::string> words;
    const auto read = [&](const stage::Object& object) {
        // The first visible text wins. Even an empty one fills the optional and ends the search,
        // whereas a match without text lets later objects be tried.
        const auto* const text = !words && IsSeen(object) ? object.Find<stage::Text>() : nullptr;
        if (text) words = text->VisibleText();
    };
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        if (words || object.Name() != place.substr(0, slash) || !IsSeen(object)) return;
        const stage::Object* const part = slash == place.size() ? &object : object.Descendant(place.substr(slash + 1));
        if (part) part->ForEach(read);
    });
    return words.value_or("");
}

namespace {

// Returns what the player sees below an object at this place. It may only be a group, without a text of its own.
std::string SeenBelow(const std::string& place) {
    std::string seen;
    stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
        // The leading slashes make whole names match: "Badge/Number" fits "Inbox/Badge/Number" but
        // not "BigBadge/Number". PlaceOf gives at most three names, so a longer place finds
        // nothing here.
        if (!place.ends_with(NameOf(object)) || !IsSeen(object) || !('/' + PlaceOf(object)).ends_with('/' + place))
            return;
        for (const std::string& line : ReadWidgets(object)) seen += '|' + line;
    });
    return seen;
}

}  // namespace

// Returns one line for each expectation that fails, or an empty string if all hold. An empty
// expected value means that nothing may be visible at that place.
std::string CompareWithScreen(const Sights& sights) {
    std::vector<std::string> lines = ReadWidgets(stage::Get<stage::Scene>().Root());
    ReadPrizes(stage::Get<stage::Scene>().Root(), lines);
    std::string faults;
    for (const auto& [place, shown] : sights) {
        bool isRight = false;
        std::string all;
        for (const std::string& line : lines) {
            // The added space lets a place match at the very end of a line, as with a plain
            // enabled button. For "Badge/Number" in Inbox/Badge/Number "3", start is 6 and the
            // character before it is a slash, so a whole name matched.
            const std::size_t start = (line + ' ').find(place + ' ');
            if (start == std::string::npos || (start > 0 && line[start - 1] != '/')) continue;
            const std::string found = line.substr(start + place.size());
            // One matching line is enough, even if others at the same place differ. The value may
            // be the quoted text or the last part of the details, such as "disabled" or "on".
            isRight |= !shown.empty() && (found == " \"" + shown + '"' || found.ends_with(' ' + shown));
            all += '|' +
                   (found.starts_with(" \"") ? found.substr(2, found.size() - 3) : found.substr(found.find(' ') + 1));
        }
        // A group has no line of its own, so before it passes as hidden, the widgets below it are
        // checked too.
        if (shown.empty() && all.empty()) all = SeenBelow(place);
        // Several lines can be expected together: "3|5" fits two matches showing 3 and 5,
        // collected as "|3|5".
        if (!isRight && all != (shown.empty() ? "" : '|' + shown))
            faults += place + " must " + (shown.empty() ? "be hidden" : "show " + shown) + ", but shows " + all + '\n';
    }
    return faults;
}

std::string LitByGuide() {
    std::string names;
    stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
        const auto* const canvas = IsSeen(object) ? object.Find<stage::Canvas>() : nullptr;
        // Lit means drawn on a canvas in the last of the sorting layers.
        const bool isLit = canvas && canvas->SortingLayer() == stage::SortingLayers().back();
        // The guide itself and the shade are copies of templates.
        if (isLit && !object.Name().ends_with("(Clone)")) names += (names.empty() ? "" : ", ") + object.Name();
    });
    return names;
}

void WriteDownScreen() {
    // The variable is read once per run; unless it is set, nothing is written.
    static const char* const folder = std::getenv("PELLAVO_READ");
    const auto* const test = testing::UnitTest::GetInstance()->current_test_info();
    if (!folder || !test) return;
    static const testing::TestInfo* last = nullptr;
    static std::ofstream file;
    static int step = 0;
    // Stores the current test and compares it with the previous one in a single step. A new test
    // gets a fresh file and its steps count from 1 again, while further calls in the same test
    // append.
    if (std::exchange(last, test) != test) {
        std::string name = std::string(test->test_suite_name()) + "." + test->name() + ".txt";
        // Names of parameterized tests contain slashes, which would otherwise be taken as folders:
        // "Sizes/Menu.Opens/0.txt" becomes "Sizes-Menu.Opens-0.txt".
        std::ranges::replace(name, '/', '-');
        std::filesystem::create_directories(folder);
        file = std::ofstream(std::filesystem::path(folder) / name);
        step = 0;
    }
    file << "-- " << ++step << '\n';
    for (const std::string& line : ReadWidgets(stage::Get<stage::Scene>().Root())) file << line << '\n';
}

}  // namespace Engine
