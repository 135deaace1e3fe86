// The game beside a browser: links that leave it, and the page that may hold it.
#pragma once

#include <string>

#include "framework/core/result.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"

namespace Foundation {

namespace OpenURLUtils {

// The callback says nothing about whether a browser opened.
inline void OpenUrl(const std::string& url, const ResultCallback& callback = {}) {
    stage::Get<stage::Device>().OpenAddress(url);
    if (callback) callback({});
}

}  // namespace OpenURLUtils

namespace BrowserInfo {

// This client is a program of its own and never part of the social network's page.
constexpr bool IsHostedOnFacebook() { return false; }

}  // namespace BrowserInfo

}  // namespace Foundation
