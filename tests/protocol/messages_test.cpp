/*
 * Guards the wire format of the protobuf messages. One test finds the schemas on disk, fills each
 * message type by reflection and sends it through bytes and JSON and back. That only proves that
 * writing and reading agree with each other, so a second test compares chosen messages with fixed
 * bytes, where a renumbered field would show. The last one reads input that this program would not
 * write itself.
 */
#include <filesystem>

#include <google/protobuf/descriptor.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/message.h>
#include <google/protobuf/util/json_util.h>
#include <google/protobuf/util/message_differencer.h>
#include <gtest/gtest.h>

namespace {

using google::protobuf::Descriptor;
using google::protobuf::DescriptorPool;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::MessageFactory;
using google::protobuf::util::JsonStringToMessage;
using google::protobuf::util::MessageDifferencer;
using google::protobuf::util::MessageToJsonString;

std::unique_ptr<Message> Make(const Descriptor* type) {
    // The prototype belongs to the factory. New makes a separate empty message, which the caller
    // owns.
    return std::unique_ptr<Message>(MessageFactory::generated_factory()->GetPrototype(type)->New());
}

std::string ToJson(const Message& message) {
    std::string json;
    EXPECT_TRUE(MessageToJsonString(message, &json).ok()) << message.GetTypeName();
    return json;
}

// Sets every field, with a different number or text in each. Fills nested messages down to `depth`.
void Fill(Message& message, int& counter, int depth) {
    const auto& reflection = *message.GetReflection();
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
        const FieldDescriptor* field = message.GetDescriptor()->field(i);
        // The counter is shared with the nested calls, so numbers do not repeat between levels.
        // Two fields that were swapped in a conversion would then show up as a difference, except
        // for truth values and enums.
        const int n = ++counter;
        const auto set = [&](auto setter, auto adder, auto value) {
            // A repeated field gets exactly one entry.
            field->is_repeated() ? (reflection.*adder)(&message, field, value)
                                 : (reflection.*setter)(&message, field, value);
        };
        using R = google::protobuf::Reflection;
        switch (field->cpp_type()) {
            // Negative, so that the sign has to survive as well.
            case FieldDescriptor::CPPTYPE_INT32: set(&R::SetInt32, &R::AddInt32, -n); break;
            // Above 2^53, where a double can no longer hold every whole number. A conversion that
            // took such a detour would lose the last digits.
            case FieldDescriptor::CPPTYPE_INT64: set(&R::SetInt64, &R::AddInt64, (std::int64_t{1} << 60) + n); break;
            // The fraction has no exact binary form, so the JSON text must have enough digits to
            // give back the same float.
            case FieldDescriptor::CPPTYPE_FLOAT: set(&R::SetFloat, &R::AddFloat, 0.1f + static_cast<float>(n)); break;
            case FieldDescriptor::CPPTYPE_BOOL: set(&R::SetBool, &R::AddBool, true); break;
            case FieldDescriptor::CPPTYPE_ENUM: set(&R::SetEnumValue, &R::AddEnumValue, 1); break;
            case FieldDescriptor::CPPTYPE_STRING:
                set(&R::SetString, &R::AddString, "\"bingó\" " + std::to_string(n));
                break;
            case FieldDescriptor::CPPTYPE_MESSAGE:
                // Message types can contain themselves, so the recursion needs an end. At the last
                // level, nested messages stay unset.
                if (depth == 0) break;
                Fill(field->is_repeated() ? *reflection.AddMessage(&message, field)
                                          : *reflection.MutableMessage(&message, field),
                    counter, depth - 1);
                break;
            // Leaves only this call, but marks the running test as failed, so a new type of field
            // cannot go unnoticed.
            default: FAIL() << field->full_name() << " has a type that no message has used so far: fill it here";
        }
    }
}

