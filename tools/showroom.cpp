// The showroom in a window: every kind of screen and popup, to be looked at and pressed.
#include "tests/framework/showroom.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/window.h"
#include "stage/widgets/pointer.h"

int main() {
    stage::Stage stage({.headless = false});
    stage.Get<stage::Window>();
    stage.Get<stage::Pointers>();
    stage::Get<stage::Assets>().Load<stage::Template>("ui/Backdrop")->Instantiate();
    Showroom::Client client;
    stage.Get<stage::Loop>().Run();
}
