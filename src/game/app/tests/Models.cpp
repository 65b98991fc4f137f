#include "app/NotificationManager.h"
#include "app/ReferralQrCode.h"
#include "core/TextureManager.h"
#include "model/GameEventUIToUI.h"
#include "model/MainMenu.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"

using namespace GameMain;
using namespace Platform::Testing;

TEST(MainMenus, MenusHaveWindowsWithTabs)
{
    size_t tabs = 0;
    for (const MainMenu& menu : GameMenus::ListMainMenu())
        tabs += menu.SubMenuList.size();
    EXPECT_EQ(GameMenus::ListMainMenu().size(), 16u); // as many as EnumMainMenu has, except Skill
    EXPECT_EQ(tabs, 20u);                             // of all menus together; change it with them
    EXPECT_EQ(GameMenus::GetMainMenu(EnumMainMenu::Skill), nullptr) << "skills are only a tab";
    const MainMenu& shops = *GameMenus::GetMainMenu(EnumMainMenu::OfflineShopRemote);
    EXPECT_EQ(shops.SubMenuList.at(0).SubMenuId, EnumSubMenu::OfflineShopSearch);
    EXPECT_EQ(shops.SubMenuList.at(1).WindowPaths[0], "UserInterface/GUI/PopupOfflineShop/ShopSafebox");
}

TEST(MainMenus, MenuCatalogueIsSearched)
{
    EXPECT_EQ(GameMenus::GetMenu(EnumMenu::Shop), nullptr) << "nothing is in it yet";
    GameMenus::ListMenu = {{.MenuId = EnumMenu::Shop, .Name = {"SHOP_TITLE"}, .MenuGroup = 2},
                           {.MenuId = EnumMenu::Guild, .Name = {"GUILD_INFO"}, .MenuGroup = 2}};
    GameMenus::ListMenuContent = {{.ContentId = 7, .MenuId = EnumMenu::Guild},
                                  {.ContentId = 8, .MenuId = EnumMenu::Shop}};
    EXPECT_EQ(GameMenus::GetMenu(EnumMenu::Guild)->Name.Key, "GUILD_INFO");
    EXPECT_EQ(GameMenus::GetMenuListByMenuGroup(2).size(), 2u);
    EXPECT_TRUE(GameMenus::GetMenuListByMenuGroup(3).empty());
    EXPECT_EQ(GameMenus::GetMenuContent(8)->MenuId, EnumMenu::Shop);
    EXPECT_EQ(GameMenus::GetMenuContent(9), nullptr);
    EXPECT_EQ(GameMenus::GetMenuContentListByMenu(EnumMenu::Guild).at(0)->ContentId, 7);
    GameMenus::ListMenu.clear();
    GameMenus::ListMenuContent.clear();
}

TEST(Notifications, NotificationsAreUnreadUntilWindowOpens)
{
    GameEventUIToUI screenEvents;
    GameEventUIToUI::Create(screenEvents);
    NotificationManager notifications;
    const Lifetime Life;
    screenEvents.EventNotify.Add(Life, [](const std::string& message) { RecordEvent(message); });
    notifications.Notifications.Changed.Add(
        Life, [&] { RecordEvent(fmt::format("count={}", notifications.Notifications.Count())); });
    EXPECT_TRUE(notifications.IsRead());
    // Only the first one also appears at once, as a short text.
    notifications.AddNotification(EnumNotificationType::Shop, "sold", true);
    notifications.AddNotification(EnumNotificationType::Attendance, "claimed", false);
    EXPECT_FALSE(notifications.IsRead());
    notifications.ReadNotifications();
    EXPECT_TRUE(notifications.IsRead());
    notifications.ClearNotifications();
    EXPECT_EQ(TakeEvents(), "sold count=1 count=2 count=0");
}

TEST(Referrals, LinkNamesInvitingPlayer)
{
    EXPECT_EQ(ReferralQrCode::Link("https://example.com", "abc"), "https://example.com/?re=616263"); // "abc" in hex
    EXPECT_EQ(ReferralQrCode::Link("https://example.com", " "), "https://example.com");
}

TEST(Textures, EachTextureIsLoadedOnce)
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
    EXPECT_EQ(log.Take().size(), 1u) << "the failure should be logged once";
    textures.Release("never loaded"); // does nothing
    textures.Release("broken.png");
    EXPECT_FALSE(textures.GetOrCreateTexture("broken.png"));
    EXPECT_EQ(log.Take().size(), 1u) << "after a release, the texture should be loaded again";

    ASSERT_TRUE(Assets::Init());
    const std::string icon = "icons/archery-target.png";
    const Asset<Picture> picture = textures.GetOrCreateSprite(icon);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture, textures.GetOrCreateSprite(icon));
}
