// How players edit their profile, and what others see of it.
#include <algorithm>

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/items_by_id.h"
#include "game/player/profile_picture_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/edit/birthday_popup.h"
#include "game/profile/edit/email_popup.h"
#include "game/profile/edit/main_data_popup.h"
#include "game/profile/edit/name_problem.h"
#include "game/profile/edit/pick_picture.h"
#include "game/profile/edit_profile_feature.h"
#include "practice/deeds.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/profile.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataPassportFetch.pb.h"
#include "protocol/cmdDataPassportUpdateDisplayName.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/system/device.h"
#include "stage/widgets/input.h"
#include "stage/widgets/input_field.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// These tests change a player's profile through the passport, the full form and the smaller
// popups, and check what is saved. A change goes from the screen to the server, and its result is
// read in up to three places: the game's own features, the server's record, and the answer that
// another player named Ann gets. Typed text is added to what a field already holds, so the steps
// of a test build on each other. To create trouble, a test tells the server to delay or refuse its
// next answer, and must do so before the press that sends the request.
class EditProfileTest : public testing::Test {
protected:
    // Leaves the passport open. Tests of the separate popups therefore press Close first.
    EditProfileTest() {
        _game.EnterLobby(2);
        _game.Press("Player");
        _game.WaitFor("PassportPopup");
    }

    // Reads the server's record and not the game's copy, so it shows what was really saved. The
    // return type is deduced, so this must stand above the methods that call it.
    const auto& Known() { return _game.OnServer().Recall<pellavo::UserStateGetBeforeResponse>().base_info(); }
    // Asks the server anew at each call, as Ann and without the tested game, so nothing that the
    // game remembers can hide a change that wasn't saved.
    pellavo::PassportFetchResponse SeenByAnn() {
        pellavo::PassportFetchRequest request;
        request.set_userid(_game.OnServer().Id());
        return _ann.Ask<pellavo::PassportFetchResponse>("PassportFetch", request);
    }
    // The press gives the field the focus, and the first wait lets it take effect before the text
    // arrives. The field isn't cleared: typing "13/1" and later "3/2013" leaves "13/13/2013".
    void Type(const std::string& field, const std::string& text) {
        _game.Press(field);
        _game.Pass(0.2);
        stage::Get<stage::Input>().FeedText(text);
        _game.Pass(0.2);
    }
    // Removes the last character, which is enough to take back a wrong "!" or a wrong digit before
    // typing on.
    void EraseCharacter(const std::string& field) {
        _game.Press(field);
        _game.Pass(0.2);
        _game.PressKey(stage::Key::Backspace);
    }
    void CheckScreen(const std::string& name) {
        _game.Pass(1);
        _game.CheckScreen(name);
    }
    // Returns how often the player's current picture is visible in this part of the screen.
    std::ptrdiff_t CountOwnPicturesIn(const std::string& place) {
        // The images are compared with this right after the call, so the callback must run before
        // GetAvatarById returns. That needs a picture which the game has already loaded.
        std::shared_ptr<const stage::Sprite> ball;
        Game::GetFeature<ProfilePictureFeature>()->GetAvatarById(
            Known().profilepicture(), [&](const auto& found) { ball = found.SharedData(); });
        const auto images = stage::Get<stage::Scene>().Find(place)->FindAllInChildren<stage::Image>();
        // Hidden images are skipped, because the search goes through the whole part of the screen.
        // Two images count as the same picture only if they share one sprite.
        return std::ranges::count_if(images, [&](const stage::Image* image) {
            return image->GetObject().IsActiveInHierarchy() && image->GetSprite() == ball;
        });
    }
    // Returns the names of all countries that are marked as the chosen one.
    static std::string ChosenCountries() {
        // The names are joined without a separator. If a second country were marked too, the
        // result would no longer equal the one expected name.
        std::string names;
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& row) {
            if (row.Name() == "Country(Clone)" && IsSeen(*row.Descendant("Chosen")))
                names += row.Descendant("Name")->Find<stage::Text>()->GetText();
        });
        return names;
    }
    // Waits in both directions. Without waiting for the form to close, the next press could still
    // hit the old form.
    void WaitForForm(bool isOpen) {
        _game.WaitUntil(
            [&] { return _game.Shows("EditProfileActionPopup") == isOpen; }, isOpen ? "the form" : "the form to close");
    }

    Game _game{{}, "assets", {.seed = 1, .level = 12}};
    // Must be declared after the game, because Ann joins the game's server. Members are created in
    // this order and destroyed in reverse, so the server also outlives her.
    Guest _ann{_game.server, "Ann"};
};

