#include <fstream>
#include <thread>

#include "framework/core/ab_testing_service.h"
#include "framework/logs/file_logger_service.h"
#include "framework/logs/log_redactor.h"
#include "framework/logs/logger_service.h"
#include "stage/system/folders.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

using Lines = std::vector<std::string>;

class LogsTest : public ClientTest {
protected:
    LogsTest() {
        stage::SetConsoleLog(false);
        CommonLoggerConfig common;
        common.AutoSplitErrorLogMeta = {"[Server] refused "};
        _client.GetConfigResolver()->SetConfig(common);
    }
    ~LogsTest() override { stage::SetConsoleLog(true); }

    std::shared_ptr<LoggerService> Start(const LoggerConfig& config = {}) {
        _client.GetConfigResolver()->SetConfig(config);
        Inject<ABTestingService>(std::make_shared<ABTestingService>());
        auto logger = Inject<LoggerService>(std::make_shared<LoggerService>());
        const auto write = [this](const std::string& kind) {
            return [this, kind](const LogMessage& log) {
                std::string line = kind + " " + std::string(log.Text);
                if (!log.MetaData.empty()) line += " + " + std::string(log.MetaData);
                if (!log.History.empty()) line += " after " + log.History.front();
                _lines.push_back(line);
            };
        };
        _sinks += logger->OnLogReceivedEvent.Subscribe(write("log"));
        _sinks += logger->OnLogErrorReceivedEvent.Subscribe(write("error"));
        _sinks += logger->OnLogExceptionReceivedEvent.Subscribe(write("exception"));
        return logger;
    }

    Lines _lines;
    stage::Subscriptions _sinks;
};

TEST_F(LogsTest, EachLogSourceIsReportedOnce) {
    Start();
    Debugger::Log("hello");
    Debugger::LogError("[Server] refused room 7", "code 3", "Rooms");
    stage::LogWarning("low on sugar");
    std::thread([] { Debugger::LogError("from afar"); }).join();
    Step();
    EXPECT_EQ(_lines,
        (Lines{"log hello", "error [Server] refused  + room 7\ncode 3", "log low on sugar", "error from afar"}));
}

TEST_F(LogsTest, ErrorsAreReportedWithLogsDisabled) {
    LoggerConfig config;
    config.EnablesLogs = false;
    config.IncludeLogHistory = true;
    config.LogHistoryRecordsCount = 2;
    config.TrackAllLogs = false;
    const auto logger = Start(config);
    Debugger::LogError("[Server] refused room 7", "code 3", "Rooms");
    try {
        throw std::runtime_error("bang");
    } catch (...) {
        Debugger::LogException("in the kitchen");
    }
    stage::LogWarning("nobody minds");
    EXPECT_EQ(_lines,
        (Lines{"error [Server] refused  + code 3room 7", "error bang + in the kitchen after [Server] refused room 7"}));

    // A subscriber that logs an error must not be called with that error.
    _lines.clear();
    _sinks +=
        logger->OnLogErrorReceivedEvent.Subscribe([](const LogMessage&) { Debugger::LogError("the sink is full"); });
    Debugger::LogError("water");
    EXPECT_EQ(_lines.size(), 1u);
}

TEST_F(LogsTest, FlagsOfTheLastSessionApplyAtStart) {
    ABTestingService().InitFlags({{"send_all_logs", true}, {"new_friends", false}});
    Start();
    Debugger::Log("hello");
    EXPECT_EQ(_lines, Lines{"error hello"});

    const auto flags = Services().Resolve<ABTestingService>();
    EXPECT_FALSE(flags->FlagEnabled("send_all_logs"));
    EXPECT_TRUE(flags->FlagEnabled("send_all_logs", true));
    flags->InitFlags({});
    EXPECT_FALSE(flags->FlagEnabled("send_all_logs", true)) << "the server's flags replace the stored ones";
}

