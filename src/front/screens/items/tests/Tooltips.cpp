#include "ItemScreenTest.h"
#include "data/SkillData.h"
#include "locale/TR.h"
#include "model/GameExchange.h"
#include "model/GameShop.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"
#include "screens/items/UITooltip.h"
#include "webapi/WebSettings.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;
using testing::AllOf, testing::HasSubstr, testing::Not;

namespace
{
struct Tooltips : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        panel = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/TooltipPanel.xml"), canvas);
        panel->SetActive(true);
        tooltip = panel->Find("TooltipScroller/Content/Tooltip")->Get<UITooltip>();
    }

    std::string TextOf(uint32_t item, std::array<uint32_t, 3> sockets = {}, const ItemAttributes& bonuses = {})
    {
        tooltip->SetCustomInventoryItem(item, {.Vnum = item, .Count = 1, .Sockets = sockets, .Attr = bonuses});
        return tooltip->GetText();
    }
    std::string SkillText(int32_t skill, int32_t grade, int32_t level)
    {
        tooltip->SetSkill(0, skill, grade, level);
        return tooltip->GetText();
    }
    // "name, first bonus, time" of a socket, "-" for a hidden one.
    std::string Socket(const char* name) const
    {
        const Ref<Object> socket = panel->Find(std::string("TooltipScroller/Content/Tooltip/") + name);
        if (!socket->Active()) return "-";
        std::string all;
        for (const char* line : {"Name", "Affect1", "LeftTime"})
            if (const Ref<Object> label = socket->Find(std::string("Lines/") + line); label->Active())
                all += label->Get<Label>()->Text() + ";";
        return all;
    }

    Ref<Object> panel;
    Ref<UITooltip> tooltip;
};
}

TEST_F(Tooltips, MaskDoesntChangeClass)
{
    constexpr uint32_t Sword = 19, Dog = 101;
    const std::string own = TextOf(Sword);
    player.SetRace(Dog);
    EXPECT_EQ(TextOf(Sword), own);
}

TEST_F(Tooltips, ItemsAndSkillsHaveCompleteTexts)
{
    EXPECT_EQ(UITooltip::GetApplyNames().size(), 93u);
    for (const auto& [type, key] : UITooltip::GetApplyNames())
        EXPECT_NE(TR::LocalizeGame(key), key);
    std::mt19937 random(17);
    for (int round = 0; round < 3; ++round)
        for (const MetaData::ItemData& item : MetaData::ItemData::All())
        {
            ItemAttributes bonuses;
            for (PlayerItemAttribute& bonus : bonuses)
                bonus = {uint8_t(random() % MAX_APPLY_NUM), int16_t(random())};
            const std::array<uint32_t, 3> sockets{random() % 2 ? 28430 : uint32_t(random()), uint32_t(random() % 3),
                                                  uint32_t(random())};
            EXPECT_THAT(TextOf(uint32_t(item.Id), sockets, bonuses), Not(HasSubstr("{"))) << item.Id;
        }
    for (const MetaData::SkillData& skill : MetaData::SkillData::All())
        for (int32_t grade = 0; grade < 4; grade++)
            EXPECT_THAT(SkillText(skill.Id, grade, int32_t(random() % 20)), Not(HasSubstr("{"))) << skill.Id;
}

TEST_F(Tooltips, EveryItemHasAPicture)
{
    constexpr int32_t Bag = 27995; // also the picture of items without one
    for (const MetaData::ItemData& item : MetaData::ItemData::All())
        EXPECT_EQ(item.GetItemIcon() == fmt::format("icon/item/{}.tga", Bag), item.Id == Bag) << item.Id;
}

TEST_F(Tooltips, TooltipShowsWhatItemDoes)
{
    EXPECT_THAT(TextOf(14), HasSubstr("<color=#8AB98EFF>Attack 14 - 18</color><br>"));
    EXPECT_EQ(tooltip->GetItemName(), TR::LocalizeItem("14", false));
    EXPECT_THAT(TextOf(50821, {APPLY_STR, 15, 125}), AllOf(HasSubstr("Strength +15"), HasSubstr("Lasts 2 min 5 s")));
    for (const auto& [monster, name] : {std::pair(102u, "Grey Wolf Beast Mask"), {0u, "Beast Mask"}})
    {
        TextOf(70103, {monster, 0, 0});
        EXPECT_EQ(tooltip->GetItemName(), name);
    }
    EXPECT_EQ(TextOf(0), "");
    constexpr std::tuple<int32_t, int32_t, int32_t> shares[] = {
        {10, 25, 3}, {10, 24, 2}, {1, 1, 1}, {-10, 25, -3}, {0, 50, 0}};
    for (const auto& [value, chance, share] : shares)
        EXPECT_EQ(UITooltip::CalcAcceValue(value, chance), share);
}

TEST_F(Tooltips, ScrollShowsRememberedPosition)
{
    constexpr int32_t Cell = 60;
    connection->Put(ItemPos(Cell), {.Vnum = 22010, .Count = 1});
    game.SendItemUsePacket(Cell);
    WaitForReplies();
    tooltip->SetInventoryItem(Cell, INVENTORY);
    const glm::ivec2 place(connection->Body().Goal());
    EXPECT_THAT(tooltip->GetText(), HasSubstr(fmt::format("({}, {})", place.x, place.y)));
}