TEST_F(EditProfileTest, SavedProfileIsVisibleToOthers) {
    _game.Press("Edit");
    WaitForForm(true);
    CheckScreen("about-you");
    EXPECT_EQ(CompareWithScreen({{"Country/Name", "Not set"}, {"Address/Verified", ""},
                  {"InventoryItemPair/InventoryItemPair text", "20"}}),
        "");
    // An incomplete date isn't saved, and the player is told.
    Type("Birthday", "13/1");
    _game.Press("Save");
    _game.WaitFor("Problem");
    // The second attempt sends two bad values. The date becomes 13/13/2013, which is complete but
    // has no valid month, as the month comes first. The exclamation mark isn't allowed in names.
    Type("NameField", "!");
    Type("Birthday", "3/2013");
    _game.Press("Save");
    _game.WaitFor(ProblemOfName(static_cast<int>(ProfileError::InvalidCharacters)));
    CheckScreen("about-you-refused");
    // Taken from the server after the refusal, so it's the old name without the exclamation mark.
    // The later checks expect " Ada" directly after it.
    const std::string before = Known().name();

    // The log has an error for each of the two refused changes.
    EXPECT_EQ(_game.TakeErrors().size(), 2u);
    _game.Press("Close");
    WaitForForm(false);
    // Opening the form again drops the refused input. The new name and date are typed into fields
    // that hold the saved values.
    _game.Press("Edit");
    WaitForForm(true);
    Type("NameField", " Ada");
    Type("Birthday", "02/03/1990");
    _game.Press("Country");
    CheckScreen("flags");
    // Close the list of flags with the back key. The form below it must stay open, with everything that the player has
    // typed.
    _game.PressKey(stage::Key::Escape);
    _game.Press("Country");
    _game.Press("Afghanistan");
    // The country is marked as soon as it's pressed, before Choose confirms it.
    EXPECT_EQ(ChosenCountries(), "Afghanistan");
    _game.Press("Choose");
    _game.Press("ChangePicture");
    CheckScreen("balls");
    EXPECT_EQ(
        std::ranges::count(ReadWidgets(stage::Get<stage::Scene>().Root()), "Content/Ball(Clone)/Chosen row-own"), 1);
    const std::string ball = Known().profilepicture();
    const auto choices = stage::Get<stage::Scene>().Root().FindAllInChildren<PictureItemView>();
    // Skips entries without a picture, and the current picture, because choosing that one again
    // would change nothing and the checks below would prove nothing.
    const auto other = std::ranges::find_if(choices, [&](const PictureItemView* choice) {
        return choice->Data() && choice->Data()->Picture && choice->PictureId() != ball;
    });
    _game.Press((*other)->GetObject());
    // Copied now, because the page with the choices closes with the next press, while the id is
    // needed afterwards.
    const std::string chosen = (*other)->PictureId();
    EXPECT_TRUE((*other)->GetObject().Descendant("Chosen")->IsActive());
    _game.Press("Choose");
    _game.Pass(1);
    // The form already shows the new picture and flag, although Save hasn't been pressed.
    EXPECT_EQ(CompareWithScreen({{"Photo/Picture/Ball", "balls/" + chosen}, {"Country/Flag", "flags/AF"}}), "");
    _game.Press("Save");
    WaitForForm(false);
    _game.WaitFor(before + " Ada");
    EXPECT_EQ(CompareWithScreen({{"Country/Flag", "flags/AF"}, {"Facts/Name", before + " Ada"}}), "");
    _game.Press("Edit");
    WaitForForm(true);
    // The padlock shows that the one change of name has been used.
    EXPECT_EQ(CompareWithScreen({{"Birthday/Viewport/Text", "02/03/1990"}, {"Country/Name", "Afghanistan"},
                  {"NameField/Viewport/Text", before + " Ada"}, {"NameField/Fixed", "padlock"}}),
        "");
    _game.Press("Close");
    WaitForForm(false);
    EXPECT_EQ(SeenByAnn().displayname(), before + " Ada");
    EXPECT_EQ(SeenByAnn().countryid(), Known().country_id());
    // An id of 0 means that no country is set. Without this check, the comparison above would also
    // pass if neither side had saved a country.
    EXPECT_NE(Known().country_id(), 0);
    EXPECT_NE(Known().profilepicture(), ball);
    EXPECT_EQ(SeenByAnn().profilepicture(), Known().profilepicture());
    _game.Press("Close");
    _game.Pass(1);
    _game.TakePicture("new-face");
    EXPECT_EQ(CountOwnPicturesIn("Player"), 1);
    EXPECT_EQ(CountOwnPicturesIn("MyCar"), 1);

    // The next round also shows the new name and picture.
    _game.Press("Play");
    _game.Press("RanksTab");
    _game.WaitFor(before + " Ada");
    _game.Pass(2);
    _game.TakePicture("new-face-in-ranks");
    EXPECT_EQ(CountOwnPicturesIn("RanksPage"), 2) << "beside the player's name, and in the car";
    // The two expected errors were taken from the log earlier, so anything found here is new.
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(EditProfileTest, RotationKeepsThePageOfFlags) {
    _game.Press("Edit");
    _game.Press("Country");
    // The number of flags on a page depends on the size of the screen, so the test looks for Guam
    // instead of counting pages. The limit ends the search if it never appears.
    for (int page = 0; page < 9 && !_game.Shows("Guam"); ++page) _game.Press("Next"), _game.Pass(1);
    auto& surface = stage::Get<stage::Surface>();
    const int width = surface.Width(), height = surface.Height();
    // A different height changes how many flags fit, and with that the number of the page that
    // holds Guam. Keeping the old page number would show other countries.
    for (const int tall : {2400, 2300}) {
        surface.Resize(1080, tall);
        _game.Pass(1);
        EXPECT_TRUE(_game.Shows("Guam")) << tall;
    }
    surface.Resize(width, height);
    // Haiti is on the same page as Guam, so no turning is needed. From here on a chosen flag
    // exists, and the next resize must keep it in view.
    _game.Press("Haiti");
    surface.Resize(1080, 2400);
    _game.Pass(1);
    EXPECT_TRUE(_game.TryPress("Haiti")) << "the chosen flag must stay visible";
    surface.Resize(width, height);
    _game.Pass(1);
    // Turns away from the chosen flag. The next change of size must follow the page that the
    // player is looking at, and not jump back to Haiti.
    _game.Press("Previous");
    _game.Pass(1);
    surface.Resize(1080, 2400);
    surface.SetNotches(0, 0, 96, 48);
    _game.Pass(1);
    EXPECT_FALSE(_game.TryPress("Haiti")) << "the page must stay, although the chosen flag is on another one";
    surface.SetNotches(0, 0, 0, 0);
    surface.Resize(width, height);
    // Haiti is still the choice, although its page isn't the one in view.
    _game.Press("Choose");
    _game.Press("Country");
    _game.Pass(1);
    EXPECT_TRUE(_game.TryPress("Haiti")) << "the list opens at the chosen country";
}

TEST_F(EditProfileTest, RefusedChangesAreReverted) {
    // Each press selects the next of three choices, without waiting for the server's answer. So three quick presses
    // lead back to the first choice.
    _game.server.DelayNext("PassportUpdatePermissionView", 1);
    // The choices go round from Everybody through two others and back. The answer to the first
    // press arrives after the later presses, and must not undo them. The server ends at 3, which
    // stands for Everybody.
    _game.Press("Visibility");
    for (int more = 0; more < 2; ++more) _game.TryPress("Visibility");
    _game.Pass(2);
    EXPECT_TRUE(_game.Shows("Everybody"));
    EXPECT_EQ(SeenByAnn().passportviewpermissionid(), 3);
    _game.Press("Visibility");
    _game.Pass(1);
    EXPECT_EQ(SeenByAnn().passportviewpermissionid(), 2);
    // Friends, saved as 2, is the last accepted choice. The refused press moves on from it, so
    // both the screen and the server must come back to 2.
    _game.server.RefuseNext("PassportUpdatePermissionView", 1);
    _game.Press("Visibility");
    _game.Press("Ok");
    EXPECT_EQ(CompareWithScreen({{"Visibility/Friends", "Friends"}, {"Visibility/Everybody", ""}}), "");
    EXPECT_EQ(SeenByAnn().passportviewpermissionid(), 2);
    _game.Press("Close");
    _game.Pass(1);
    // Opening the passport again shows that the choice was also reverted in the game's data, not
    // just in the view that was open.
    _game.Press("Player");
    _game.WaitFor("PassportPopup");
    EXPECT_EQ(CompareWithScreen({{"Visibility/Friends", "Friends"}, {"Visibility/Everybody", ""}}), "");

    _game.server.RefuseNext("PassportUpdateCountry", 1);
    // This is the button on the passport itself, not in the form, so Choose sends the country at
    // once.
    _game.Press("Country");
    for (int pages = 0; !_game.Shows("Zimbabwe"); ++pages) {
        ASSERT_LT(pages, 15) << "the last of 250 flags must be on one of the first 15 pages";
        _game.Press("Next");
        _game.Pass(0.5);
    }
    _game.Press("Zimbabwe");
    _game.Press("Choose");
    _game.Press("Ok");
    _game.Pass(1);
    EXPECT_EQ(Known().country_id(), 0);
    EXPECT_EQ(Game::GetFeature<EditProfileFeature>()->CountryId(), 0);
    // The change was refused, but the page with the flags is still open, so the player can choose again.
    _game.Press("Afghanistan");
    _game.Press("Choose");
    _game.WaitUntil([&] { return Known().country_id() != 0; }, "the new country to be saved");

    // A new picture is shown immediately, and removed if the server refuses it.
    std::vector<std::string> faces;
    const auto changed = Game::GetFeature<UserStateFeature>()->OnProfilePictureChanged.Subscribe(
        [&](const std::string& face) { faces.push_back(face); });
    _game.server.RefuseNext("PassportUpdateProfilePicture", 1);
    Game::GetFeature<EditProfileFeature>()->UpdatePictureRequest("ball_straw_hat", {});
    // No time passes between the request and this check, so the picture can't have waited for the
    // server. After the refusal, the last announced picture must be the saved one again.
    ASSERT_EQ(faces, std::vector<std::string>{"ball_straw_hat"});
    _game.Pass(1);
    EXPECT_EQ(faces.back(), Known().profilepicture());
}

TEST_F(EditProfileTest, BoughtPictureBecomesTheProfilePicture) {
    // Level 15 and the credits are given on the server, so the game must start again to load them.
    // The 25 credits cover the price of the hat, and the level is still too low for the pictures
    // locked until 20 and 25.
    practice::LiftToLevel(_game.OnServer(), 15);
    practice::Grant(_game.OnServer(), {{"bingoCredits", 25}});
    _game.StartAgain();
    _game.Press("Player");
    _game.Press("ChangePicture");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Locked/Words", "Level 20|Level 25"}, {"Object/Guest", "balls/asleep"},
                  {"CurrencyRow/InventoryItemPair/InventoryItemPair text", "25"}}),
        "");
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    // A press on a picture buys it, like a press on its price. A second press must not buy it again.
    const auto balls = stage::Get<stage::Scene>().Root().FindAllInChildren<PictureItemView>();
    // Entries without data are passed over before their id is read.
    const auto hat = std::ranges::find_if(
        balls, [](const PictureItemView* ball) { return ball->Data() && ball->PictureId() == "ball_straw_hat"; });
    // Holds the answer back so that the second press comes while the purchase is still under way.
    _game.server.DelayNext("ShopPurchase", 2);
    // The purchase must also work if the server's delivery doesn't list the picture.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const delivery = dynamic_cast<pellavo::ShopPurchaseConsume*>(&message))
            delivery->clear_receiveditems();
    };
    _game.Press((*hat)->GetObject());
    _game.Pass(0.1);
    _game.TryPress((*hat)->GetObject());
    _game.WaitUntil([&] { return practice::Held(_game.OnServer(), "profilePictures/ball_straw_hat") == 1; },
        "the straw hat to arrive");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"CurrencyRow/InventoryItemPair/InventoryItemPair text", ""}}), "")
        << "a bought picture has no price";
    // Buying only adds the picture to the player's collection. It becomes the profile picture when
    // Choose is pressed.
    _game.Press("Choose");
    _game.WaitUntil([&] { return Known().profilepicture() == "ball_straw_hat"; }, "the new profile picture");
    EXPECT_TRUE(Game::GetFeature<AvatarPictureFeature>()->IsPicturePresent("ball_straw_hat"));
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Photo/Picture/Ball", "balls/ball_straw_hat"}}), "");
    // Exactly one price was paid. A second purchase would have taken another 25.
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), credits - 25);
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(EditProfileTest, SecondPressKeepsTheGender) {
    // "She" comes twice in a row. The second time it's already selected when pressed, and the
    // press must not clear it. The form is opened again after each save to check that the saved
    // choice is also the one shown.
    for (const auto& [choice, gender] : {std::pair("She", "f"), {"She", "f"}, {"They", "o"}, {"He", "m"}}) {
        _game.Press("Edit");
        _game.Press(choice);
        _game.Press("Save");
        WaitForForm(false);
        EXPECT_EQ(Known().gender(), gender);
        _game.Press("Edit");
        WaitForForm(true);
        EXPECT_EQ(CompareWithScreen({{std::string("Gender/") + choice, "on"}}), "");
        _game.Press("Close");
        WaitForForm(false);
    }
}

