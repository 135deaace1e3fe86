// Knows which controller belongs to which view. Each screen adds itself with a line in its source file:
//
//     REGISTER_SCREEN(InboxView, InboxController);
#pragma once

#include <memory>
#include <typeindex>
#include <vector>

#include "framework/engine.h"
#include "stage/core/describe.h"

namespace Foundation {

class ViewControllerBase;

class ScreenRegistry {
public:
    struct Screen {
        const stage::TypeInfo& (*View)();
        std::type_index Controller;
        std::shared_ptr<ViewControllerBase> (*MakeController)();
        // Creates the controller with empty data, for tests that open every screen.
        std::shared_ptr<ViewControllerBase> (*MakeSample)();
    };

    static void Add(const Screen& screen);
    static const std::vector<Screen>& All();
    // Returns the first screen that was registered with this view. Null if there is none.
    static const Screen* FindForView(const stage::TypeInfo& view);
    static const Screen* FindForController(std::type_index controller);
};

template <class TView, class TController>
struct RegisteredScreen {
    RegisteredScreen() {
        static_assert(
            std::is_same_v<TView, typename TController::ViewClass>, "the controller is made for another view");
        stage::RegisterType(&stage::TypeInfo::Of<TView>);
        ScreenRegistry::Add({&stage::TypeInfo::Of<TView>, typeid(TController),
            []() -> std::shared_ptr<ViewControllerBase> { return std::make_shared<TController>(); }, &MakeSample});
    }

    static std::shared_ptr<ViewControllerBase> MakeSample() {
        auto controller = std::make_shared<TController>();
        using Data = std::remove_const_t<typename TController::DataType>;
        if constexpr (requires { requires sizeof(Data) > 0 && std::default_initializable<Data>; })
            controller->InjectData(std::make_shared<Data>());
        return controller;
    }
};

#define REGISTER_SCREEN(View, ...)                                                              \
    [[maybe_unused]] static const ::Foundation::RegisteredScreen<View, __VA_ARGS__> STAGE_JOIN( \
        registered, __COUNTER__) {}

}  // namespace Foundation
