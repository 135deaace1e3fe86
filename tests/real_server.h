// Starts servers that other people have written, so that the client is not only tested against our own. The programs
// are in tests/socketio.
#pragma once

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <utility>

#include <sys/wait.h>
#include <unistd.h>

// Runs a Node.js program: by default one with the usual Socket.IO server.
class RealServer {
public:
    explicit RealServer(int port = 0, const std::string& pem = {}, const char* program = "tests/socketio/server.js",
        const std::string& file = {}) {
        int output[2];
        if (pipe(output) != 0) throw std::runtime_error("no pipe");
        _process = fork();
        if (_process == 0) {
            dup2(output[1], STDOUT_FILENO);
            execlp("node", "node", program, std::to_string(port).c_str(), pem.empty() ? nullptr : pem.c_str(),
                file.c_str(), nullptr);
            _exit(1);
        }
        close(output[1]);
        char text[16] = {};
        _port = read(output[0], text, sizeof(text) - 1) > 0 ? std::atoi(text) : 0;
        close(output[0]);
    }
    ~RealServer() { Stop(); }

    int Port() const { return _port; }
    void Signal(int signal) const { kill(_process, signal); }
    void Stop() {
        if (_process <= 0) return;
        Signal(SIGKILL);
        waitpid(std::exchange(_process, 0), nullptr, 0);
    }

private:
    pid_t _process = 0;
    int _port = 0;
};

// A certificate for "localhost". Only clients that get its file trust it.
class Certificate {
public:
    Certificate() {
        std::filesystem::create_directory(folder);
        const std::string make =
            "cd " + folder.string() +
            " && openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -subj /CN=test"
            " -addext subjectAltName=DNS:localhost -keyout key -out crt 2>log && cat key crt >server.pem";
        EXPECT_EQ(std::system(make.c_str()), 0);
    }
    ~Certificate() { std::filesystem::remove_all(folder); }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("pellavo_tls_" + std::to_string(getpid()));
    const std::string pem = folder / "server.pem";
};