// The name can be changed only once. Anything typed after that would never be saved.
TEST_F(EditProfileTest, AcceptedNameCantBeEditedAgain) {
    _game.Press("Edit");
    Type("NameField", "!");
    _game.Press("Save");
    _game.WaitFor("Problem");
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("EditProfileActionPopup")) << "the form stays open until the name is accepted";
    // Leaves "Guest", so the next text makes "Guest Ada".
    EraseCharacter("NameField");
    Type("NameField", " Ada");
    // The incomplete date keeps the form open after the name has been accepted. Otherwise the form
    // would close, and there would be no field left to type into.
    Type("Birthday", "13/1");
    _game.server.DelayNext("PassportUpdateDisplayName", 3);
    _game.Press("Save");
    // Typed while the server's answer is still on its way. If it were kept, the field would show
    // "Guest Adam", a name that was never sent. The "s" below tries the same after the answer.
    Type("NameField", "m");
    _game.WaitFor("Fixed");
    Type("NameField", "s");
    CheckScreen("name-accepted");
    const auto* const field = stage::Get<stage::Scene>().Find("NameField")->Find<stage::InputField>();
    EXPECT_EQ(field->GetText(), "Guest Ada");
}

TEST_F(EditProfileTest, EmailIsVerifiedByItsCode) {
    _game.Press("Edit");
    WaitForForm(true);
    Type("Address", "ada");
    _game.Press("Save");
    _game.WaitFor("Problem");
    // The player pastes the address and the code with a space at the end.
    Type("Address", "@example.org ");
    _game.Press("Save");
    _game.WaitFor("CodeField");
    CheckScreen("code");
    // The space that came with the pasted address must be gone, or the code would be sent to a
    // different address than the one shown.
    EXPECT_EQ(CompareWithScreen({{"Code/Address", "ada@example.org"}}), "");
    Type("CodeField", "1");
    _game.Press("Verify");
    _game.Pass(1);
    CheckScreen("code-refused");
    EXPECT_FALSE(Known().emailverified());
    // One error for the refused address and one for the refused code. Taking them here empties the
    // log for the checks that follow.
    EXPECT_EQ(_game.TakeErrors().size(), 2u);
    EraseCharacter("CodeField");
    // The code is read from the server's record of the check, because the player would find it in
    // a letter outside the game.
    Type("CodeField", _game.OnServer().Recall<practice::AddressCheck>().code() + " ");
    // The server doesn't answer.
    _game.server.RefuseNext("PassportVerifyEmail", 4000);
    _game.Press("Verify");
    _game.Press("Ok");
    _game.TakeErrors();
    // The same code is sent again without typing it anew. A failed answer must neither empty the
    // field nor use up the code.
    _game.Press("Verify");
    WaitForForm(false);
    EXPECT_TRUE(Known().emailverified());
    EXPECT_TRUE(Game::GetFeature<EditProfileFeature>()->EmailVerified());
    // Takes the prize for the first verified address, which is why no price may be shown for the
    // next one.
    _game.Press("Claim");
    _game.Press("Edit");
    WaitForForm(true);
    EXPECT_EQ(CompareWithScreen({{"Address/Viewport/Text", "ada@example.org"}, {"Address/Verified", "disc"}}), "");
    // A new address needs a new code, but wins no second prize.
    Type("Address", "x");
    _game.Press("Save");
    // This digit is left behind on purpose. When the address changes once more, the code field
    // must open empty.
    Type("CodeField", "7");
    _game.Press("Back");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Address/Verified", ""}}), "");
    EXPECT_EQ(TextAt("Address/Price"), "");
    Type("Address", "y");
    _game.Press("Save");
    _game.WaitFor("CodeField");
    EXPECT_EQ(TextAt("CodeField/Viewport/Text"), "");
    // Saving the same address again opens the field for its code again.
    _game.Press("Back");
    _game.Pass(1);
    _game.Press("Save");
    _game.WaitFor("CodeField");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(EditProfileTest, EmailPopupCanAskForTheBirthday) {
    _game.Press("Close");
    const auto popup = Game::GetService<IControllerFactory>()->Create<EditProfileEmailPopupController>();
    // Must be set before the popup is shown, so that the popup knows about the second question
    // when the address is verified.
    popup->ShowBirthdayPopup = true;
    Game::GetService<IPopupService>()->Show(popup);
    _game.WaitFor("EditProfileEmailPopup");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Rows/InventoryItemPair/InventoryItemPair text", "20"}}), "");
    // The address begins with a space and has a letter outside ASCII in its domain. Neither may
    // stop it from being accepted.
    Type("Address", " ada@müller.example");
    _game.Press("Send");
    _game.WaitFor("CodeField");
    Type("CodeField", _game.OnServer().Recall<practice::AddressCheck>().code());
    _game.Press("Verify");
    // Before the question about the birthday, close two letters: one with the code, and one with thanks.
    _game.WaitUntil(
        [&] {
            // The condition itself closes the letters and is tried again and again. TryPress
            // allows a button to be absent, so the letters may come in either order and at any
            // time.
            for (const char* const way : {"Claim", "GotIt"}) _game.TryPress(way);
            return _game.Shows("EditProfileBirthdayPopup");
        },
        "the question about the birthday");
    CheckScreen("birthday");
    // Only digits are typed, and the field adds the slashes: 05171990 becomes 05/17/1990, the 17th
    // of May.
    Type("Birthday", "05171990");
    _game.Press("Save");
    _game.WaitUntil([&] { return !_game.Shows("EditProfileBirthdayPopup"); }, "the popup to close");
    EXPECT_EQ(Game::GetFeature<EditProfileFeature>()->Birthday(), (BirthdayDate{.Day = 17, .Month = 5, .Year = 1990}));
    Game::GetService<IPopupService>()->Show(
        Game::GetService<IControllerFactory>()->Create<EditProfileBirthdayPopupController>());
    _game.WaitFor("EditProfileBirthdayPopup");
    EXPECT_EQ(CompareWithScreen({{"Birthday/Viewport/Text", "05/17/1990"}}), "");
}

TEST_F(EditProfileTest, ShortFormSavesAcceptedFields) {
    _game.Press("Close");
    Game::GetService<IPopupService>()->Show(
        Game::GetService<IControllerFactory>()->Create<EditProfileMainDataPopupController>());
    _game.WaitFor("EditProfileMainDataPopup");
    CheckScreen("short-form");
    Type("NameField", "!");
    _game.Press("She");
    _game.Press("Save");
    _game.WaitFor("Problem");
    // The fields are saved separately. The refused name keeps the form open, but the gender sent
    // with it is already stored.
    EXPECT_EQ(Game::GetFeature<EditProfileFeature>()->Gender(), "f");
    EraseCharacter("NameField");
    // "Guest!" lost its last character above, so this makes "Guests".
    Type("NameField", "s");
    _game.Press("Country");
    _game.Press("Afghanistan");
    _game.Press("Choose");
    _game.Press("Save");
    _game.WaitUntil([&] { return !_game.Shows("EditProfileMainDataPopup"); }, "the form to close");
    EXPECT_EQ(Game::GetFeature<EditProfileFeature>()->Nickname(), "Guests");
    EXPECT_NE(Known().country_id(), 0);
    Game::GetService<IPopupService>()->Show(
        Game::GetService<IControllerFactory>()->Create<EditProfileMainDataPopupController>());
    _game.WaitFor("EditProfileMainDataPopup");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen(
                  {{"NameField/Viewport/Text", "Guests"}, {"Country/Name", "Afghanistan"}, {"Gender/She", "on"}}),
        "");
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Player");
    _game.Press("Country");
    // The entry "Not set" removes the country, which the server records as id 0.
    _game.Press("Not set");
    _game.Press("Choose");
    _game.WaitUntil([&] { return Known().country_id() == 0; }, "the country to be removed");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Country/Flag", "profile/no-flag"}}), "");
}

