#include "MarketTest.h"
#include "screens/market/MarketPage.h"
#include "screens/market/OfflineShopFilterRowCellView.h"
#include "testing/Fingers.h"
#include "testing/FuzzInputs.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Market : MarketTest
{
    void SetUp() override
    {
        MarketTest::SetUp();
        window = OpenMarket();
        filter = Part(*window, "ImageBackground")->Get<MarketFilter>();
    }
    // ---- the search form, whose rows have a toggle and a list or two number fields
    Ref<Object> RowPart(const char* row, const char* part) const
    {
        return filter->Host()->Find("Search/Rows")->Find(row)->Find(part);
    }
    void Enable(const char* row) const { RowPart(row, "Toggle")->Get<Toggle>()->Set(true); }
    void Choose(const char* row, int entry) const { RowPart(row, "Choice")->Get<Dropdown>()->Set(entry); }
    // `limit` is "Min" or "Max".
    void EnterNumber(const char* row, const char* limit, const char* text) const
    {
        RowPart(row, limit)->Get<InputField>()->Set(text);
    }
    std::string ShownRange(const char* row) const // "5-20"
    {
        return RowPart(row, "Min")->Get<InputField>()->Value() + "-" + RowPart(row, "Max")->Get<InputField>()->Value();
    }
    // Describes what the form would search for, such as "level 0 to 20, item 19". "" stands for everything, -1 for the
    // missing end of a range.
    std::string DescribeSearch() const
    {
        constexpr int32_t Any = -1;
        const API::ShopInput input = filter->MakeInput();
        std::vector<std::string> filters;
        const auto addValue = [&](const char* name, int32_t value) {
            if (value != Any) filters.push_back(fmt::format("{} {}", name, value));
        };
        const auto addRange = [&](const char* name, int32_t min, int32_t max) {
            if (min != Any || max != Any) filters.push_back(fmt::format("{} {} to {}", name, min, max));
        };
        addValue("type", input.Type);
        addValue("subtype", input.SubType);
        addValue("job", input.Job);
        addRange("level", input.LevelStart, input.LevelEnd);
        addRange("refine", input.RefineStart, input.RefineEnd);
        addRange("quantity", input.QuantityStart, input.QuantityEnd);
        addValue("single item", input.ItemId);
        for (const auto& skill : input.Attributes)
            filters.push_back(fmt::format("skill {}", skill.Value));
        for (const auto& bonus : input.FilterAttributes)
            filters.push_back(fmt::format("bonus {}: {} to {}", bonus.Type, bonus.MinValue, bonus.MaxValue));
        for (const int32_t item : input.ItemIds)
            filters.push_back(fmt::format("item {}", item));
        return fmt::format("{}", fmt::join(filters, ", "));
    }

    // ---- requests and results
    void WaitForResult()
    {
        EXPECT_TRUE(FramesUntil([this] { return filter->SearchButton().Interactable; }));
        Frames(2, 0.01);
    }
    // Presses a button that sends a request to the market, and waits for the reply.
    void Search(const char* button = "ImageBackground/Search/ButtonSearch")
    {
        Press(*window, button);
        EXPECT_FALSE(filter->SearchButton().Interactable) << "another search shouldn't start before the reply";
        WaitForResult();
    }
    size_t OfferCount() const { return Offers()->DataSource()->Count(); }
    Ref<ListViewOfflineShopSearchResult> Offers() const
    {
        return Part(*window, "ImageBackground/Result/Seen/Offers/List")->Get<ListViewOfflineShopSearchResult>();
    }

    Ref<PopupOfflineShopFilter> window;
    Ref<MarketFilter> filter;
};
}

