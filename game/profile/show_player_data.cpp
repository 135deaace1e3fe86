// Shows the player's data on any screen, either alone or inside a text such as "Hi {name}".
#include "framework/texts/currency_utils.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_by_id.h"
#include "game/player/profile_picture.h"
#include "game/player/user_level_feature.h"
#include "game/profile/edit_profile_feature.h"
#include "stage/screen/text.h"

namespace Engine {

enum class PresentableDataType { None, Email, NickName, BirthDay, ProfileImage, UserLevel, InventoryItem };
// A new type must be added here as well as to the enum, and needs a case in Read, or it gives an
// empty text.
BOOST_DESCRIBE_ENUM(PresentableDataType, None, Email, NickName, BirthDay, ProfileImage, UserLevel, InventoryItem)

struct PersonalPlayerData {
    // The placeholder that is replaced by the data, without its braces.
    std::string _dataHeader;
    PresentableDataType _dataType = PresentableDataType::None;
    // Both targets are optional. An entry that only fills a placeholder in the smart texts needs
    // neither.
    stage::Ref<stage::Text> _text;
    stage::Ref<ProfilePictureView> _profileImageView;
    // Read only for InventoryItem. The chest's name and the wheel's type below matter only if this
    // is Chest or Wheel.
    ItemType _itemType = ItemType::Coins;
    std::string _chestAssetName, _dateSeparator = "/";
    // "low" or "high".
    std::string _wheelSpinType = "low";

    STAGE_DESCRIBE(PersonalPlayerData, (), _dataHeader, _dataType, _text, _profileImageView, _itemType, _chestAssetName,
        _dateSeparator, _wheelSpinType)
};

// Each entry says which data to read and where to put it. The same entries also serve as the
// placeholders for all smart texts.
class ShowPlayerDataView final : public BaseView<> {
    // Reads the data once and subscribes to nothing, so later changes do not appear by themselves.
    void OnWake() override {
        for (const PersonalPlayerData& data : _presentablePlayerDatas) {
            if (data._text) data._text->SetText(Read(data));
            if (data._profileImageView) data._profileImageView->ShowOwn();
        }
        // The result overwrites the text, so its placeholders are gone and a second pass would
        // find nothing to replace.
        for (const auto& text : _smartTexts) text->SetText(Fill(text->GetText()));
    }

    std::string Read(const PersonalPlayerData& data) const {
        constexpr std::int64_t ShortFrom = 10'000;
        const auto profile = GetFeature<EditProfileFeature>();
        const BirthdayDate& birthday = profile->Birthday();
        switch (data._dataType) {
            case PresentableDataType::Email: return profile->Email();
            case PresentableDataType::NickName: return profile->Nickname();
            case PresentableDataType::BirthDay:
                // Month, day and year without leading zeros, such as 3/7/1990.
                return std::to_string(birthday.Month) + data._dateSeparator + std::to_string(birthday.Day) +
                       data._dateSeparator + std::to_string(birthday.Year);
            case PresentableDataType::UserLevel: return std::to_string(GetFeature<UserLevelFeature>()->Userlevel());
            case PresentableDataType::InventoryItem:
                // Chests are counted by asset and wheels by spin type, each in a feature of its
                // own. Other items are looked up in the inventory by type alone.
                if (data._itemType == ItemType::Chest)
                    return std::to_string(GetFeature<ChestFeature>()->GetChestsCountByAsset(data._chestAssetName));
                if (data._itemType == ItemType::Wheel)
                    return std::to_string(GetFeature<WheelFeature>()->GetAmount(data._wheelSpinType));
                return CurrencyUtils::FormatCurrencyDefault(
                    GetService<InventoryBingoService>()->GetAmount(data._itemType)->GetAmount(), ShortFrom);
            // None and ProfileImage have no text. A placeholder for them is removed from a smart
            // text.
            default: return {};
        }
    }

    std::string Fill(std::string text) const {
        for (const PersonalPlayerData& data : _presentablePlayerDatas) {
            const std::string blank = "{" + data._dataHeader + "}", value = Read(data);
            // Goes on behind the inserted value, so a value that contains its own placeholder
            // cannot cause an endless loop. In "Hi {name}" with "Ann", the placeholder is found at
            // 3, its 6 characters are replaced, and the search goes on from 6.
            for (std::size_t place = text.find(blank); place != text.npos;
                 place = text.find(blank, place + value.size()))
                text.replace(place, blank.size(), value);
        }
        return text;
    }

    std::vector<PersonalPlayerData> _presentablePlayerDatas;
    std::vector<stage::Ref<stage::Text>> _smartTexts;

    STAGE_DESCRIBE(ShowPlayerDataView, (BaseView<>), _presentablePlayerDatas, _smartTexts)
};
STAGE_REGISTER(ShowPlayerDataView);

}  // namespace Engine
