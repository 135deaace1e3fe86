/*
 * Builds a row of three cells from a small JSON template and checks where the layout puts them for
 * each anchor, with room to spare and without.
 */
#include <gtest/gtest.h>

#include "game/lobby/bottom_bar_layout.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"

namespace Engine {

TEST(HorizontalCustomLayoutTest, PlacesItsCellsAndSqueezesThem) {
    // Three cells of 100 with gaps of 10 need 320, so their centres are 50, 160 and 270 from the
    // left edge. A width of 160 is half of that, which halves the places to 25, 80 and 135. With
    // "Center" and "Right", places count from the middle and the right edge.
    const struct {
        const char* anchor;
        float width;
        std::vector<float> places;
    } Cases[] = {
        {"Left", 400, {50, 160, 270}},
        {"Center", 400, {-110, 0, 110}},
        {"Right", 400, {-270, -160, -50}},
        {"Left", 160, {25, 80, 135}},
    };
    for (const auto& row : Cases) {
        // Every case gets a new stage, so no row is left over from the case before.
        stage::Stage stage{{.drivenClocks = true}};
        const auto shape = stage::ParseTemplate(
            R"({ "rect": { "size": [)" + std::to_string(row.width) +
                R"(, 100] }, "HorizontalCustomLayout": { "_cellWidth": 100, "_spacing": 10, "_anchorType": ")" +
                row.anchor + R"(" }, "children": [{ "name": "A" }, { "name": "B" }, { "name": "C" }] })",
            "row");
        const stage::Object& object = shape->Instantiate();
        std::vector<float> places;
        for (std::size_t i = 0; i < object.ChildCount(); ++i)
            places.push_back(object.Child(i)->GetRect()->AnchoredPosition().x);
        EXPECT_EQ(places, row.places) << row.anchor << " in " << row.width;
    }
}

}  // namespace Engine
