// The showroom as a program. It shows every kind of screen and popup, so that you can try them out. If you name a
// template, it shows only this template, or saves an image of it.
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/picture.h"
#include "stage/screen/window.h"
#include "stage/widgets/pointer.h"
#include "tests/framework/showroom.h"

int main(int count, char** arguments) {
    const std::string name = count > 1 ? arguments[1] : "", file = count > 2 ? arguments[2] : "";
    if (name.starts_with("-")) {
        std::puts(
            "showroom                                 shows every kind of screen\n"
            "showroom ui/LoginScreen                  shows this template\n"
            "showroom ui/LoginScreen a.png 2400 1080  saves an image of it on a screen of this size");
        return 2;
    }
    // Use a data folder of its own, so that the showroom doesn't change the data of players on this machine.
    const auto data = std::filesystem::temp_directory_path() / "pellavo-showroom";
    stage::Stage stage({.headless = !file.empty(), .data = data});
    stage.Get<stage::Window>();
    stage.Get<stage::Pointers>();
    const auto show = [&](const std::string& shown) {
        const auto found = stage.Get<stage::Assets>().Load<stage::Template>(shown);
        if (found) found->Instantiate();
        else std::fprintf(stderr, "showroom: there is no template %s\n", shown.c_str());
        return found != nullptr;
    };
    show("ui/Backdrop");
    if (name.empty()) {
        Showroom::Client client;
        stage.Get<stage::Loop>().Run();
        return 0;
    }
    if (!show(name)) return 1;
    if (file.empty()) {
        stage.Get<stage::Loop>().Run();
        return 0;
    }
    for (int frame = 0; frame < 60; ++frame) stage.Get<stage::Loop>().Step(1 / 30.0);
    const int width = count > 3 ? std::atoi(arguments[3]) : 2400, height = count > 4 ? std::atoi(arguments[4]) : 1080;
    return stage::SavePicture(file, width, height) ? 0 : 1;
}