TEST(AddressTest, EmailIsConfirmedAgainAfterAYear) {
    // The function passed first sets up the device before the game uses it.
    Game game{[](Game&) { stage::Get<stage::Device>().Pretend(24, false); }, "assets", {.seed = 1, .level = 26}};
    game.EnterLobby(2);
    const auto info = [&] { return game.OnServer().Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info(); };
    const std::int64_t now = game.server.UtcNow().time_since_epoch().count();
    info()->set_email("ada@example.org");
    info()->set_emailverified(true);
    // Both numbers are plain counts, so they must use the same unit, milliseconds. 366 days are
    // 31,622,400,000 of them, which is more than a year even in a leap year.
    info()->set_emaillastverifiedat(now - std::chrono::milliseconds(std::chrono::days(366)).count());
    practice::Count(game.OnServer(), "rounds");
    // The record was changed behind the game's back, so the game has to load it again.
    game.StartAgain();
    game.WaitFor("EditProfileEmailPopup");
    game.Pass(1);
    game.CheckScreen("email-again");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Still your address?"}, {"Send/Caption", "Confirm"},
                  {"Address/Viewport/Text", "ada@example.org"}}),
        "");
    // On a computer, the popup's only field has the focus, so the Return key confirms it.
    stage::Get<stage::Input>().FeedKey(stage::Key::Return, true);
    game.WaitUntil([&] { return !game.Shows("EditProfileEmailPopup"); }, "the popup to close");
    // The time was read before the popup appeared, so a later value proves that confirming renewed
    // the date. No code was needed, as the address stayed the same.
    EXPECT_GE(info()->emaillastverifiedat(), now);
    EXPECT_FALSE(practice::HasMail(game.OnServer(), "deposit")) << "the reward for the address is paid only once";
}

