/*
 * Runs operation queues and compares what their steps wrote into a shared journal. `Say` and
 * `Wait` steps add their names as they start, and `End`, passed to `Finally`, adds the outcome and
 * keeps the result in `_end`, so one string shows which steps ran and whether the queue closed. A
 * `Wait` step stores its callback only once it starts, so a queue must run before a test can
 * answer it.
 */
#include "framework/core/operations_queue.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

class OperationsTest : public ClientTest {
protected:
    // `Say` returns a step that writes its name into the journal and ends immediately. The step that `Wait` returns
    // ends when the test calls its callback in `_waiting`.
    auto Say(std::string name, Result<> answer = {}) {
        return [this, name, answer](ResultCallback done) {
            _journal += name + " ";
            done(answer);
        };
    }
    auto Wait(std::string name) {
        return [this, name](ResultCallback done) {
            _journal += name + " ";
            _waiting[name] = std::move(done);
        };
    }
    ResultCallback End() {
        return [this](const Result<>& result) {
            _journal += result.Success() ? "done" : "failed";
            _end = result;
        };
    }
    // The callback leaves the map before it is called, because the call can start further steps,
    // and one of them may store a new callback under the same name.
    void Answer(const std::string& name, Result<> result = {}) { std::exchange(_waiting[name], {})(result); }

    std::string _journal;
    std::map<std::string, ResultCallback> _waiting;
    Result<> _end;
};

using Queue = OperationsQueue;

TEST_F(OperationsTest, CancelledBranchNotifiesItsParent) {
    for (const bool isEarly : {false, true}) {
        Queue child = Queue::Do(Wait("child"));
        // After an early cancel the child never starts, so the journal lacks "child", yet the
        // parent must still end as failed. The second cancel below then hits a queue that is
        // already cancelled and must add nothing.
        if (isEarly) child.Cancel();
        Queue parent;
        parent.Add(child, "Child").Then(Say("next")).Finally(End());
        parent.Run("Parent");
        child.Cancel();
        EXPECT_EQ(std::exchange(_journal, {}), isEarly ? "failed" : "child failed");
        EXPECT_TRUE(_end.Canceled());
    }
}

TEST_F(OperationsTest, StepsRunInOrder) {
    const auto failure = Result<>::Failure("no luck", 7);
    // `And` puts a step into the group of the one before it, and a failure counts once the group
    // has ended: "a" fails, "b" still runs, "c" doesn't. A failed optional step only leaves its
    // message in the final result.
    const struct {
        const char* name;
        std::function<Queue()> build;
        std::string journal;
        std::vector<std::string> messages;
    } cases[] = {
        {"nothing to do", [&] { return Queue(); }, "done", {}},
        {"one after another", [&] { return Queue::Do(Say("a")).Then(Say("b")).And(Say("c")).Then(Say("d")); },
            "a b c d done", {}},
        {"a failure ends the queue after its group",
            [&] { return Queue::Do(Say("a", failure)).And(Say("b")).Then(Say("c")); }, "a b failed", {"no luck"}},
        {"an optional one does not", [&] { return Queue::Do(Say("a")).ThenOptional(Say("b", failure)).Then(Say("c")); },
            "a b c done", {"no luck"}},
        {"a throwing step has failed",
            [&] { return Queue::Do([](ResultCallback) { throw std::runtime_error("bang"); }).Then(Say("b")); },
            "failed", {"Exception while executing operation:\nbang"}},
        {"conditions hold for one step",
            [&] {
                // An `If` holds for the next step only, and the last one before a step wins: false
                // skips "a" but not "b", and false followed by true runs "c".
                return Queue()
                    .If(false)
                    .Then(Say("a"))
                    .Then(Say("b"))
                    .If(false)
                    .If(true)
                    .Then(Say("c"))
                    .If([] { return false; })
                    .Then(Say("d"))
                    .Then(Say("e"));
            },
            "b c e done", {}},
        {"a branch is one step",
            [&] {
                // The bare `Finally` closes the branch and returns to the outer queue, so "e"
                // joins the group of the whole branch. The failure of "c" skips "d" and "f", but
                // not "e".
                return Queue::Do(Say("a"))
                    .Branch("inner")
                    .Then(Say("b"))
                    .Then(Say("c", failure))
                    .Then(Say("d"))
                    .Finally()
                    .And(Say("e"))
                    .Then(Say("f"));
            },
            "a b c e failed", {"no luck"}},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        _journal.clear();
        row.build().Finally(End()).Run(row.name);
        EXPECT_EQ(_journal, row.journal);
        EXPECT_EQ(_end.Messages(), row.messages);
    }
}

TEST_F(OperationsTest, GroupsWaitForSlowSteps) {
    auto queue = Queue::Do(Wait("a")).And(Wait("b")).Then(Say("c")).Finally(End());
    queue.Run("slow");
    // A second run must neither repeat the steps nor rename the flow.
    queue.Run("again");
    EXPECT_EQ(queue.FlowName(), "slow");
    Answer("b");
    EXPECT_EQ(_journal, "a b ");
    // `Answer` empties the slot, so a copy is needed to end the same step twice, which must be
    // reported as one error.
    const auto twice = _waiting["a"];
    Answer("a");
    EXPECT_EQ(_journal, "a b c done");
    TakeErrors();
    twice({});
    ASSERT_EQ(TakeErrors().size(), 1u);

    _journal.clear();
    // The queue is a temporary that is gone before the wait is over. Two steps of 0.25 s make up
    // the 500 ms.
    Queue::Do(Say("a")).WaitMS(500).Then(Say("b")).Finally(End()).Run("delayed");
    Step(0.25);
    EXPECT_EQ(_journal, "a ");
    Step(0.25);
    EXPECT_EQ(_journal, "a b done") << "the queue must keep itself alive while it runs";
}

