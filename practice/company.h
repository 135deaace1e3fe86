// The regulars of the hall, who play along and keep players company. company.json tells who they are and what they say.
//
// `practice_server --system` marks them.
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
// What friends may answer to this.
const Lines& AnswersTo(const std::string& text);
// One of them. Nothing is said again, in any room, before all the others were, and nothing twice in a row.
const std::string& FreshLine(Server& server, const Lines& lines);

// Regulars have low ids, which no account has.
int RegularId(int person);
int NewcomerId(int newcomer);
// Newcomers count as well. Nothing for somebody else.
const Company_Person* FindRegular(int userId);
pellavo::NewPlayerJoin IntroduceRegular(int userId);
// The same for somebody who has come himself.
pellavo::NewPlayerJoin IntroducePlayer(Player& player);
// Anybody, the Messenger too. Refuses when there is nobody of that number.
pellavo::NewPlayerJoin IntroduceAnybody(Server& server, int userId);

}  // namespace practice
