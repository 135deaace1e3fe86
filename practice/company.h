// The bots who play in the rooms, chat, and can be players' friends. The code calls them regulars. company.json says
// who they are and what they say.
//
// With `practice_server --system`, players see who is a bot.
#pragma once

#include <string>

#include "practice/company.pb.h"

namespace pellavo {
class NewPlayerJoin;
}

namespace practice {

class Player;
class Server;

using Lines = google::protobuf::RepeatedPtrField<std::string>;

const Company& TheCompany();
// What a bot can answer when a friend writes this text.
const Lines& AnswersTo(const std::string& text);
// Picks one of these lines at random. No line is repeated before all of them have been used, counting all rooms
// together.
const std::string& PickUnusedLine(Server& server, const Lines& lines);

// The user ids of the bots who play in the rooms, and of newcomers: bots who accept players' invitations. The ids of
// all accounts are higher.
int RegularId(int person);
int NewcomerId(int newcomer);
// Finds the bot or newcomer with this id. Null for any other id.
const Company_Person* FindRegular(int userId);
pellavo::NewPlayerJoin IntroduceRegular(int userId);
// Introduces a real player.
pellavo::NewPlayerJoin IntroducePlayer(Player& player);
// Introduces a player, a bot or the Messenger. Refuses the command if nobody has this id.
pellavo::NewPlayerJoin IntroduceAnybody(Server& server, int userId);

}  // namespace practice
