#include "tests/game/foreign_server.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include <google/protobuf/descriptor.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/message.h>
#include <google/protobuf/stubs/logging.h>
#include <google/protobuf/text_format.h>

#include "game/round/room_data.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataInstantBingo.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataRiskMinigameClaim.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

namespace {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

constexpr const char* ListOfUnread = "tests/game/unread_fields.txt";
constexpr std::string_view Package = "pellavo.";

std::vector<const FieldDescriptor*> FilledFields(const Message& message) {
    std::vector<const FieldDescriptor*> fields;
    message.GetReflection()->ListFields(message, &fields);
    return fields;
}

template <class TVisitor>
void ForEachPart(Message& message, const FieldDescriptor* field, const TVisitor& visit) {
    const auto& reflection = *message.GetReflection();
    if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) return;
    if (!field->is_repeated()) return visit(*reflection.MutableMessage(&message, field));
    for (int i = 0; i < reflection.FieldSize(message, field); ++i)
        visit(*reflection.MutableRepeatedMessage(&message, field, i));
}

class UnreadFields {
public:
    UnreadFields() {
        std::ifstream file(ListOfUnread);
        if (!file) throw std::runtime_error(std::string("can't read ") + ListOfUnread);
        for (std::string line; std::getline(file, line);) {
            if (line.empty() || line.starts_with('#')) continue;
            const std::size_t colon = line.find(':');
            const std::string name = std::string(Package) + line.substr(0, colon);
            if (colon == line.npos) {
                _unread.insert(name);
                continue;
            }
            std::istringstream fields(line.substr(colon + 1));
            for (std::string field; fields >> field;) _onlyRead[name].insert(field);
        }
    }

    // `place` is the path of this message within the whole answer.
    void Replace(Message& message, bool fillsUnreadFields, const std::string& place) {
        const auto only = _onlyRead.find(place);
        for (const FieldDescriptor* const field : FilledFields(message)) {
            const std::string fieldPlace = place + "." + field->name();
            const bool isUnreadHere = only != _onlyRead.end() && !only->second.contains(field->name());
            if (isUnreadHere || _unread.contains(fieldPlace) || _unread.contains(field->full_name()))
                message.GetReflection()->ClearField(&message, field);
            else ForEachPart(message, field, [&](Message& part) { Replace(part, fillsUnreadFields, fieldPlace); });
        }
        const Descriptor& type = *message.GetDescriptor();
        if (fillsUnreadFields && only == _onlyRead.end() && !type.options().map_entry())
            message.MergeFrom(NonsenseFor(type));
    }

private:
    const Message& NonsenseFor(const Descriptor& type) {
        auto& nonsense = _nonsense[&type];
        if (nonsense) return *nonsense;
        nonsense.reset(google::protobuf::MessageFactory::generated_factory()->GetPrototype(&type)->New());
        std::string text;
        for (int i = 0; i < type.field_count(); ++i)
            if (_unread.contains(type.field(i)->full_name())) text += Nonsense(*type.field(i));
        // Deprecated fields are filled on purpose, so suppress the warnings.
        const google::protobuf::LogSilencer silence;
        if (!google::protobuf::TextFormat::ParseFromString(text, nonsense.get()))
            throw std::logic_error("can't fill " + type.full_name());
        return *nonsense;
    }

    // Returns a meaningless value for the field, in protobuf's text format. `depth` limits how deeply messages are
    // nested. The default is enough to reach the amounts in a bundle.
    static std::string Nonsense(const FieldDescriptor& field, int depth = 6) {
        // Lists of IDs refer to things that must exist, so leave them out.
        if (field.is_repeated() && field.cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) return {};
        std::string text = field.name();
        switch (field.cpp_type()) {
            case FieldDescriptor::CPPTYPE_STRING: return text + ": 'nonsense' ";
            case FieldDescriptor::CPPTYPE_BOOL: return text + ": true ";
            case FieldDescriptor::CPPTYPE_MESSAGE: break;
            default: return text + ": 3 ";
        }
        text += " { ";
        for (int i = 0; depth > 0 && i < field.message_type()->field_count(); ++i)
            text += Nonsense(*field.message_type()->field(i), depth - 1);
        return text + "} ";
    }

