// The regulars of the hall, who play along and keep players company. company.json tells who they are and what they say.
//
// `practice_server --system` marks them.
#pragma once

#include "practice/company.pb.h"

namespace pellavo {
class NewPlayerJoin;
}

namespace practice {

class Player;
class Server;

const Company& TheCompany();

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