TEST_F(Market, SearchUsesOnlyEnabledFilters)
{
    constexpr int Shaman = 4, Jewellery = 2, Belts = 4, SkillItems = 8, OtherSkillItems = 2, ThirdSkill = 2; // entries
    EXPECT_EQ(DescribeSearch(), "");
    for (const char* row : {"Level", "Refine", "Job"})
        Enable(row);
    // Job 0 is all jobs. Empty fields count as 0 for the level, but as no limit for the refine grade.
    EXPECT_EQ(DescribeSearch(), "job 0, level 0 to 0");
    Choose("Job", Shaman);
    Choose("Type", Jewellery);
    Choose("SubType", Belts);
    for (const char* row : {"Type", "SubType", "Quantity"})
        Enable(row);
    EnterNumber("Quantity", "Min", "5");
    EnterNumber("Refine", "Max", "9");
    // 34 is ITEM_TYPE_BELT, 32 is ANTI_SHAMAN.
    EXPECT_EQ(DescribeSearch(), "type 34, subtype 0, job 32, level 0 to 0, refine -1 to 9, quantity 5 to 5");

    Choose("Type", SkillItems); // the first subtype is that of skill books
    EXPECT_TRUE(RowPart("Skill", "Choice")->ActiveInTree());
    Choose("Skill", ThirdSkill);
    EXPECT_THAT(DescribeSearch(), testing::Not(testing::HasSubstr("skill")));
    Enable("Skill");
    EXPECT_THAT(DescribeSearch(), testing::EndsWith("skill 3"));
    Choose("SubType", OtherSkillItems);
    EXPECT_FALSE(RowPart("Skill", "Choice")->ActiveInTree());
    EXPECT_THAT(DescribeSearch(), testing::Not(testing::HasSubstr("skill")));
}

// A text that isn't a number from 0 to 255 becomes 0, and an empty field counts as 0. A limit that had to follow the
// other one returns to its typed number as soon as that fits.
TEST_F(Market, MinimumNeverExceedsMaximum)
{
    const struct
    {
        const char *limit, *typed;
        const char* shownRange; // afterwards; each row goes on from the one before
    } rows[] = {{"Min", "300", "0-"}, {"Min", "20", "20-20"}, {"Max", "9", "9-9"},    {"Max", "90", "20-90"},
                {"Max", "x", "0-0"},  {"Max", "", "0-"},      {"Min", "", "-"},       {"Min", "20", "20-20"},
                {"Max", "3", "3-3"},  {"Max", "30", "20-30"}, {"Min", "40", "40-40"}, {"Min", "4", "4-30"}};
    for (const auto& [limit, typed, shownRange] : rows)
    {
        EnterNumber("Level", limit, typed);
        EXPECT_EQ(ShownRange("Level"), shownRange) << limit << " " << typed;
    }
    Enable("Level");
    Tap(RowPart("Level", "Max"));
    Type("٥۰"); // 50 in Arabic and Persian digits
    EXPECT_EQ(ShownRange("Level"), "4-50") << "entering a number field should select its text";
}

TEST_F(Market, SearchFiltersByTypedName)
{
    Press(*window, "ImageBackground/Search/ButtonExtend");
    const auto names = Part(*filter, "SearchExtend/Name")->Get<Autocomplete>();
    for (const auto& [typed, search] : {std::pair("gatewarden +9 ", "item 3019"), {"nowhere", "item 0"}, {"", ""}})
    {
        names->Field().SetQuiet(typed);
        EXPECT_EQ(DescribeSearch(), search) << typed;
    }
    names->Field().SetQuiet("a");
    EXPECT_GT(filter->MakeInput().ItemIds.size(), 500u)
        << "all matching items should be searched, not only the suggested ones";
    names->Field().Focus();
    Type("rmour");
    PressKey(Key::Enter);
    EXPECT_FALSE(filter->SearchButton().Interactable) << "Enter should start the search";
    EXPECT_FALSE(names->List()) << "Enter should close the suggestions";
    WaitForResult();
}

TEST_F(Market, SearchFiltersByChosenNamesAndBonuses)
{
    Press(*window, "ImageBackground/Search/ButtonExtend");
    const auto names = Part(*filter, "SearchExtend/Name")->Get<Autocomplete>(),
               bonuses = Part(*filter, "SearchExtend/Attribute")->Get<Autocomplete>();
    for (const char* name : {"Ravenwing", "Nothing", "Gatewarden", "Ravenwing"})
        names->Chosen(name);
    for (const char* bonus : {"Strength", "Strength"})
    {
        bonuses->Field().SetQuiet(bonus);
        bonuses->Chosen(bonus);
    }
    Frames(2, 0.01);
    const auto list = Part(*filter, "SearchExtend/ListViewFilterAttribute")->Get<ListViewFilterAttribute>();
    ASSERT_TRUE(list->DataSource());
    const Ref<Object> row = list->Host()->FindInChildren<ListViewFilterAttributeComponent>()->Host();
    const auto minimum = row->Find("InputFieldMin")->Get<InputField>();
    EXPECT_EQ(DescribeSearch(), "bonus 5: -32768 to 32767, item 20, item 3010"); // 5 is APPLY_STR
    minimum->Set("5");
    EXPECT_EQ(DescribeSearch(), "bonus 5: 5 to 32767, item 20, item 3010");
    minimum->Set("-");
    EXPECT_EQ(minimum->Value(), "");
    row->Find("ButtonRemove")->Get<Button>()->Click();
    EXPECT_EQ(DescribeSearch(), "item 20, item 3010");
}

