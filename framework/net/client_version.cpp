/*
 * Turns a dotted version into one number that can be compared, padding each part after the first
 * to three digits. The device's version is converted once and then kept.
 */
#include "framework/net/client_version.h"

#include "stage/system/device.h"
#include "stage/system/numbers.h"

namespace Foundation {

std::string ClientVersionUtils::GetPaddedVersion(std::string_view version) {
    std::string padded(version.substr(0, version.find('.')));
    // "1.4.12" starts as "1"; the loop then adds "004" and "012", giving "1004012". A part with
    // three or more digits is added unchanged.
    while (version.find('.') != std::string_view::npos) {
        version.remove_prefix(version.find('.') + 1);
        const std::string_view part = version.substr(0, version.find('.'));
        if (part.size() < 3) padded.append(3 - part.size(), '0');
        padded += part;
    }
    return padded;
}

Result<int> ClientVersionUtils::GetVersionCode(const std::string& version) {
    // An empty argument stands for the client's own version.
    const std::string& text = version.empty() ? Version() : version;
    const auto code = stage::ReadNumber(text);
    return code ? Result<int>(*code) : Result<int>::Failure("Failed parsing version code: " + text);
}

const std::string& ClientVersionUtils::Version() {
    static const std::string version = GetPaddedVersion(stage::Device::Version());
    return version;
}

int ClientVersionUtils::VersionCode() {
    static const int code = GetVersionCode(Version()).Data();
    return code;
}

}  // namespace Foundation
