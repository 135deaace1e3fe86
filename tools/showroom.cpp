// The showroom in a window: every kind of screen and popup, to be looked at and pressed.
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/window.h"
#include "stage/widgets/pointer.h"
#include "tests/framework/showroom.h"

int main() {
    stage::Stage stage({.headless = false});
    stage.Get<stage::Window>();
    stage.Get<stage::Pointers>();
    Showroom::Client client;
    stage.Get<stage::Loop>().Run();
}
