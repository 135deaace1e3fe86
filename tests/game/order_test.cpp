// Some lists of the server say in which order their entries appear. Players must see them in this order, however the
// server has arranged them.
#include <algorithm>

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>

#include "content/gcContinentRoom.pb.h"
#include "content/gcMain.pb.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

using google::protobuf::FieldDescriptor;

// Works depth first through reflection: nested messages are rearranged before the list that holds
// them. Only positions change. The order values stay with their entries, so a client that sorts by
// them ends up with the same list as before. ListFields returns the fields that are set, so no
// empty submessage is created on the way.
void ReverseOrderedLists(google::protobuf::Message& message) {
    const auto& reflection = *message.GetReflection();
    std::vector<const FieldDescriptor*> fields;
    reflection.ListFields(message, &fields);
    for (const FieldDescriptor* const field : fields) {
        // Scalar fields can't contain ordered entries. Reflection shows a map as a repeated
        // message field, but the position of its entries has no meaning.
        if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE || field->is_map()) continue;
        if (!field->is_repeated()) {
            ReverseOrderedLists(*reflection.MutableMessage(&message, field));
            continue;
        }
        const int size = reflection.FieldSize(message, field);
        for (int i = 0; i < size; ++i) ReverseOrderedLists(*reflection.MutableRepeatedMessage(&message, field, i));
        bool hasOrder = false;
        for (const char* const name : {"displayOrder", "display_order_id"})
            hasOrder |= field->message_type()->FindFieldByName(name) != nullptr;
        // Swaps pairs from the outside in. With 5 entries, 0 and 4 are swapped, then 1 and 3, and
        // entry 2 stays.
        for (int i = 0; hasOrder && i < size / 2; ++i) reflection.SwapElements(&message, field, i, size - 1 - i);
    }
}

TEST(OrderTest, ListsAppearInTheirOrder) {
    const std::vector<const char*> places[] = {{"Player", "AchievementsTab"},
        {"Player", "AchievementsTab", "At the table"}, {"Player", "ChangePicture"}, {"Player", "Country"}};
    // Featured rooms need more than a reversal: 100 - order turns 1 into 99 and 3 into 97, which
    // flips their ranking. Rooms with order 0 keep it.
    const auto rearrange = [](google::protobuf::Message& message) {
        ReverseOrderedLists(message);
        // The last of the new rooms becomes the first.
        if (auto* const content = dynamic_cast<pellavo::GameContent*>(&message))
            for (auto& room : *content->mutable_c_continent_room())
                if (const int order = room.featured_rooms_display_order_id(); order > 0)
                    room.set_featured_rooms_display_order_id(100 - order);
    };
    std::vector<std::vector<std::string>> read[2];
    for (const bool isRearranged : {false, true}) {
        Game game(
            [&](Game& starting) {
                if (isRearranged) starting.server.quirks.change = rearrange;
            },
            "assets", {.seed = 1, .level = 12});
        game.EnterLobby(1);
        game.Press("NewRooms");
        game.Pass(1);
        // Proves that the rearrangement reached the client. Otherwise both passes could match
        // simply because nothing had changed.
        EXPECT_EQ(TextAt("Items/Content"), isRearranged ? "The Captain's Table" : "Lemon Steps");
        game.Press("CloseCategory");
        for (const auto& buttons : places) {
            for (const char* const button : buttons) game.Press(button), game.Pass(1);
            read[isRearranged].push_back(ReadWidgets(stage::Get<stage::Scene>().Root()));
            while (game.TryPress("Close")) game.Pass(1);
        }
    }
    for (std::size_t i = 0; i < std::size(places); ++i) {
        ASSERT_EQ(read[0][i].size(), read[1][i].size()) << places[i].back();
        // Both lists have the same size here, so a mismatch before the end of one is also before
        // the end of the other, and both iterators can be dereferenced.
        const auto [expected, found] = std::ranges::mismatch(read[0][i], read[1][i]);
        if (found != read[1][i].end())
            ADD_FAILURE() << places[i].back() << " must show " << *expected << ", but shows " << *found;
    }
}

}  // namespace
}  // namespace Engine
