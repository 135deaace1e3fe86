// A stage whose assets are written by the test.
#pragma once

#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

// A test with its own asset folder. Records all log messages in `_log`.
class AssetsTest : public testing::Test {
protected:
    AssetsTest() : _stage({.drivenClocks = true, .assets = _folder}) {
        _listening = stage::OnLogLine().Subscribe([this](const stage::LogLine& line) { _log.push_back(line.text); });
    }
    ~AssetsTest() override { std::filesystem::remove_all(_folder); }

    void Write(const std::string& file, const std::string& content) {
        std::filesystem::create_directories((_folder / file).parent_path());
        std::ofstream(_folder / file) << content;
    }

    std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / ("assets_test_" + std::to_string(getpid()));
    stage::Stage _stage;
    std::vector<std::string> _log;
    stage::Subscription _listening;
};
