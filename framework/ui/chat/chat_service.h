// Settings for chats: their emojis, and how many messages they keep.
#pragma once

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/base_service.h"
#include "stage/screen/texture.h"

namespace Foundation {

class ChatConfig final : public BaseServiceConfig {
public:
    int MaxCachedMessages() const { return _maxCachedMessaged; }
    const std::string& EmojiAssetName() const { return _emojiAssetName; }

private:
    // The name of the asset with emojis for chats whose own emojis are missing.
    std::string _emojiAssetName;
    int _maxCachedMessaged = 0;
    STAGE_DESCRIBE(ChatConfig, (BaseServiceConfig), _emojiAssetName, _maxCachedMessaged)
};

class IChatService {
public:
    virtual ~IChatService() = default;
    // Returns the settings. Null if there is no configuration file.
    virtual std::shared_ptr<const ChatConfig> Config() const = 0;
    virtual void LoadEmojiAsset(const std::string& emojiAssetName, ResultCallbackOf<stage::Atlas> onComplete) = 0;
};

// Loads emojis. Calls back with a failure if chats are disabled.
class ChatService final : public BaseService<>, public IChatService {
public:
    std::shared_ptr<const ChatConfig> Config() const override;
    void LoadEmojiAsset(const std::string& emojiAssetName, ResultCallbackOf<stage::Atlas> onComplete) override;
};

}  // namespace Foundation