TEST_F(Tooltips, SocketsShowTheirContent)
{
    TextOf(14, {1, 1, 0});
    EXPECT_EQ(Socket("Socket1"), "-");
    TextOf(14, {28430, 1, 0});
    EXPECT_THAT(Socket("Socket1"), HasSubstr("Stone of Strength +4"));
    EXPECT_THAT(Socket("Socket2"), HasSubstr("Empty socket"));
    EXPECT_EQ(Socket("Socket3"), "-");
    TextOf(16002, {2, 3, 3600});
    EXPECT_THAT(Socket("Socket1"), Not(HasSubstr("Time left")));
    EXPECT_THAT(Socket("Socket2"), HasSubstr("Time left : 1h"));
    EXPECT_THAT(Socket("Socket3"), HasSubstr("Empty socket"));
}

TEST_F(Tooltips, TimeLimitsWorkIn2039)
{
    struct Later final : Platform::ClockSource
    {
        Platform::UtcTime Utc() const override { return std::chrono::sys_days(std::chrono::year(2039) / 1 / 1); }
    } later;
    Clock::Use(later);
    constexpr uint32_t ParadeSword = 40101, StableToken = 71114; // two kinds of items with a time limit
    for (const uint32_t item : {ParadeSword, StableToken})
        EXPECT_THAT(TextOf(item, {uint32_t(Clock::UnixSeconds() + 3600)}), HasSubstr("Time left : 1h"));
    Clock::UseMachine();
    constexpr uint32_t Quiver = 8100; // its time starts with the first use
    for (const auto& [item, days] : {std::pair(ParadeSword, 30), {StableToken, 7}, {Quiver, 7}})
        EXPECT_THAT(TextOf(item), HasSubstr(fmt::format("Time left : {}d", days)))
            << "an item that is only offered shows its full time";
}

TEST_F(Tooltips, OfferShowsPriceAndNames)
{
    const GameItemData sword{.Vnum = 14, .Count = 1, .Sockets = {}, .Attr = {}};
    constexpr std::pair<int64_t, const char*> colours[] = {
        {500000, "FFC800FF"}, {499999, "D9D9D9FF"}, {50000, "D9D9D9FF"}, {49999, "B2B2B2FF"}};
    for (const auto& [price, colour] : colours)
    {
        tooltip->SetCustomInventoryItem(14, sword, price, "<b>Odrin", "Odds & Ends");
        EXPECT_THAT(tooltip->GetText(), testing::StartsWith(fmt::format("<color=#{}>Sells for", colour)));
    }
    EXPECT_THAT(tooltip->GetText(), AllOf(Not(HasSubstr("<b>")), HasSubstr("Seller: "), HasSubstr("Shop: ")));
}

TEST_F(Tooltips, SkillsShowThisLevelAndTheNext)
{
    EXPECT_THAT(SkillText(131, 0, 3),
                AllOf(HasSubstr("call your horse: 30%"), HasSubstr("<color=#E67976FF>Chance to call your horse: 40%")));
    EXPECT_THAT(SkillText(131, 0, 10),
                AllOf(HasSubstr("Level 10 (highest)"), HasSubstr("100%"), Not(HasSubstr("Level 11"))));
    EXPECT_THAT(SkillText(1, 0, 19), HasSubstr("Next level: 20 / 20"));
    EXPECT_THAT(SkillText(1, 0, 20), AllOf(HasSubstr("Level 20 (highest)"), Not(HasSubstr("Next level"))));
    EXPECT_THAT(SkillText(1, 3, 0), Not(HasSubstr("Next level")));
}

TEST_F(Tooltips, WebProvidesPricesAndChestContents)
{
    const Json::Array listings{
        Json::Object{{"price_yang", 1000}, {"count", 1}}, Json::Object{{"price_yang", 2000}, {"count", 1}},
        Json::Object{{"price_yang", 6000}, {"count", 2}}, Json::Object{{"price_yang", 5}, {"count", 0}}, Json(7)};
    const MarketPrices prices(listings);
    EXPECT_EQ(std::tuple(prices.Low, prices.Average, prices.High, prices.Offers), std::tuple(1000u, 2000u, 3000u, 3u));

    API::WebSettings::Use(
        API::WebSettings::Read(*Files::Read("assets/services.json"), fmt::format("127.0.0.1:{}", server.Web->Port())));
    const auto isShown = [this](const char* part) { return panel->Find(part)->ActiveInTree(); };
    const int32_t potions = player.GetItemById(27001).first, gift = player.GetItemById(50010).first;
    tooltip->SetInventoryItem(potions, INVENTORY);
    EXPECT_FALSE(isShown("Offers"));
    map.Name = "map_privateshop";
    tooltip->SetInventoryItem(potions, INVENTORY);
    const auto search = panel->Find("Offers/ButtonSearch")->Get<Button>();
    search->Click();
    ASSERT_TRUE(FramesUntil([&] { return isShown("Prices"); }));
    EXPECT_THAT(panel->Find("Prices/Text")->Get<Label>()->Text(), HasSubstr("Lowest price: 10"));

    search->Click();
    tooltip->SetInventoryItem(gift, INVENTORY); // the answer to the search comes too late
    panel->Find("Offers/ButtonChest")->Get<Button>()->Click();
    ASSERT_TRUE(FramesUntil([&] { return isShown("Chest"); }));
    EXPECT_FALSE(isShown("Prices"));
    EXPECT_EQ(panel->Find("Chest/List")->Get<ListViewItemReward>()->DataSource()->Items().at(0),
              (ListViewItemRewardDescription{27002, 20}));
}