    // Fields that the game never reads, by full name, and fields that it ignores only in one answer, by their path in
    // that answer.
    std::set<std::string> _unread;
    // The only fields that the game reads of a message, by the path of this message in an answer.
    std::map<std::string, std::set<std::string>> _onlyRead;
    std::map<const Descriptor*, std::unique_ptr<Message>> _nonsense;
};

template <class TKind>
bool Split(Message& message) {
    auto* const kind = dynamic_cast<TKind*>(&message);
    if (!kind) return false;
    for (int i = 0, count = kind->data_size(); i < count; ++i) {
        const std::int64_t whole = kind->data(i).amount(), half = whole / 2;
        if (half == 0) continue;
        auto& rest = *kind->add_data();
        rest = kind->data(i);
        rest.set_amount(whole - half);
        kind->mutable_data(i)->set_amount(half);
    }
    return true;
}

void SplitAmounts(Message& message) {
    if (Split<pellavo::CurrencyContainer>(message) || Split<pellavo::ArtifactContainer>(message)) return;
    // Don't split these: some screens show only the first entry.
    constexpr std::string_view InOne[] = {"voucherCents", "accomplishmentPoints", "megaRewardTokens"};
    for (const FieldDescriptor* const field : FilledFields(message))
        if (std::ranges::find(InOne, field->name()) == std::end(InOne)) ForEachPart(message, field, SplitAmounts);
}

template <class T, class TChange>
void If(Message& message, const TChange& change) {
    if (auto* const meant = dynamic_cast<T*>(&message)) change(*meant);
}

// Removes fields that the game only reads if other fields have certain values.
void LeaveOutWhatDepends(Message& message) {
    const auto leaveOutBalls = [](auto& room) {
        if (room.state() == static_cast<int>(ServerRoomState::Game)) return;
        room.clear_balls();
        room.clear_time_between_balls_in_mill();
    };
    If<pellavo::JoinRoomResponse>(message, leaveOutBalls);
    If<pellavo::InstanceStateChange>(message, leaveOutBalls);

    // Give the races in this answer other names. The game must ignore these names, and count the tokens for the room's
    // race.
    const auto renameRaces = [](auto& bingo) {
        auto& races = *bingo.mutable_cardminigames();
        for (const auto& [name, race] : std::exchange(races, {})) races["nonsense " + name] = race;
    };
    If<pellavo::BingoResponse>(message, renameRaces);
    If<pellavo::InstantBingoResponse>(message, renameRaces);

    // The game learns about these items from other answers, not from the state of the player.
    If<pellavo::UserStateGetBeforeResponse>(message, [](auto& state) {
        auto& inventory = *state.mutable_inventory();
        const auto isToldElsewhere = [](const auto& kind) {
            return kind.type() == "wildcard" || kind.type().starts_with("treasureIsland");
        };
        inventory.erase(std::remove_if(inventory.begin(), inventory.end(), isToldElsewhere), inventory.end());
    });

    // The game receives the island's keys separately. Of the levels, it only reads the one that the player had before
    // the round.
    If<pellavo::GameSummaryResponse>(message, [](auto& summary) {
        auto& currencies = *summary.mutable_finalitems()->mutable_container()->mutable_currencies();
        currencies.clear_treasureislandkeys();
        currencies.clear_treasureislandkeyfragments();
        auto& levels = *summary.mutable_levels();
        const int first = summary.finaluserstate().level().previous();
        levels.erase(std::remove_if(levels.begin(), levels.end(), [=](auto& level) { return level.id() != first; }),
            levels.end());
    });

    If<pellavo::RiskMinigameClaimResponse>(message, [](auto& claim) {
        if (claim.riskminigame().result() != "bailed") claim.clear_riskminigame();
    });
}

}  // namespace

ForeignServer::operator practice::Server::Quirks() const {
    const auto change = [foreignServer = *this](Message& message) {
        static UnreadFields fields;
        LeaveOutWhatDepends(message);
        if (foreignServer.splitsAmounts) SplitAmounts(message);
        fields.Replace(message, foreignServer.fillsUnreadFields, message.GetDescriptor()->full_name());
    };
    return {.change = change, .pushDelay = pushDelay};
}

ForeignServer ForeignServer::Of(std::uint64_t seed) {
    constexpr double PushDelays[] = {0, -1, 1, 20};
    return {.fillsUnreadFields = seed % 2 == 0, .pushDelay = PushDelays[seed / 2 % std::size(PushDelays)]};
}

}  // namespace Engine