void ExpectComesBackEqual(const Descriptor* type) {
    SCOPED_TRACE(type->full_name());
    const auto sent = Make(type), fromBytes = Make(type), fromJson = Make(type);
    int counter = 0;
    // Fills the message itself and four levels below it.
    Fill(*sent, counter, 4);

    // Stops here on failure, because comparing a half-read message would only add noise.
    ASSERT_TRUE(fromBytes->ParseFromString(sent->SerializeAsString()));
    EXPECT_TRUE(MessageDifferencer::Equals(*sent, *fromBytes));
    ASSERT_TRUE(JsonStringToMessage(ToJson(*sent), fromJson.get()).ok());
    EXPECT_TRUE(MessageDifferencer::Equals(*sent, *fromJson));

    // Also covers types declared inside this one, at any depth. The entry types that protobuf
    // generates for map fields are left out, as they are not messages of their own.
    for (int i = 0; i < type->nested_type_count(); ++i)
        if (!type->nested_type(i)->options().map_entry()) ExpectComesBackEqual(type->nested_type(i));
}

TEST(Messages, SurviveConversionToBytesAndJson) {
    int schemas = 0;
    // The paths are relative, so the test must run in the directory that contains both folders.
    for (const char* folder : {"protocol", "content"}) {
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            if (entry.path().extension() != ".proto") continue;
            // Schemas are registered under the path that was given to the protobuf compiler, with
            // forward slashes on every platform. A schema that exists on disk but is not linked
            // into the test gives null.
            const auto* schema = DescriptorPool::generated_pool()->FindFileByName(entry.path().generic_string());
            ASSERT_TRUE(schema) << entry.path() << " is not built";
            for (int i = 0; i < schema->message_type_count(); ++i) ExpectComesBackEqual(schema->message_type(i));
            ++schemas;
        }
    }
    // Without this, the test would pass if the folders held no schemas.
    EXPECT_GT(schemas, 0);
}

