/*
 * Builds each line through Tag, so the log and the collected text carry the same prefix. The
 * constructor adds the first line, whose new GUID tells reports of the same name apart.
 */
#include "game/payments/service_report.h"

#include "framework/logs/debugger.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace Engine {

using Foundation::Debugger;

ServiceReport::ServiceReport(std::string name) : _name(std::move(name)) {
    Add("Start report " + stage::Get<stage::Random>().NewGuid());
}

std::string ServiceReport::Tag(std::string_view message) const {
    return "[Service][" + _name + "] " + std::string(message);
}

void ServiceReport::Add(std::string_view message) {
    const std::string line = Tag(message);
    Debugger::Log(line);
    _text += line + "\n";
}

// The error itself is tagged but not appended to _text, so a second call repeats the same history.
void ServiceReport::PrintError(std::string_view message) const { Debugger::LogError(Tag(message), _text); }

}  // namespace Engine
