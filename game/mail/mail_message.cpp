/*
 * Turns a letter's protobuf record into a MailMessage, and keeps mailboxes in order. The
 * constructor copies the plain fields out of the record and keeps a copy of the whole record
 * beside them. Context and HasItems later read from that copy, while Sender and ToString use the
 * fields. A field that changes afterwards, such as the purchase count, therefore differs from the
 * record.
 */
#include "game/mail/mail_message.h"

#include <google/protobuf/util/json_util.h>

#include "framework/logs/debugger.h"
#include "framework/ui/view_context.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/system/text.h"

namespace Engine {

namespace {

// The limits of a letter's display order. Features add a number to it to get the priority of the letter's popup, which
// has only 16 bits.
constexpr int MinDisplayOrder = -29768, MaxDisplayOrder = 29767;

// The limits leave room to add or subtract 3000 within 16 bits: 29767 + 3000 = 32767, and -29768 -
// 3000 = -32768. An order of 40000 becomes 29767 and is logged.
std::int16_t DisplayOrderOf(const pellavo::MailboxMessage& record) {
    const int order = std::clamp(record.displayorder(), MinDisplayOrder, MaxDisplayOrder);
    if (order != record.displayorder())
        Debugger::LogError("[Controller][Inbox] MailboxMessage.DisplayOrder has clamped",
            "HRI:" + record.hri() + " displayOrder:" + std::to_string(record.displayorder()));
    return static_cast<std::int16_t>(order);
}

// Returns when a countdown ends. `value` names one of the letter's own times, or is a time itself.
std::string EndOfTimer(const std::string& value, const pellavo::MailboxMessage& record) {
    // Names match in any case, but a value that is no known name is returned exactly as it came.
    const std::string name = stage::ToLower(value);
    if (name.empty() || name == "bulletinrecurrenceendsat") return std::to_string(record.bulletinrecurrenceendsat());
    return name == "expiresat" ? std::to_string(record.expiresat()) : value;
}

}  // namespace

// Delegating gives even an empty letter a record, so the methods below can use `Record` without a
// null check.
MailMessage::MailMessage() : MailMessage(pellavo::MailboxMessage::default_instance()) {}

MailMessage::MailMessage(const pellavo::MailboxMessage& record)
    : id(record.id()),
      type(record.type()),
      giftType(record.gifttype()),
      displayTarget(record.displaytarget()),
      assetName(record.asset().name()),
      featureType(record.featuretype()),
      senderId(record.senderid()),
      senderName(record.sendername()),
      senderFbuid(record.senderfbuid()),
      profilePicture(record.senderprofilepicture()),
      senderLevel(record.senderlevel()),
      body(record.body()),
      hri(record.hri()),
      expiresAt(record.expiresat()),
      roomId(record.roomid()),
      displayOrder(DisplayOrderOf(record)),
      purchaseCount(record.purchasecount()),
      Record(std::make_shared<const pellavo::MailboxMessage>(record)) {}

// Builds new data from the record on each call. Entries are stored by key, so when a key repeats,
// the later entry replaces the earlier one.
std::shared_ptr<const ContextData> MailMessage::Context() const {
    if (!Record->has_asset()) return nullptr;
    stage::OrderedMap<std::string, ContextFieldData> fields;
    for (const auto& entry : Record->asset().context()) {
        ContextFieldData field{.Type = entry.type(), .Value = entry.value(), .Text = entry.text()};
        if (entry.has_items()) google::protobuf::util::MessageToJsonString(entry.items(), &field.SubValue);
        // Purchase and claim entries carry the letter's id, which ties them to this letter.
        if (entry.type() == "purchase" || entry.type() == "claim") field.ID = id;
        if (entry.type() == "timer") field.Value = EndOfTimer(entry.value(), *Record);
        fields[entry.key()] = std::move(field);
    }
    return std::make_shared<const ContextData>(std::move(fields), Record->asset().initialstate());
}

// An unset package reads as protobuf's default instance, so a letter without one simply has no
// items.
bool MailMessage::HasItems() const { return Record->package().has_items(); }

PlayerPicture MailMessage::Sender() const {
    return {.PictureId = profilePicture, .Fbuid = senderFbuid, .UserId = senderId};
}

std::string MailMessage::ToString() const {
    std::string text = "Type: " + type + " ID: " + id;
    for (const auto& [name, value] : {std::pair("Gift type", &giftType), {"Display target", &displayTarget},
             {"HRI", &hri}, {"FeatureType", &featureType}, {"Asset name", &assetName}})
        if (!value->empty()) text += std::string(" ") + name + ": " + *value;
    return text + " Sender Id: " + std::to_string(senderId) + " Expires at: " + std::to_string(expiresAt);
}

void Mailbox::AddMessage(std::shared_ptr<MailMessage> message) {
    // The display order is read here, before the next statement moves the message away. A letter
    // with order 2 added to 1, 2, 4 goes just before 4.
    const auto place = std::upper_bound(Messages.begin(), Messages.end(), message->displayOrder,
        [](int order, const auto& other) { return order < other->displayOrder; });
    Messages.insert(place, std::move(message));
}

}  // namespace Engine