std::string FromHex(std::string_view hex) {
    std::string bytes;
    // Each byte takes two digits and a space, hence steps of three. The last pair has no space
    // after it, so the condition only asks for two digits. An empty text gives no bytes.
    for (std::size_t i = 0; i + 1 < hex.size(); i += 3)
        bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

std::unique_ptr<Message> FromJson(const std::string& type, const std::string& json) {
    auto message = Make(DescriptorPool::generated_pool()->FindMessageTypeByName(type));
    EXPECT_TRUE(JsonStringToMessage(json, message.get()).ok()) << json;
    return message;
}

// Servers and stored letters use exactly these bytes.
TEST(Messages, KeepTheirBinaryFormat) {
    // In the first case, 08 64 is the amount 100, and each pair before it opens one level and
    // gives its length: 2, 4, 6 and 8 bytes. The amount -100 needs ten bytes instead of one, so
    // all lengths grow by nine. An amount of 0 is not written at all, but an empty message that is
    // present is, as in "6A 00".
    const struct {
        const char* type;
        const char* json;
        const char* hex;
    } cases[] = {
        {"pellavo.Items", R"({"container":{"currencies":{"coins":{"data":[{"amount":"100"}]}}}})",
            "6A 08 0A 06 0A 04 0A 02 08 64"},
        {"pellavo.Items", R"({"container":{"currencies":{"coins":{"data":[{"amount":"-100"}]}}}})",
            "6A 11 0A 0F 0A 0D 0A 0B 08 9C FF FF FF FF FF FF FF FF 01"},
        {"pellavo.Items", "{}", ""},
        {"pellavo.Items", R"({"container":{}})", "6A 00"},
        {"pellavo.CurrenciesContainer", R"({"coins":{}})", "0A 00"},
        {"pellavo.ItemCurrency", R"({"amount":"0"})", ""},
        {"pellavo.Item", R"({"id":"p1","amount":"3"})", "08 03 12 02 70 31"},
        {"pellavo.ItemChest", R"({"id":"p1","amount":"3"})", "0A 02 70 31 10 03"},
        {"pellavo.DateRange", R"({"from":"1000"})", "10 E8 07"},
        {"pellavo.Recurrence",
            R"({"startsAt":"1700000000000","endsAt":"1700604800000","interval":"86400000","duration":"3600000"})",
            "08 80 D0 95 FF BC 31 10 80 D8 C7 9F BF 31 18 80 B8 99 29 20 80 DD DB 01"},
        {"pellavo.SharedAsset.Context", R"({"items":{}})", "2A 00"},
        {"pellavo.PvBucksClaimRequest", R"({"uid":"abc"})", "0A 03 61 62 63"},
        {"pellavo.PurchaseIntentRequest", R"({"meta":{}})", "22 00"},
        {"pellavo.ShopPurchaseRequest.Present", R"({"sendToUserId":1,"message":"m","origin":"o"})",
            "58 01 62 01 6D 6A 01 6F"},
        {"pellavo.ShopPurchaseConsume", R"({"items":{},"rollingSale":{}})", "82 01 00 8A 01 00"},
        {"pellavo.KinLeaderClaimRequest", R"({"tier":2,"kinUserId":"57"})", "08 02 12 02 35 37"},
        {"pellavo.InviterClaimSlotRequest", R"({"inviteeUserId":"57"})", "0A 02 35 37"},
        {"pellavo.AccomplishmentFetchRequest", R"({"isByCategory":true})", "08 01"},
        {"pellavo.QuestFetchRequest", R"({"questBoardType":"daily"})", "0A 05 64 61 69 6C 79"},
        {"pellavo.AbstractMinigameClaimRequest", R"({"rewardIds":[3,5]})", "12 02 03 05"},
        {"pellavo.AvatarItem", R"({"bonus_coins_house":1.5})", "4D 00 00 C0 3F"},
        {"messages.CmdRequest", R"({"name":"n","msgId":"m","api":"a","params":"AQ=="})",
            "0A 01 6E 12 01 6D 1A 01 61 22 01 01"},
        {"messages.CmdResponse", R"({"name":"n","msgId":"m","success":true,"errorCode":5,"payload":"AQ=="})",
            "0A 01 6E 12 01 6D 18 01 20 05 2A 01 01"},
        {"messages.CmdPush",
            R"({"name":"n","payload":"AQ==","sequence":3,"replay":true,"bufferLength":5,"bufferIndex":6,"pushSequence":7})",
            "0A 01 6E 12 01 01 18 03 20 01 28 05 30 06 38 07"},
    };
    for (const auto& [type, json, hex] : cases) {
        const auto message = FromJson(type, json);
        EXPECT_EQ(message->SerializeAsString(), FromHex(hex)) << type << " " << json;
        // Reading is checked separately from writing, starting with an empty message of the same
        // type.
        const auto decoded = Make(message->GetDescriptor());
        EXPECT_TRUE(decoded->ParseFromString(FromHex(hex)) && MessageDifferencer::Equals(*message, *decoded))
            << type << " " << hex;
    }
}

TEST(Messages, ReadMessagesOfOtherVersions) {
    const auto claim = FromJson("pellavo.AbstractMinigameClaimRequest", "{}");
    // Here each number has its own tag 10, while the format test expects the packed form 12 02 03
    // 05. The parser must accept both.
    ASSERT_TRUE(claim->ParseFromString(FromHex("10 03 10 05")));
    EXPECT_EQ(ToJson(*claim), R"({"rewardIds":[3,5]})") << "numbers can be sent unpacked";

    const auto bundle = FromJson("pellavo.Items", "{}");
    // The final 08 07 is a field that this schema does not know. It comes last because unknown
    // fields are written after the known ones; elsewhere the bytes would not compare equal.
    const std::string newer = FromHex("6A 04 0A 02 0A 00 08 07");
    ASSERT_TRUE(bundle->ParseFromString(newer));
    EXPECT_EQ(bundle->SerializeAsString(), newer) << "unknown fields of a newer server must be kept";

    const std::string coins = FromHex("6A 08 0A 06 0A 04 0A 02 08 64");
    // Two encoded messages in a row are read as one merged message. The nested messages are
    // combined and their repeated entries appended, which gives two entries of 100, not one of
    // 200.
    ASSERT_TRUE(bundle->ParseFromString(coins + coins));
    EXPECT_EQ(
        ToJson(*bundle), R"({"container":{"currencies":{"coins":{"data":[{"amount":"100"},{"amount":"100"}]}}}})");
}

}  // namespace
