#include "app/NotificationManager.h"
#include "app/ReferralQrCode.h"
#include "app/TextureManager.h"
#include "model/GameEventUIToUI.h"
#include "model/MainMenu.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"

using namespace GameMain;
using namespace Platform::Testing;

TEST(MainMenus, AreWindowsWithTabs)
{
    size_t tabs = 0;
    for (const MainMenu& menu : GameMenus::ListMainMenu()) tabs += menu.SubMenuList.size();
    EXPECT_EQ(GameMenus::ListMainMenu().size(), 15u);
    EXPECT_EQ(tabs, 18u);
    EXPECT_EQ(GameMenus::GetMainMenu(EnumMainMenu::Skill), nullptr);
    const MainMenu& shops = *GameMenus::GetMainMenu(EnumMainMenu::OfflineShopRemote);
    EXPECT_EQ(shops.SubMenuList.at(0).SubMenuId, EnumSubMenu::OfflineShopSearch);
    EXPECT_EQ(shops.SubMenuList.at(1).WindowPaths[0], "UserInterface/GUI/PopupOfflineShop/ShopSafebox");
}

TEST(Notifications, AreUnreadUntilTheirWindowOpens)
{
    GameEventUIToUI screens;
    GameEventUIToUI::Create(screens);
    NotificationManager notifications;
    const Lifetime Life;
    screens.EventNotify.Add(Life, [](const std::string& message) { Say(message); });
    notifications.Notifications.Changed.Add(Life, [&] { Say(std::to_string(notifications.Notifications.Count())); });
    EXPECT_TRUE(notifications.IsRead());
    notifications.AddNotification(EnumNotificationType::Shop, "sold", true);
    notifications.AddNotification(EnumNotificationType::Attendance, "claimed", false);
    EXPECT_FALSE(notifications.IsRead());
    notifications.ReadNotifications();
    EXPECT_TRUE(notifications.IsRead());
    notifications.ClearNotifications();
    EXPECT_EQ(Seen(), "sold 1 2 0");
}

TEST(Referrals, NameWhoSentTheFriend)
{
    EXPECT_EQ(ReferralQrCode::Link("https://example.com", "abc"), "https://example.com/?re=616263");
    EXPECT_EQ(ReferralQrCode::Link("https://example.com", " "), "https://example.com");
}

TEST(Textures, AreLookedForOnce)
{
    CapturedLog log;
    TestCatalogue files;
    files.Add("broken.png", "image", "no picture");
    files.Use();
    TextureManager textures;
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_FALSE(textures.GetOrCreateSprite("broken.png"));
        EXPECT_FALSE(textures.GetOrCreateTexture("broken.png"));
    }
    EXPECT_EQ(log.Take().size(), 1u);
    textures.Release("never there");
    textures.Release("broken.png");
    EXPECT_FALSE(textures.GetOrCreateTexture("broken.png"));
    EXPECT_EQ(log.Take().size(), 1u);

    ASSERT_TRUE(Assets::Init());
    const std::string icon = "icons/archery-target.png";
    const Asset<Picture> picture = textures.GetOrCreateSprite(icon);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture, textures.GetOrCreateSprite(icon));
}
