// A temporary folder for the files of one test. It is removed when the test ends.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

class OwnFolder {
public:
    OwnFolder() {
        std::string path = (std::filesystem::temp_directory_path() / "pellavo-test-XXXXXX").string();
        if (!::mkdtemp(path.data())) throw std::runtime_error("there is no room for a test's files");
        _path = path;
    }
    OwnFolder(const OwnFolder&) = delete;
    ~OwnFolder() {
        std::error_code none;
        std::filesystem::remove_all(_path, none);
    }

    std::filesystem::path operator/(const char* file) const { return _path / file; }

private:
    std::filesystem::path _path;
};
