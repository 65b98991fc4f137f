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
constexpr uint32_t ShortSword = 14;

struct Tooltips : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        panel = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/TooltipPanel.xml"), canvas);
        panel->SetActive(true);
        tooltip = panel->Find("TooltipScroller/Content/Tooltip")->Get<UITooltip>();
    }

    std::string DescribeItem(uint32_t itemId, std::array<uint32_t, 3> sockets = {}, const ItemAttributes& bonuses = {})
    {
        tooltip->SetCustomInventoryItem(itemId, {.Vnum = itemId, .Count = 1, .Sockets = sockets, .Attr = bonuses});
        return tooltip->GetText();
    }
    std::string DescribeSkill(int32_t skill, EnumSkillGradeType grade, int32_t level)
    {
        tooltip->SetSkill(0, skill, grade, level);
        return tooltip->GetText();
    }
    // Returns the visible lines of a socket, such as "Ruby;Strength +6;Time left : 1h;", and "-" for a hidden one.
    std::string DescribeSocket(int number) const
    {
        const Ref<Object> socket = panel->Find(fmt::format("TooltipScroller/Content/Tooltip/Socket{}", number));
        if (!socket->Active()) return "-";
        std::string text;
        for (const char* line : {"Name", "Affect1", "LeftTime"})
            if (const Ref<Object> label = socket->Find(std::string("Lines/") + line); label->Active())
                text += label->Get<Label>()->Text() + ";";
        return text;
    }

    Ref<Object> panel;
    Ref<UITooltip> tooltip;
};
}

TEST_F(Tooltips, MaskDoesntChangeClass)
{
    constexpr uint32_t Sword = 19, DogRace = 101;
    const std::string text = DescribeItem(Sword);
    player.SetRace(DogRace);
    EXPECT_EQ(DescribeItem(Sword), text) << "a player who looks like a dog can still wear the same items";
}

TEST_F(Tooltips, ItemsAndSkillsHaveCompleteTexts)
{
    const auto isComplete = Not(HasSubstr("{"));       // no placeholder is left
    EXPECT_EQ(UITooltip::GetApplyNames().size(), 93u); // all types but the six without a text
    for (const auto& [type, key] : UITooltip::GetApplyNames())
        EXPECT_NE(TR::LocalizeGame(key), key);

    constexpr uint32_t Stone = 28430;
    std::mt19937 random(17);
    for (int round = 0; round < 3; ++round)
        for (const MetaData::ItemData& item : MetaData::ItemData::All())
        {
            ItemAttributes bonuses;
            for (PlayerItemAttribute& bonus : bonuses)
                bonus = {uint8_t(random() % MAX_APPLY_NUM), int16_t(random())};
            const std::array<uint32_t, 3> sockets{random() % 2 ? Stone : uint32_t(random()), uint32_t(random() % 3),
                                                  uint32_t(random())};
            EXPECT_THAT(DescribeItem(uint32_t(item.Id), sockets, bonuses), isComplete) << item.Id;
        }
    for (const MetaData::SkillData& skill : MetaData::SkillData::All())
        for (const auto grade : {SKILL_NORMAL, SKILL_MASTER, SKILL_GRAND_MASTER, SKILL_PERFECT_MASTER})
            EXPECT_THAT(DescribeSkill(skill.Id, grade, int32_t(random() % 20)), isComplete) << skill.Id;
}

TEST_F(Tooltips, EveryItemHasAPicture)
{
    constexpr int32_t Bag = 27995; // an empty bottle, in fact; its picture also stands for items without one
    for (const MetaData::ItemData& item : MetaData::ItemData::All())
        EXPECT_EQ(item.GetItemIcon() == fmt::format("icon/item/{}.tga", Bag), item.Id == Bag) << item.Id;
}

TEST_F(Tooltips, TooltipShowsWhatItemDoes)
{
    EXPECT_THAT(DescribeItem(ShortSword), HasSubstr("<color=#8AB98EFF>Attack 14 - 18</color><br>"));
    EXPECT_EQ(tooltip->GetItemName(), TR::LocalizeItem(ShortSword));
    constexpr uint32_t RedDew = 50821, Gain = 15, Duration = 125;
    EXPECT_THAT(DescribeItem(RedDew, {APPLY_STR, Gain, Duration}),
                AllOf(HasSubstr("Strength +15"), HasSubstr("Lasts 2 min 5 s")));
    EXPECT_EQ(DescribeItem(0), "") << "an empty cell has no text";
}

