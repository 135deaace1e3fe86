#include <google/protobuf/unknown_field_set.h>
#include <gtest/gtest.h>

#include "content/gcMain.pb.h"

namespace {

using google::protobuf::FieldDescriptor;
using pellavo::GameContent;

TEST(Catalogue, AppendedTablesAreMerged) {
    GameContent sent;
    const auto& reflection = *GameContent::GetReflection();
    const auto& fields = *GameContent::descriptor();
    for (int i = 0; i < fields.field_count(); ++i) {
        const FieldDescriptor* table = fields.field(i);
        if (table->is_repeated()) reflection.AddMessage(&sent, table);
        else reflection.MutableMessage(&sent, table);
    }
    sent.mutable_c_continent_room(0)->set_id(7);
    sent.mutable_c_continent_room(0)->add_pregame_products(3);
    sent.mutable_rooms(0)->set_hri("soda");
    sent.mutable_packages(0)->mutable_items()->mutable_container();
    sent.mutable_garage()->set_ftueshoppack("first car");
    (*sent.mutable_featurecontenturls())["achievementPayouts_levelTier_2"] = "old";

    // A newer server appends a second catalogue. It contains another row, a key that already exists, an empty garage,
    // and a table that this client doesn't know.
    GameContent more;
    more.add_c_continent_room()->set_id(8);
    more.mutable_garage();
    (*more.mutable_featurecontenturls())["achievementPayouts_levelTier_2"] = "new";
    reflection.MutableUnknownFields(&more)->AddLengthDelimited(200, "next season");

    GameContent received;
    ASSERT_TRUE(received.ParseFromString(sent.SerializeAsString() + more.SerializeAsString()));
    for (int i = 0; i < fields.field_count(); ++i) {
        const FieldDescriptor* table = fields.field(i);
        EXPECT_TRUE(
            table->is_repeated() ? reflection.FieldSize(received, table) > 0 : reflection.HasField(received, table))
            << table->name();
    }
    ASSERT_EQ(received.c_continent_room_size(), 2);
    EXPECT_EQ(received.c_continent_room(0).pregame_products(0), 3);
    EXPECT_EQ(received.c_continent_room(1).id(), 8);
    EXPECT_EQ(received.rooms(0).hri(), "soda");
    EXPECT_TRUE(received.packages(0).items().has_container());
    EXPECT_EQ(received.garage().ftueshoppack(), "first car");
    EXPECT_EQ(received.featurecontenturls().at("achievementPayouts_levelTier_2"), "new");
    EXPECT_NE(received.SerializeAsString().find("next season"), std::string::npos);
}

}  // namespace