TEST(RefusedNameTest, PlayerIsAskedForAnotherName) {
    // The extra option makes the server refuse the name that the player begins with, so the
    // problem is shown as soon as the form opens, before anything is saved.
    Game game{{}, "assets", {.seed = 1, .level = 12, .more = {"--refuse-name Guest"}}};
    game.EnterLobby(2);
    game.Press("Player");
    game.Press("Edit");
    game.WaitFor("Problem");
    game.Pass(1);
    game.CheckScreen("name-refused");

    // The game must ask for another name even if the player has already used their one change, and the server doesn't
    // send the rejected name.
    auto& info = *game.OnServer().Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
    info.clear_displayname();
    info.set_displaynameupdatecount(1);
    game.StartAgain();
    game.Press("Player");
    game.Press("Edit");
    game.Press("NameField");
    EXPECT_TRUE(game.Shows("Problem"));
    game.CheckScreen("name-refused-and-gone");
    // The field has had the focus since the press above, so the text can be fed directly. The
    // rejected name is gone, and the result must be "Adele" alone.
    stage::Get<stage::Input>().FeedText("Adele");
    game.Pass(0.2);
    game.Press("Save");
    game.WaitUntil(
        [] { return Game::GetFeature<EditProfileFeature>()->Nickname() == "Adele"; }, "the new name to be saved");
}