TEST_F(Tooltips, MaskIsNamedAfterItsMonster)
{
    constexpr uint32_t Mask = 70103, GreyWolf = 102;
    DescribeItem(Mask, {GreyWolf, 0, 0});
    EXPECT_EQ(tooltip->GetItemName(), "Grey Wolf Beast Mask");
    DescribeItem(Mask);
    EXPECT_EQ(tooltip->GetItemName(), "Beast Mask");
}

TEST_F(Tooltips, AccessoryAbsorbsAtLeastOneOfGain)
{
    struct Row
    {
        int32_t value, percent, absorbed;
    };
    constexpr Row rows[] = {{10, 25, 3}, {10, 24, 2}, {1, 1, 1}, {-10, 25, -3}, {0, 50, 0}};
    for (const Row& row : rows)
        EXPECT_EQ(UITooltip::CalcAcceValue(row.value, row.percent), row.absorbed) << row.value;
}

TEST_F(Tooltips, ScrollShowsRememberedPosition)
{
    constexpr int32_t Cell = 60;
    constexpr uint32_t MemoryScroll = 22010;
    connection->inventory.Put(ItemPos(Cell), {.Vnum = MemoryScroll, .Count = 1});
    game.SendItemUsePacket(Cell);
    WaitForReplies();
    tooltip->SetInventoryItem(Cell, INVENTORY);
    const glm::ivec2 position(connection->Body().Destination());
    EXPECT_THAT(tooltip->GetText(), HasSubstr(fmt::format("({}, {})", position.x, position.y)));
}

TEST_F(Tooltips, StonesAreShownInTheirSockets)
{
    constexpr uint32_t StoneOfStrength = 28430, EmptySocket = RUVEK_SOCKET_TYPE_SILVER, NoSocket = 0;
    DescribeItem(ShortSword, {EmptySocket, EmptySocket, NoSocket});
    EXPECT_EQ(DescribeSocket(1), "-") << "without a stone, no sockets should be shown";
    DescribeItem(ShortSword, {StoneOfStrength, EmptySocket, NoSocket});
    EXPECT_THAT(DescribeSocket(1), HasSubstr("Stone of Strength +4"));
    EXPECT_THAT(DescribeSocket(2), HasSubstr("Empty socket"));
    EXPECT_EQ(DescribeSocket(3), "-");
}

TEST_F(Tooltips, OnlyLastJewelHasTimeLimit)
{
    constexpr uint32_t Necklace = 16002, JewelCount = 2, SocketCount = 3, SecondsLeft = 3600;
    DescribeItem(Necklace, {JewelCount, SocketCount, SecondsLeft});
    EXPECT_THAT(DescribeSocket(1), Not(HasSubstr("Time left")));
    EXPECT_THAT(DescribeSocket(2), HasSubstr("Time left : 1h"));
    EXPECT_THAT(DescribeSocket(3), HasSubstr("Empty socket"));
}

// The times are beyond the range of signed 32-bit seconds.
TEST_F(Tooltips, TimeLimitsWorkIn2039)
{
    struct ClockIn2039 final : Platform::ClockSource
    {
        Platform::UtcTime Utc() const override { return std::chrono::sys_days(std::chrono::year(2039) / 1 / 1); }
    } clock;
    Clock::Use(clock);
    constexpr uint32_t ParadeSword = 40101, StableToken = 71114; // two kinds of items with a time limit
    const auto endTime = uint32_t(Clock::UnixSeconds() + 3600);
    for (const uint32_t item : {ParadeSword, StableToken})
        EXPECT_THAT(DescribeItem(item, {endTime}), HasSubstr("Time left : 1h"));
    Clock::UseMachine();

    constexpr uint32_t Quiver = 8100; // its time starts with the first use
    for (const auto& [item, days] : {std::pair(ParadeSword, 30), {StableToken, 7}, {Quiver, 7}})
        EXPECT_THAT(DescribeItem(item), HasSubstr(fmt::format("Time left : {}d", days)))
            << "an item that is only offered should show its full time";
}

TEST_F(Tooltips, PriceIsColouredByItsHeight)
{
    const GameItemData sword{.Vnum = ShortSword, .Count = 1, .Sockets = {}, .Attr = {}};
    constexpr std::pair<int64_t, const char*> colours[] = {
        {500'000, "FFC800FF"}, {499'999, "D9D9D9FF"}, {50'000, "D9D9D9FF"}, {49'999, "B2B2B2FF"}};
    for (const auto& [price, colour] : colours)
    {
        tooltip->SetCustomInventoryItem(ShortSword, sword, price);
        EXPECT_THAT(tooltip->GetText(), testing::StartsWith(fmt::format("<color=#{}>Sells for", colour)));
    }
}