// "Max. HP" and "Max. HP %" are different bonuses.
TEST_F(Market, BonusesWithSimilarNamesCanBeChosen)
{
    const std::string expected = fmt::format("bonus {}: -32768 to 32767", int(APPLY_MAX_HP_PCT));
    Press(*window, "ImageBackground/Search/ButtonExtend");
    Frames(2, 0.01); // lays out the fields, as one of them is tapped below
    const auto bonuses = Part(*filter, "SearchExtend/Attribute")->Get<Autocomplete>();
    const auto list = Part(*filter, "SearchExtend/ListViewFilterAttribute")->Get<ListViewFilterAttribute>();
    const std::vector<std::string> all = bonuses->Matches("");
    EXPECT_EQ(std::set(all.begin(), all.end()).size(), all.size())
        << "names should be unique, so that each bonus can be chosen";
    for (int round = 0; round < 2; ++round) // types the name, removes the bonus and types its name again
    {
        bonuses->Field().SetQuiet("Max. HP %");
        bonuses->Field().EndEdit("Max. HP %");
        EXPECT_EQ(DescribeSearch(), expected);
        list->DataSource()->RemoveAt(0);
    }
    bonuses->Field().Focus();
    Type("max. hp"); // also the beginning of "Max. HP %"
    Tap(bonuses->List()->List()->Host()->AllInChildren<ListRowBase>().at(1)->Host());
    EXPECT_EQ(DescribeSearch(), expected) << "only the tapped bonus should be added";
}

TEST_F(Market, BuysFromAnyPage)
{
    Search();
    EXPECT_EQ(Text(*window, "ImageBackground/Result/Seen/Offers/Pages/TextPage"), "1/4"); // 40 offers, ten to a page
    EXPECT_FALSE(Part(*window, "ImageBackground/Result/Seen/Offers/Pages/ButtonPrev")->Get<Button>()->Interactable);
    for (int page = 2; page <= 3; ++page)
        Search("ImageBackground/Result/Seen/Offers/Pages/ButtonNext");
    ASSERT_EQ(OfferCount(), 10u);
    Offers()->Select(0);
    EXPECT_TRUE(Part(*window, "ImageBackground/TooltipScroller")->Active());
    EXPECT_FALSE(Part(*window, "ImageBackground/Search")->Active());

    const auto first = Offers()->DataSource()->Items().at(0);
    const auto price = int32_t(first.ItemInfo.PriceInfo.Gold);
    const uint32_t itemId = first.ItemInfo.Item.Vnum, oldCount = player.GetItemCountById(itemId);
    connection->SetPoint(POINT_GOLD, price - 1);
    WaitForReplies();
    first.OnClickBuy();
    EXPECT_TRUE(Part(*window, "ImageBackground/Dialogs/ErrorDialog")->Active());
    EXPECT_FALSE(Part(*window, "ImageBackground/Dialogs/BuyDialog")->Active());
    connection->SetPoint(POINT_GOLD, price);
    WaitForReplies();
    first.OnClickBuy();
    Search("ImageBackground/Dialogs/BuyDialog/Background/Buttons/ButtonOk");
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(itemId), oldCount + first.ItemCount);
    EXPECT_EQ(player.GetGoldAmount(), 0);
    EXPECT_EQ(server.Web->Requests.back().query, "page=3") << "the same page should be shown after a purchase";
    EXPECT_TRUE(Part(*window, "ImageBackground/Search")->Active());

    Enable("Quantity");
    EnterNumber("Quantity", "Min", "201"); // more than a stack can hold
    Search();
    EXPECT_EQ(OfferCount(), 0u);
    EXPECT_TRUE(Part(*window, "ImageBackground/Result/Seen/Offers/Empty")->ActiveInTree());
}

