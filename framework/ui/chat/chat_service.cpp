/*
 * Loads a chat's emoji atlas as an asset, with the configured one as the fallback. A missing
 * configuration or a disabled service is reported through the callback immediately, before any
 * load starts, so callers have a single path for failures.
 */
#include "framework/ui/chat/chat_service.h"

namespace Foundation {

STAGE_REGISTER(ChatConfig);

std::shared_ptr<const ChatConfig> ChatService::Config() const {
    return GetConfigResolver() ? GetConfigResolver()->GetConfig<ChatConfig>() : nullptr;
}

void ChatService::LoadEmojiAsset(const std::string& emojiAssetName, ResultCallbackOf<stage::Atlas> onComplete) {
    const auto config = Config();
    if (!config) return onComplete(Result<stage::Atlas>::Failure("The configuration file is missing."));
    if (!config->IsEnabled) return onComplete(Result<stage::Atlas>::Failure("The chat service is disabled."));
    GetAssetBundlesService()->LoadAsset<stage::Atlas>(
        emojiAssetName, std::move(onComplete), {.FallbackAsset = config->EmojiAssetName()});
}

}  // namespace Foundation
