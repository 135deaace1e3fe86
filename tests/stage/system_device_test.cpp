/*
 * Checks which addresses the device agrees to open, what it reports about itself without a window,
 * and that it keeps the link given in the stage's options.
 */
#include "stage/system/device.h"

#include <gtest/gtest.h>

#include "stage/core/stage.h"

namespace {

using namespace stage;

TEST(Device, OpensWebAddressesOnly) {
    Stage stage{{.drivenClocks = true}};
    Device& device = Get<Device>();
    std::string opened;
    const auto listening = device.OnAddressOpened.Subscribe([&](const std::string& address) { opened = address; });
    // Other schemes, something that looks like a command line option, spaces, line breaks and
    // nothing at all are refused, and listeners must not hear of them.
    for (const char* wrong : {"file:///etc/passwd", "--help", "javascript:alert(1)", "https://a b", "https://a\nb", ""})
        EXPECT_FALSE(device.OpenAddress(wrong)) << wrong;
    EXPECT_EQ(opened, "");
    // The scheme may be in capitals, and listeners get the address unchanged.
    for (const char* right : {"HTTPS://pellavo.example/help?a=1;2", "https://pellavo.example/café"}) {
        EXPECT_TRUE(device.OpenAddress(right));
        EXPECT_EQ(opened, right);
    }
}

TEST(Device, IsAPhoneWithoutAWindow) {
    Stage stage{{.width = 2048, .height = 1024}};
    const Device& device = Get<Device>();
    // The diagonal has about 2290 pixels, so a screen of 6 inches means about 382 dots per inch.
    EXPECT_NEAR(device.ScreenSize().Length() / device.DotsPerInch(), 6, 0.001f);
    EXPECT_GT(device.MemoryMegabytes(), 0);
    EXPECT_GT(device.UsedMemory(), 1 << 20);
    EXPECT_FALSE(device.Id().empty());
}

TEST(Device, RemembersTheLinkThatStartedIt) {
    EXPECT_EQ((Stage{{.drivenClocks = true}}.Get<Device>().OpenedLink()), "");
    const std::string link = "https://pellavo.example/?pk=1";
    EXPECT_EQ((Stage{{.drivenClocks = true, .openedLink = link}}.Get<Device>().OpenedLink()), link);
}

}  // namespace