TEST_F(Tooltips, NamesOfPlayersArePlainText)
{
    const GameItemData sword{.Vnum = ShortSword, .Count = 1, .Sockets = {}, .Attr = {}};
    tooltip->SetCustomInventoryItem(ShortSword, sword, 1, "<b>Odrin", "Odds & Ends");
    EXPECT_THAT(tooltip->GetText(), AllOf(Not(HasSubstr("<b>")), HasSubstr("Seller: "), HasSubstr("Shop: ")));
}

TEST_F(Tooltips, SkillsShowThisLevelAndTheNext)
{
    EXPECT_THAT(DescribeSkill(SkillIndex_Summon, SKILL_NORMAL, 3),
                AllOf(HasSubstr("call your horse: 30%"), HasSubstr("<color=#E67976FF>Chance to call your horse: 40%")));
    EXPECT_THAT(DescribeSkill(SkillIndex_Summon, SKILL_NORMAL, 10),
                AllOf(HasSubstr("Level 10 (highest)"), HasSubstr("100%"), Not(HasSubstr("Level 11"))));
    constexpr int32_t Attack = SkillIndex_Warrior_Body_ThreeWayCut;
    EXPECT_THAT(DescribeSkill(Attack, SKILL_NORMAL, 19), HasSubstr("Next level: 20 / 20"));
    EXPECT_THAT(DescribeSkill(Attack, SKILL_NORMAL, 20),
                AllOf(HasSubstr("Level 20 (highest)"), Not(HasSubstr("Next level"))));
    EXPECT_THAT(DescribeSkill(Attack, SKILL_PERFECT_MASTER, 0), Not(HasSubstr("Next level")));
}

TEST_F(Tooltips, MarketPricesAreThoseOfSingleItems)
{
    const Json::Array listings{
        Json::Object{{"price_yang", 1000}, {"count", 1}},
        Json::Object{{"price_yang", 2000}, {"count", 1}},
        Json::Object{{"price_yang", 6000}, {"count", 2}},
        Json::Object{{"price_yang", 5}, {"count", 0}}, // invalid, like the next one
        Json(7),
    };
    const MarketPrices prices(listings);
    EXPECT_EQ(prices.Low, 1000u);
    EXPECT_EQ(prices.Average, 2000u);
    EXPECT_EQ(prices.High, 3000u);
    EXPECT_EQ(prices.Offers, 3u);
}

// The prices are those of devserver/testing/test-world.json, the contents those of devserver/world.json.
TEST_F(Tooltips, WebProvidesPricesAndChestContents)
{
    API::WebSettings::Use(
        API::WebSettings::Read(*Files::Read("assets/services.json"), fmt::format("127.0.0.1:{}", server.Web->Port())));
    constexpr uint32_t RedPotion = 27001, GiftBox = 50010;
    const int32_t potionCell = player.GetItemById(RedPotion).first, giftCell = player.GetItemById(GiftBox).first;
    const auto isShown = [this](const char* part) { return panel->Find(part)->ActiveInTree(); };
    tooltip->SetInventoryItem(potionCell, INVENTORY);
    EXPECT_FALSE(isShown("Offers")) << "prices should only be offered on the map of the market";
    map.Name = "map_privateshop";
    tooltip->SetInventoryItem(potionCell, INVENTORY);
    const auto searchButton = panel->Find("Offers/ButtonSearch")->Get<Button>();
    searchButton->Click();
    ASSERT_TRUE(FramesUntil([&] { return isShown("Prices"); }));
    EXPECT_THAT(panel->Find("Prices/Text")->Get<Label>()->Text(), HasSubstr("Lowest price: 10"));

    searchButton->Click();
    tooltip->SetInventoryItem(giftCell, INVENTORY); // the reply to the search comes too late
    panel->Find("Offers/ButtonChest")->Get<Button>()->Click();
    ASSERT_TRUE(FramesUntil([&] { return isShown("Chest"); }));
    EXPECT_FALSE(isShown("Prices"));
    const auto& chestItems = panel->Find("Chest/List")->Get<ListViewItemReward>()->DataSource()->Items();
    EXPECT_EQ(chestItems.at(0), (ListViewItemRewardDescription{.ItemId = 27002, .Count = 20}));
}