TEST_F(Market, InvalidPageKeepsOffersReadBefore)
{
    const auto makeOffer = [](const char* shopName) { // as JSON
        std::string text = fmt::format(
            R"({{"owner_id":1,"item_id":2,"price_yang":5,"vnum":19,"count":1,"socket0":0,"socket1":0,"socket2":0,"name":"{}")",
            shopName);
        for (int i = 0; i < 7; ++i)
            text += fmt::format(R"(,"attr{0}":{0},"attrval{0}":-1)", i);
        return text + "}";
    };
    const std::string page = fmt::format(
        R"({{"data":{{"data":[{},{},{}],"next_page_url":"x","prev_page_url":null,"total":3,"current_page":1,"last_page":2}}}})",
        makeOffer("a@b@c"), makeOffer("d@"), makeOffer("no owner"));
    MarketPage read;
    EXPECT_ANY_THROW(read.Read(*Json::Parse(page)));
    ASSERT_EQ(read.Offers.size(), 2u);
    EXPECT_EQ(read.Offers[0].OwnerName + "/" + read.Offers[0].OwnerShopName, "a/b");
    EXPECT_EQ(read.Offers[1].OwnerShopName, "");
    EXPECT_EQ(read.Offers[0].Item.Attributes[6], (PlayerItemAttribute{6, -1}));

    FuzzInputs pages({page}, "{}[]\":,0 9-na");
    for (int i = FuzzInputs::Count() / 10; i > 0; --i) // changed pages may throw, but must not crash
        if (const auto json = Json::Parse(pages.Next())) try
            {
                MarketPage().Read(*json);
            }
            catch (const std::exception&)
            {
            }
}

TEST_F(Market, InvalidReplyShowsError)
{
    server.Web->Fault = DevServer::WebFault::Wrong;
    Search();
    EXPECT_TRUE(Part(*window, "ImageBackground/Dialogs/ErrorDialog")->Active());
    EXPECT_EQ(OfferCount(), 0u);
    log.Take(); // the web service logs the invalid reply
}

// The search can't read a page with such a price.
TEST_F(Market, PricesThatNobodyCouldPayAreRefused)
{
    constexpr uint32_t Sword = 19;
    server.GameWorld.offlineShops.clear(); // cheaper offers would be on the first page
    connection->inventory.Put(Sword, 1);
    WaitForReplies();
    game.SendOfflineShopCreate({.Duration = 1440, .Name = "Arven's"},
                               {{ItemPos(player.GetItemById(Sword).first), {3'000'000'000}}});
    WaitForReplies();
    window = OpenMarket(); // again: a new shop opens its own window instead
    filter = Part(*window, "ImageBackground")->Get<MarketFilter>();
    Search();
    EXPECT_FALSE(Part(*window, "ImageBackground/Dialogs/ErrorDialog")->Active());
}

TEST_F(Market, CellNamesSkillOfBook)
{
    const struct
    {
        uint32_t itemId, socket; // the socket of a book holds the skill ID
        const char* title;       // "" = unknown
    } rows[] = {{50300, 1, "Threefold Cut Skill Book"},
                {70037, 1, "Threefold Cut Book of Forgetting"},
                {50300, 0, ""},
                {19, 5, "Recruit's Sword +9"},
                {4, 0, ""}};
    for (const auto& [itemId, socket, title] : rows)
        EXPECT_EQ(OfflineShopFilterRowCellView::TitleOf({.Vnum = itemId, .Sockets = {socket}, .Attributes = {}}), title)
            << itemId;
}

TEST_F(Market, CellShowsOfferAndSelection)
{
    GameOfflineShop::Instance().SetFilterResult(
        {{.PriceInfo = {5000}, .Item = {.Vnum = 3010, .Count = 1, .Attributes = {}}}});
    const Ref<Object> row = Object::Create("Row", canvas);
    for (const char* name : {"Selected", "Picture", "Name", "Price", "Count"})
    {
        const Ref<Object> part = Object::Create(name, row);
        if (name == std::string_view("Picture"))
            part->Add<Image>();
        else
            part->Add<Label>();
    }
    const auto cell = row->Add<OfflineShopFilterRowCellView>();
    const auto data = std::make_shared<FilterItemData>();
    cell->SetData(0, data);
    data->Select(true);
    EXPECT_TRUE(row->Find("Selected")->Active());
    EXPECT_FALSE(row->Find("Count")->Active());
    EXPECT_EQ(Rectangle::Of(*row)->Size(), glm::vec2(64, 3 * 64)) << "the item is three cells tall";
    cell->SetData(1, std::make_shared<FilterItemData>());
    data->Select(false);
    EXPECT_TRUE(row->Find("Selected")->Active()) << "a reused cell should ignore its former record";
}
