// Opens links in a browser, and says whether the game runs inside a web page.
#pragma once

#include <string>

#include "framework/core/result.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"

namespace Foundation {

namespace OpenURLUtils {

// Opens an address in the browser. The callback always reports a success, even if no browser has opened.
inline void OpenUrl(const std::string& url, const ResultCallback& callback = {}) {
    stage::Get<stage::Device>().OpenAddress(url);
    if (callback) callback({});
}

}  // namespace OpenURLUtils

namespace BrowserInfo {

// This client is a separate program. It never runs inside the social network's web page.
constexpr bool IsHostedOnFacebook() { return false; }

}  // namespace BrowserInfo

}  // namespace Foundation
