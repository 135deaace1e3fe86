// Running actions by name and by number, and reporting unknown ones.
#include "framework/core/action_service.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {

namespace {

// Close takes the number 701, which the framework already maps to an action named ClosePopup, so
// the test can provoke a clash of numbers.
enum class Kitchen { None, Knock, Pour, Break, Close = 701 };
BOOST_DESCRIBE_ENUM(Kitchen, None, Knock, Pour, Break, Close)

}  // namespace

using ActionsTest = ClientTest;

TEST_F(ActionsTest, RunsActionsAndReportsInvalidOnes) {
    const auto actions = Inject<IActionService>(std::make_shared<ActionService>());
    int poured = 0;
    actions->BindAction(Kitchen::Knock, [](ResultCallback done) { done({}); });
    actions->BindAction(Kitchen::Pour, [&](int cups, ResultCallback done) {
        poured += cups;
        done({});
    });
    // Throws before it can answer, so the answer that the test sees has to come from the service.
    actions->BindAction(Kitchen::Break, [](const ActionData&, const std::string& what, ResultCallback) {
        throw std::runtime_error(what + " in pieces");
    });
    EXPECT_EQ(actions->GetActionType(Kitchen::Pour), ArgumentTypes::Int);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());

    actions->BindAction(Kitchen::None, [](ResultCallback) {});
    // The rejected second binding must leave the first in place: the handler that counts cups
    // still runs below.
    actions->BindAction(Kitchen::Pour, [](ResultCallback) {});
    actions->BindAction(Kitchen::Close, [](ResultCallback) {});
    EXPECT_EQ(TakeErrors().size(), 3u) << "a reserved action, one that is already bound, and one of the framework";

    // The callback writes to a local string, so actions have to answer before RunAction returns.
    // Answers are appended, so a double one would show up as "donedone".
    const auto run = [&](Kitchen action, ActionData data) {
        std::string answer;
        actions->RunAction(action, data,
            [&](const Result<>& result) { answer += result.Success() ? "done" : result.Messages().front(); });
        return answer;
    };
    EXPECT_EQ(run(Kitchen::Knock, {}), "done");
    EXPECT_EQ(run(Kitchen::Pour, {.Data = 2}), "done");
    EXPECT_EQ(run(Kitchen::Pour, {}), "Cannot run action: Pour - data is null");
    // A bool is refused, although C++ itself would convert it to an int.
    EXPECT_EQ(run(Kitchen::Pour, {.Data = true}), "Cannot run action: Pour - failed to cast data from: bool to: int");
    EXPECT_EQ(run(Kitchen::Break, {.Data = std::string("a cup")}),
        "exception trying to invoke action: Break\na cup in pieces");
    EXPECT_EQ(run(Kitchen::None, {}), "Action id doesn't exists: 0 name: None");
    EXPECT_EQ(run(Kitchen::Close, {}),
        "Action name: Close doesn't match the mapped action name ClosePopup - verify the "
        "enums ids do not overlap!");
    // Only the call with 2 reached the handler. The calls without data and with a bool were
    // rejected before it could add anything.
    EXPECT_EQ(poured, 2);
}

}  // namespace Foundation
