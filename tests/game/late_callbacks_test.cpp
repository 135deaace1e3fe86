/*
 * Asks the compiler, for a list of calls that take a callback, whether each call compiles with a
 * callback of a given type, and puts the answers in a map that a test reads at run time. The calls
 * are never executed, because they stand inside requires-expressions. The test fills the map for
 * three kinds of callback: a lambda that captures, one that doesn't, and the capturing one wrapped
 * in stage::InAnyCase. It expects refusal for the first kind, and acceptance for the other two.
 */
#include <gtest/gtest.h>

#include <map>
#include <string>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/delayed_callback_queue.h"
#include "framework/core/mono_service.h"
#include "framework/core/socket_service.h"
#include "framework/core/timer_service.h"
#include "framework/net/http_service.h"
#include "game/inventory/fetch_between_trades.h"
#include "game/inventory/trade_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/session/server_service.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/assets.h"
#include "stage/core/loop.h"
#include "stage/net/mail.h"
#include "stage/net/web_request.h"
#include "stage/screen/texture.h"

namespace Engine {
namespace {

using pellavo::AliveRequest;
using pellavo::AliveResponse;

// Lists the functions that call back later, and whether each of them accepts a callback of this type.
template <class Callback>
std::map<std::string, bool> Accepting() {
// Makes one entry of the map: the text of the call is the key, and whether it compiles is the
// value. The macro is variadic because the calls contain commas. Since the callback's type is a
// template parameter, a call that refuses it gives false here and doesn't stop the compilation.
#define ACCEPTS(Owner, ...)                                                            \
    {                                                                                  \
        #__VA_ARGS__, requires(Owner& owner, Callback callback) { owner.__VA_ARGS__; } \
    }
    return {
        ACCEPTS(ISocketService, template Emit<AliveResponse>(AliveRequest(), callback)),
        ACCEPTS(ISocketService, Connect("", {}, callback)),
        ACCEPTS(ISocketService, CheckConnection(callback)),
        ACCEPTS(TradeFeature, template Emit<AliveResponse>(AliveRequest(), callback)),
        ACCEPTS(TradeFeature, template Emit<AliveResponse>(AliveRequest(), {}, callback)),
        ACCEPTS(TradeFeature, WhenIdle(callback)),
        ACCEPTS(TradeFeature, RunLongTrade(callback)),
        ACCEPTS(PowerUpsFeature, template SendPowerUpRequest<AliveResponse>(AliveRequest(), callback)),
        ACCEPTS(IHttpService, template Post<AliveResponse>("", AliveRequest(), callback)),
        ACCEPTS(IHttpService, template Get<AliveResponse>("", callback)),
        ACCEPTS(IHttpService, GetBytes("", callback)),
        ACCEPTS(ServerService, template Post<AliveResponse>("", AliveRequest(), callback)),
        ACCEPTS(IAssetBundlesService, template LoadAsset<stage::Sprite>("", callback)),
        ACCEPTS(IAssetBundlesService, LoadAsset(stage::TypeInfo::Of<stage::Component>(), "", callback)),
        ACCEPTS(IAssetBundlesService, DownloadAssetBundle("", callback)),
        ACCEPTS(IAssetBundlesService, DownloadBundle("", callback)),
        ACCEPTS(ITimerService, StartTimer(1, callback)),
        ACCEPTS(ITimerService, StartTimer(1, callback, TimeMode::RealTime)),
        ACCEPTS(ITimerService, StartTimer(1, {}, false, callback)),
        ACCEPTS(ITimerService, StartTimerMs(1, callback)),
        ACCEPTS(ITimerService, StartRecurringTimer(1, callback)),
        ACCEPTS(ITimerService, StartRecurringTimerMs(1, callback)),
        ACCEPTS(ITimerService, StartPerSecondTimer(1, callback)),
        ACCEPTS(MonoService, WaitForUpdateFrames(1, callback)),
        ACCEPTS(MonoService, WaitForLateUpdateFrames(1, callback)),
        ACCEPTS(DelayedCallbackQueue, Add(callback)),
        ACCEPTS(stage::Loop, Post(callback)),
        ACCEPTS(stage::Loop, BetweenFrames(callback)),
        ACCEPTS(stage::Loop, InBackground(callback)),
        ACCEPTS(stage::Loop, InBackground({}, callback)),
        ACCEPTS(stage::Loop, WaitForWorker(callback)),
        ACCEPTS(stage::Assets, template LoadLater<stage::Sprite>("", callback)),
        ACCEPTS(stage::Assets, OpenBundleLater(std::string(), callback)),
        ACCEPTS(stage::WebRequest, Send(callback)),
    };
#undef ACCEPTS
}

TEST(LateCallbacksTest, BareLambdasThatCaptureDontCompile) {
    int captured = 0;
    // The lambdas take any number of arguments of any type, so a refusal can't come from a wrong
    // parameter list. What differs between this one and the next is the capture.
    const auto bare = [&captured](const auto&...) { ++captured; };
    const auto plain = [](const auto&...) {};
    // Wrapping keeps the capture and changes only the type, so acceptance shows that the wrapper
    // is what lets a capturing lambda through.
    const auto wrapped = stage::InAnyCase(bare);
    for (const auto& [call, isAccepted] : Accepting<decltype(bare)>()) EXPECT_FALSE(isAccepted) << call;
    // This also guards the check above: a call that fails to compile for another reason, such as
    // changed parameters, would refuse every callback and fail here.
    for (const auto& [call, isAccepted] : Accepting<decltype(plain)>()) EXPECT_TRUE(isAccepted) << call;
    for (const auto& [call, isAccepted] : Accepting<decltype(wrapped)>()) EXPECT_TRUE(isAccepted) << call;
}

}  // namespace
}  // namespace Engine
