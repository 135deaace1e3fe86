#include "framework/core/client.h"

#include "framework/core/feature_resolver.h"
#include "framework/logs/debugger.h"
#include "framework/logs/log_redactor.h"
#include "framework/states/fsm.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Foundation {

Client::Client()
    : _previous(_baseInstance),
      _configResolver(std::make_shared<ConfigResolver>()),
      _serviceResolver(std::make_shared<ServiceResolver>(_configResolver)) {
    // Set this last: if the configuration is missing, the members above throw an exception, and this client must not
    // become the current one.
    _baseInstance = this;
    // Remove the log listeners of an earlier client.
    Debugger::Reset();
    stage::SetLogRedactor(RedactLog);
}

Client::~Client() {
    QuitApplication();
    _baseInstance = _previous;
}

void Client::RestartApplication(std::string_view reason) {
    if (!_baseInstance || std::exchange(_baseInstance->_isRestarting, true)) return;
    Debugger::Log("[Client] Restarting client - reason: " + std::string(reason));
    _baseInstance->RestartApp(reason);
}

void Client::RestartApp(std::string_view) { QuitApplication(); }

void Client::QuitApplication() {
    if (std::exchange(_isQuitting, true)) return;
    OnClientQuit.Raise();
    _life.reset();
    stage::Get<stage::Preferences>().Save();
    if (_serviceResolver->Has<ClientFSM>())
        if (const auto fsm = _serviceResolver->Resolve<ClientFSM>()) fsm->DisposeStates();
    if (_serviceResolver->Has<FeatureResolver>()) _serviceResolver->DisposeService<FeatureResolver>();
    _serviceResolver->DisposeAllServices();
}

}  // namespace Foundation