TEST_F(LogsTest, EachSessionHasItsLogFile) {
    Start();
    const auto files = Inject<FileLoggerService>(std::make_shared<FileLoggerService>());
    Debugger::Log("hello");
    Debugger::LogError("no bread", "shelf 3");
    std::ofstream(stage::Get<stage::Folders>().Logs() / "notes.txt") << "mine";
    std::ofstream(stage::Get<stage::Folders>().Logs() / "31.12.2025 23-00-00_logs.txt") << "old";

    const auto list = files->GetLogFiles();
    ASSERT_EQ(list.size(), 3u);
    EXPECT_EQ(list[0].filename(), "01.01.2026 00-00-00_logs.txt");
    EXPECT_EQ(list[2].filename(), "notes.txt");
    const std::string text = FileLoggerService::GetLogFileData(list[0]);
    EXPECT_TRUE(text.ends_with(
        " =========\n\n\n[1]  [00:00:00]  [Log]\nhello\n\n[2]  [00:00:00]  [Error]\nno bread\nshelf 3\n\n"))
        << text;
}

TEST_F(LogsTest, UnhandledExceptionIsWrittenToTheLogFile) {
    Start();
    const auto files = Inject<FileLoggerService>(std::make_shared<FileLoggerService>());
    EXPECT_DEATH(std::thread([] { throw std::runtime_error("goodbye"); }).join(), "");
    const std::string text = FileLoggerService::GetLogFileData(files->GetLogFiles().at(0));
    EXPECT_NE(text.find("Un-handled exception - is fatal: True message: goodbye"), std::string::npos) << text;
}

TEST(LogRedactorTest, HidesSecretsAndPersonalData) {
    const struct {
        std::string text, redacted;
    } cases[] = {
        {"nothing to hide: 3 = 1 + 2", "nothing to hide: 3 = 1 + 2"},
        {"token expired", "token expired"},
        {R"({"serverKey": "a b", "level": 3})", R"({"serverKey": "[hidden]", "level": 3})"},
        {R"({"password": "a\"b", "level": 3})", R"({"password": "[hidden]", "level": 3})"},
        {R"(body "{\"access_token\":\"abc\"}")", R"(body "{\"access_token\":\"[hidden]"}")"},
        {"deep_link_value=10-7f3a, pvbucks", "deep_link_value=[hidden], pvbucks"},
        {"longLivedToken=abc&room=7", "longLivedToken=[hidden]&room=7"},
        {"Authorization: Bearer abc, next", "Authorization: Bearer [hidden], next"},
        {"receipt: {\"a\": 1}\nnext", "receipt: [hidden]\nnext"},
        {"GET https://host/path?user=7#top failed", "GET https://host/path?[hidden] failed"},
        {"GET https://ann:pass@host/path failed", "GET https://ann:[hidden]/path failed"},
        {"mail to ann.b@example.com now", "mail to [hidden] now"},
        {R"({"message": "meet me at 7", "room": 3})", R"({"message": "[hidden]", "room": 3})"},
        {R"({"provider":"guest","puid":"abc"})", R"({"provider":"guest","puid":"[hidden]"})"},
        {"Message: no gas", "Message: no gas"},
        {"jwt:", "jwt:"},
    };
    for (const auto& row : cases) EXPECT_EQ(RedactLog(row.text), row.redacted);
}

TEST(LogRedactorTest, HostileTextsAreRedactedQuickly) {
    const auto repeated = [](std::string_view text) {
        std::string all;
        while (all.size() < 1'000'000) all += text;
        return all;
    };
    const auto begin = std::chrono::steady_clock::now();
    for (const char* text :
        {"Authorization: Bearer ", "Bearer ", "a://", "ann@host ", "token=a&", "token={", "\\\"", "a"})
        RedactLog("token=" + repeated(text));
    // Takes half a second on a busy machine, but minutes if the redactor reads any of these texts repeatedly.
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5));
}

}  // namespace
}  // namespace Foundation