TEST_F(OperationsTest, StepsPassDataOn) {
    const auto sum = [](int a, ResultCallbackOf<std::string> done) {
        done(Result<std::string>(std::to_string(a + 1)));
    };
    const auto read = [this](const std::string& text, ResultCallback done) {
        _journal += text + " ";
        done({});
    };
    Queue::Do(41, sum).Then(read).Finally(End()).Run("typed");
    EXPECT_EQ(_journal, "42 done");

    _journal.clear();
    Queue()
        .ThenOptional([](ResultCallbackOf<int> done) { done(Result<int>::Failure("no coins")); })
        .Then([this](int coins, ResultCallback done) {
            _journal += std::to_string(coins) + " ";
            done({});
        })
        .Finally(End())
        .Run("a number is never missing");
    EXPECT_EQ(_journal, "0 done");

    // Unlike the failed `Result<int>` above, which passes on 0, an untyped result or a string
    // can't be cast to int, and a vector without data is reported as null.
    const struct {
        Result<> previous;
        std::string ending;
    } cases[] = {{{}, " failed casting to Result<int>!"}, {Result<std::string>("1"), " failed casting to Result<int>!"},
        {Result<std::vector<int>>(), " is expecting to receive vector<int, std::allocator<int> > but it is null!"}};
    for (const auto& row : cases) {
        // Only the two int endings contain "int>!"; the vector's has "int> >".
        const bool isInt = row.ending.find("int>!") != std::string::npos;
        auto queue = Queue::Do(Say("", row.previous));
        if (isInt) queue.Then([](int, ResultCallback done) { done({}); });
        else queue.Then([](const std::vector<int>&, ResultCallback done) { done({}); });
        queue.Finally(End()).Run("wrong data");
        ASSERT_EQ(_end.Messages().size(), 1u);
        // The message begins with the class and method that GoogleTest generates, so renaming the
        // test changes the expected text.
        EXPECT_TRUE(_end.Messages()[0].starts_with("OperationsTest_StepsPassDataOn_Test: TestBody, line "))
            << _end.Messages()[0];
        EXPECT_TRUE(_end.Messages()[0].ends_with(row.ending)) << _end.Messages()[0];
    }
}

TEST_F(OperationsTest, CancelledQueueRunsNoMoreSteps) {
    const auto token = std::make_shared<int>(0);
    const auto hold = [token](ResultCallback) {};
    auto queue = Queue::Do(Wait("a"))
                     .AndBranch("inner")
                     .Then(Wait("b"))
                     .Then(Say("never"))
                     .Finally()
                     .WaitMS(100)
                     .And(Say("never"))
                     .Then(hold)
                     .Finally(End());
    queue.Run("cancelled");
    queue.Cancel();
    // Late answers and the elapsed wait must start nothing, and `End` isn't called either.
    Answer("a");
    Answer("b");
    Step(1);
    EXPECT_EQ(_journal, "a b ");
    // The two owners left are `token` and the copy in `hold`. `queue` is still in scope, so its
    // copy must go in `Cancel`, not in a destructor.
    EXPECT_EQ(token.use_count(), 2) << "the cancelled queue must have released its steps";
}

TEST_F(OperationsTest, ResultSurvivesCancelInFinally) {
    Queue queue = Queue::Do(Say("a"));
    queue.Finally([&, end = End()](const Result<>& result) {
        // `end` and `result` are used after the cancel, so the queue must keep both alive until
        // this callback returns.
        queue.Cancel();
        end(result);
    });
    queue.Run("the end closes the screen");
    EXPECT_EQ(_journal, "a done");
}

TEST_F(OperationsTest, CancelledQueueReleasesUnansweredSteps) {
    const auto screen = std::make_shared<ResultCallback>();
    // The step owns `screen`, and `screen` stores the step's callback. If that callback keeps the
    // queue alive, they own each other, and `Cancel` has to break the ring.
    Queue queue = Queue::Do([screen](ResultCallback done) { *screen = std::move(done); });
    queue.Run("a screen that is left while it loads");
    queue.Cancel();
    EXPECT_EQ(screen.use_count(), 1);
}

TEST_F(OperationsTest, StopWhenTheClientQuits) {
    Queue parent = Queue::Do(Say("a"));
    parent.Branch("Child").Then(Wait("b")).Then(Say("c")).Finally(End()).Then(Say("d")).Finally(End());
    parent.Run("Parent");
    _client.QuitApplication();
    Answer("b", Result<>::Failure("the connection is gone"));
    EXPECT_EQ(_journal, "a b ");
}

TEST_F(OperationsTest, LongQueuesDontOverflowTheStack) {
    int steps = 0;
    Queue queue;
    // Each step ends inside its own call. If `done` started the next one directly, 100,000 calls
    // would nest.
    for (int i = 0; i < 100'000; ++i)
        queue.Then([&](ResultCallback done) {
            ++steps;
            done({});
        });
    queue.Run("long");
    EXPECT_EQ(steps, 100'000);
}

}  // namespace
}  // namespace Foundation