TEST_F(EditProfileTest, NamesAreCheckedAndChangeOnce) {
    // Sends a name to the server as Ann, without the game's own checks in between. The result is
    // the code of the refusal, or 0 if the name was accepted.
    const auto refusal = [&](const std::string& name) {
        pellavo::PassportUpdateDisplayNameRequest request;
        request.set_displayname(name);
        try {
            _ann.Ask<pellavo::PassportUpdateDisplayNameResponse>("PassportUpdateDisplayName", request);
            return 0;
        } catch (const practice::Refusal& refused) {
            return refused.errorCode;
        }
    };
    for (const char* const name : {"Ann!", "Ann ☺", "Ann 🎈"}) EXPECT_EQ(refusal(name), 201) << name;
    // Two letters are too few. The other names consist of spaces, joiners and fillers, which have
    // a length but show nothing, so counting characters alone would let the longer ones through.
    for (const char* const name : {"An", "    ", "\u3000\u3000\u3000", "\u200D\u200D", "\u3164\u3164"})
        EXPECT_EQ(refusal(name), 202) << name << " is hard to read";
    // This name has 19 characters, which is too many. The accepted name below takes more bytes in
    // UTF-8 but has fewer characters, so the limit must count characters and not bytes.
    EXPECT_EQ(refusal("Annabella the Great"), 203);
    // The letters and the length are fine here, so it's the word itself that is refused.
    EXPECT_EQ(refusal("Balderdash"), 204);
    EXPECT_EQ(refusal("Ä O’Nguyễn-2 𠮷明"), 0);
    // Must come last. The refusals above didn't use up Ann's one change, but the accepted name
    // did, so even a valid name is now refused.
    EXPECT_EQ(refusal("Ann again"), 1);
}

}  // namespace
}  // namespace Engine
