#include "net/packets/CGPlay.h"
#include "screens/events/PopupAttendance.h"
#include "screens/events/PopupMailBoxNew.h"
#include "screens/market/tests/MarketTest.h"
#include "testing/Fakes.h"
#include "webapi/ApiDecryption.h"
#include "webapi/DailyEvents.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, StrongRedPotion = 27002, Stone = 28030;

// Items from the web services must arrive in the player's bag exactly once. devserver/world.json has the rewards and
// prices.
struct WebRewards : MarketTest
{
    void SetUp() override
    {
        MarketTest::SetUp();
        API::ApiDecryption::Initialize(API::WebSettings::Current().PassPhrase);
        game.SendChatPacket("/in_game_mall", CHAT_TYPE_TALKING); // requests the access to the web services
        WaitForReplies();
        ASSERT_TRUE(player.GetMallUrlParameters().IsValid());
    }
    Ref<MainWindows> OpenWindows() override
    {
        API::RemoteConfig::Create(config);
        return MainWindows::OpenOnly(canvas, {&AddServerCommandWindows, &AddCraftingWindows, &AddEventWindows});
    }
    bool Succeeds(const auto& request)
    {
        request->Run();
        EXPECT_TRUE(FramesUntil([&] { return request->status() == API::kStatus_Finished; }));
        WaitForReplies();
        return request->isAllOK();
    }
    bool CanBuyEvent(int32_t event) { return Succeeds(std::make_shared<API::DailyEventPurchaseService>(event)); }
    bool CanClaimReward(int32_t event, int32_t reward)
    {
        return Succeeds(std::make_shared<API::DailyEventClaimService>(event, reward));
    }

    TemporaryFolder folder; // for the pictures of mails
    API::RemoteConfig config;
};
}

TEST_F(WebRewards, MailHasReward)
{
    const uint32_t potions = player.GetItemCountById(RedPotion);
    windows->OpenPopup(EnumMainMenu::MailBox, EnumSubMenu::MailBox);
    const auto mails = WaitForWindow<PopupMailBoxNew>();
    const auto claimButton = Part(*mails, "Detail/Reward/ButtonClaim")->Get<Button>();
    ASSERT_TRUE(FramesUntil([&] { return Part(*mails, "Detail")->Active() && claimButton->Interactable; }));
    claimButton->Click();
    EXPECT_TRUE(FramesUntil([&] { return player.GetItemCountById(RedPotion) == potions + 20; }));
}

TEST_F(WebRewards, EventIsPaidAndClaimedOnce)
{
    constexpr int32_t PaidEvent = 2, Reward = 7;
    const int64_t gold = player.GetGoldAmount();
    EXPECT_TRUE(CanBuyEvent(PaidEvent));
    EXPECT_TRUE(CanBuyEvent(PaidEvent));
    EXPECT_EQ(player.GetGoldAmount(), gold - 50'000) << "the event should be paid only once";
    EXPECT_TRUE(CanClaimReward(PaidEvent, Reward));
    EXPECT_FALSE(CanClaimReward(PaidEvent, Reward));
    EXPECT_EQ(player.GetItemCountById(StrongRedPotion), 50u);
}

TEST_F(WebRewards, RewardWaitsForRoomInBag)
{
    constexpr int32_t FreeEvent = 1, Reward = 1;
    while (connection->inventory.Put(Stone, 1))
    {
    }
    EXPECT_FALSE(CanClaimReward(FreeEvent, Reward));
    connection->inventory.Take(ItemPos(player.GetItemById(Stone).first));
    EXPECT_TRUE(CanClaimReward(FreeEvent, Reward)) << "the reward shouldn't be lost";
}

TEST_F(WebRewards, AttendanceHasReward)
{
    const uint32_t potions = player.GetItemCountById(RedPotion);
    const Ref<Object> calendar = windows->Open<PopupAttendance::PopupAttendance>().Host();
    const auto markButton = calendar->Find("Window/Calendar/ButtonMark")->Get<Button>();
    const auto hasLoaded = [&] { return !calendar->Find("Window/Loading")->Active(); };
    Frames(1, 0.01);
    ASSERT_TRUE(FramesUntil(hasLoaded));
    markButton->Click();
    ASSERT_TRUE(FramesUntil([&] { return !markButton->Interactable && hasLoaded(); }));
    calendar->Find("Window/Tabs/Rewards")->Get<Button>()->Click();
    Frames(2, 0.01);
    using RewardRow = PopupAttendance::ListViewAttendanceRewardItemComponent;
    for (const auto& row : calendar->Find("Window/Rewards/List")->AllInChildren<RewardRow>())
        if (Text(*row, "Days/Text") == "1") Press(*row, "ButtonClaim");
    EXPECT_TRUE(FramesUntil([&] { return player.GetItemCountById(RedPotion) == potions + 10; }));
}
