// Buttons in the settings with which developers choose the server environment.
#include "framework/core/client.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "stage/core/stage.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

using Environment = EnvironmentConfig::Environment;

class EnvironmentButtonsView final : public SubView<> {
public:
    // The button from which the others are copied.
    stage::Ref<stage::Button> _environmentButton;
    // Text colors for the current environment and for the others. Both start out white, so the
    // current one stands out only if they are set differently.
    stage::Color _selectedColor{1, 1, 1, 1}, _normalColor{1, 1, 1, 1};
    stage::Ref<stage::Object> _container;
    STAGE_DESCRIBE(EnvironmentButtonsView, (SubView<>), _environmentButton, _selectedColor, _normalColor, _container)
};

// Builds one button for each environment by copying the button in the view, and marks the current
// environment. Choosing another one restarts the game.
class EnvironmentButtonsController final : public BaseViewController<EnvironmentButtonsView> {
    void OnViewLoaded() override {
        const Client* client = Client::BaseInstance();
        const bool isForDevelopers = client && client->GetConfigResolver()->IsDebug();
        // This hides the whole view unless the configuration is a debug one. Without a client, the
        // view is hidden too.
        View()->GetObject().SetActive(isForDevelopers);
        if (!isForDevelopers || !View()->_environmentButton) return;
        for (const Environment environment : {Environment::development, Environment::integration, Environment::qa,
                 Environment::staging, Environment::production})
            AddButton(environment, environment == client->GetConfigResolver()->GetEnvironment());
    }

    void AddButton(Environment environment, bool isCurrent) {
        stage::Object& copy = View()->_environmentButton->GetObject().Clone(View()->_container.Get());
        // The copied button may be hidden, as it is only a template, so show the copy explicitly.
        copy.Show();
        // The template is itself a button, so its copy must have one too. The text is optional.
        auto& button = *copy.Find<stage::Button>();
        if (auto* name = copy.FindInChildren<stage::Text>()) {
            name->SetText(stage::EnumName(environment));
            name->SetColor(isCurrent ? View()->_selectedColor : View()->_normalColor);
        }
        // Disable environments without known addresses: the game couldn't start there, and there would be no way back.
        button.SetInteractable(!isCurrent && stage::Get<BootstrapLoader>().Knows(environment));
        // Set the environment before the restart, so that the new choice is in place when the game
        // starts again. The handler captures just the environment, by value, and needs nothing
        // from this controller.
        Keep(button.OnClick.Subscribe([environment] {
            EnvironmentConfig::SetEnvironment(environment);
            Client::RestartApplication("On environment change");
        }));
    }
};
REGISTER_SCREEN(EnvironmentButtonsView, EnvironmentButtonsController);

}  // namespace Engine
