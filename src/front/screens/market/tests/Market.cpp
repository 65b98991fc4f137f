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
    Ref<Object> Row(const char* row, const char* part) const
    {
        return filter->Host()->Find("Search/Rows")->Find(row)->Find(part);
    }
    void Switch(const char* row, bool isOn = true) const { Row(row, "Toggle")->Get<Toggle>()->Set(isOn); }
    void Choose(const char* row, int entry) const { Row(row, "Choice")->Get<Dropdown>()->Set(entry); }
    void Type(const char* row, const char* end, const char* text) const { Row(row, end)->Get<InputField>()->Set(text); }
    std::string Range(const char* row) const
    {
        return Row(row, "Min")->Get<InputField>()->Value() + "-" + Row(row, "Max")->Get<InputField>()->Value();
    }
    std::string Input() const
    {
        const API::ShopInput input = filter->MakeInput();
        std::string all = fmt::format("{} {} {}, {} {}, {} {}, {} {}, {}", input.Type, input.SubType, input.Job,
                                      input.LevelStart, input.LevelEnd, input.RefineStart, input.RefineEnd,
                                      input.QuantityStart, input.QuantityEnd, input.ItemId);
        for (const auto& skill : input.Attributes)
            all += fmt::format(" skill {}", skill.Value);
        for (const auto& bonus : input.FilterAttributes)
            all += fmt::format(" bonus {}: {} {}", bonus.Type, bonus.MinValue, bonus.MaxValue);
        for (const int32_t item : input.ItemIds)
            all += fmt::format(" item {}", item);
        return all;
    }
    void Search(const char* button = "ImageBackground/Search/ButtonSearch")
    {
        Press(*window, button);
        EXPECT_FALSE(filter->SearchButton().Interactable);
        EXPECT_TRUE(FramesUntil([this] { return filter->SearchButton().Interactable; }));
        Frames(2, 0.01);
    }
    size_t Found() const { return Offers()->DataSource()->Count(); }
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
    EXPECT_EQ(Input(), "-1 -1 -1, -1 -1, -1 -1, -1 -1, -1");
    for (const char* row : {"Level", "Refine", "Job"})
        Switch(row);
    EXPECT_EQ(Input(), "-1 -1 0, 0 0, -1 -1, -1 -1, -1");
    Choose("Job", 4);
    Choose("Type", 2);
    Choose("SubType", 4);
    for (const char* row : {"Type", "SubType", "Quantity"})
        Switch(row);
    Type("Quantity", "Min", "5");
    Type("Refine", "Max", "9");
    EXPECT_EQ(Input(), "34 0 32, 0 0, -1 9, 5 5, -1");

    Choose("Type", 8); // books
    EXPECT_TRUE(Row("Skill", "Choice")->ActiveInTree());
    Choose("Skill", 2);
    EXPECT_THAT(Input(), testing::Not(testing::HasSubstr("skill")));
    Switch("Skill");
    EXPECT_THAT(Input(), testing::EndsWith("skill 3"));
    Choose("SubType", 2);
    EXPECT_FALSE(Row("Skill", "Choice")->ActiveInTree());
    EXPECT_THAT(Input(), testing::Not(testing::HasSubstr("skill")));
}

TEST_F(Market, MinimumNeverExceedsMaximum)
{
    const std::tuple<const char*, const char*, const char*> rows[] = {
        {"Min", "300", "0-"}, {"Min", "20", "20-20"}, {"Max", "9", "9-9"},    {"Max", "90", "20-90"},
        {"Max", "x", "0-0"},  {"Max", "", "0-"},      {"Min", "", "-"},       {"Min", "20", "20-20"},
        {"Max", "3", "3-3"},  {"Max", "30", "20-30"}, {"Min", "40", "40-40"}, {"Min", "4", "4-30"}};
    for (const auto& [end, typed, shown] : rows)
    {
        Type("Level", end, typed);
        EXPECT_EQ(Range("Level"), shown) << end << " " << typed;
    }
    Switch("Level");
    Tap(Row("Level", "Max"));
    Platform::Testing::Type("٥۰");
    EXPECT_EQ(Range("Level"), "4-50") << "entering a number field should select its text";
}

TEST_F(Market, SearchFiltersByNameAndBonus)
{
    Press(*window, "ImageBackground/Search/ButtonExtend");
    const auto names = Part(*filter, "SearchExtend/Name")->Get<Autocomplete>(),
               bonuses = Part(*filter, "SearchExtend/Attribute")->Get<Autocomplete>();
    for (const auto& [typed, asked] :
         {std::pair("gatewarden +9 ", ", -1 item 3019"), {"nowhere", " item 0"}, {"", ", -1"}})
    {
        names->Field().SetQuiet(typed);
        EXPECT_THAT(Input(), testing::EndsWith(asked)) << typed;
    }
    names->Field().SetQuiet("a");
    EXPECT_GT(filter->MakeInput().ItemIds.size(), 500u)
        << "all matching items should be searched, not only the suggested ones";
    names->Field().Focus();
    Platform::Testing::Type("rmour");
    PressKey(Key::Enter);
    EXPECT_FALSE(filter->SearchButton().Interactable) << "Enter should start the search";
    EXPECT_FALSE(names->List());
    EXPECT_TRUE(FramesUntil([this] { return filter->SearchButton().Interactable; }));
    Press(*window, "ImageBackground/Search/ButtonExtend");
    names->Field().SetQuiet("");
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
    const Ref<Object> row = list->Host()->InChildren<ListViewFilterAttributeComponent>()->Host();
    const auto minimum = row->Find("InputFieldMin")->Get<InputField>();
    EXPECT_THAT(Input(), testing::EndsWith("bonus 5: -32768 32767 item 20 item 3010"));
    minimum->Set("5");
    EXPECT_THAT(Input(), testing::HasSubstr("bonus 5: 5 32767"));
    minimum->Set("-");
    EXPECT_EQ(minimum->Value(), "");
    row->Find("ButtonRemove")->Get<Button>()->Click();
    EXPECT_THAT(Input(), testing::Not(testing::HasSubstr("bonus")));

    const std::vector<std::string> all = bonuses->Matches("");
    EXPECT_EQ(std::set(all.begin(), all.end()).size(), all.size())
        << "names should be unique, so that each bonus can be chosen";
    for (int time = 0; time < 2; ++time) // typed, removed and typed again
    {
        bonuses->Field().SetQuiet("Max. HP %");
        bonuses->Field().EndEdit("Max. HP %");
        EXPECT_THAT(Input(), testing::HasSubstr(fmt::format("bonus {}:", int(APPLY_MAX_HP_PCT))));
        list->DataSource()->RemoveAt(0);
    }
    bonuses->Field().Focus();
    Platform::Testing::Type("max. hp"); // also the beginning of "Max. HP %"
    Tap(bonuses->List()->List()->Host()->AllInChildren<ListRowBase>().at(1)->Host());
    EXPECT_THAT(Input(), testing::HasSubstr(fmt::format(", -1 bonus {}:", int(APPLY_MAX_HP_PCT))))
        << "only the tapped bonus should be added";
}

TEST_F(Market, BuysFromAnyPage)
{
    Search();
    EXPECT_EQ(Text(*window, "ImageBackground/Result/Seen/Offers/Pages/TextPage"), "1/4");
    EXPECT_FALSE(Part(*window, "ImageBackground/Result/Seen/Offers/Pages/ButtonPrev")->Get<Button>()->Interactable);
    for (int page = 2; page <= 3; ++page)
        Search("ImageBackground/Result/Seen/Offers/Pages/ButtonNext");
    ASSERT_EQ(Found(), 10u);
    Offers()->Select(0);
    EXPECT_TRUE(Part(*window, "ImageBackground/TooltipScroller")->Active());
    EXPECT_FALSE(Part(*window, "ImageBackground/Search")->Active());

    const auto first = Offers()->DataSource()->Items().at(0);
    const uint32_t vnum = first.ItemInfo.Item.Vnum, before = player.GetItemCountById(vnum);
    connection->SetPoint(POINT_GOLD, int32_t(first.ItemInfo.PriceInfo.Gold) - 1);
    WaitForReplies();
    first.OnClickBuy();
    EXPECT_TRUE(Part(*window, "ImageBackground/Dialogs/ErrorDialog")->Active());
    EXPECT_FALSE(Part(*window, "ImageBackground/Dialogs/BuyDialog")->Active());
    connection->SetPoint(POINT_GOLD, int32_t(first.ItemInfo.PriceInfo.Gold));
    WaitForReplies();
    first.OnClickBuy();
    Search("ImageBackground/Dialogs/BuyDialog/Background/Buttons/ButtonOk");
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(vnum), before + first.ItemCount);
    EXPECT_EQ(player.GetGoldAmount(), 0);
    EXPECT_EQ(server.Web->Requests.back().query, "page=3");
    EXPECT_TRUE(Part(*window, "ImageBackground/Search")->Active());

    Switch("Quantity");
    Type("Quantity", "Min", "201");
    Search();
    EXPECT_EQ(Found(), 0u);
    EXPECT_TRUE(Part(*window, "ImageBackground/Result/Seen/Offers/Empty")->ActiveInTree());
}

TEST_F(Market, InvalidPageKeepsOffersReadBefore)
{
    const auto row = [](const char* name) {
        std::string text = fmt::format(
            R"({{"owner_id":1,"item_id":2,"price_yang":5,"vnum":19,"count":1,"socket0":0,"socket1":0,"socket2":0,"name":"{}")",
            name);
        for (int i = 0; i < 7; ++i)
            text += fmt::format(R"(,"attr{0}":{0},"attrval{0}":-1)", i);
        return text + "}";
    };
    const std::string page = fmt::format(
        R"({{"data":{{"data":[{},{},{}],"next_page_url":"x","prev_page_url":null,"total":3,"current_page":1,"last_page":2}}}})",
        row("a@b@c"), row("d@"), row("e"));
    MarketPage read;
    EXPECT_ANY_THROW(read.Read(*Json::Parse(page)));
    ASSERT_EQ(read.Offers.size(), 2u);
    EXPECT_EQ(read.Offers[0].OwnerName + "/" + read.Offers[0].OwnerShopName, "a/b");
    EXPECT_EQ(read.Offers[1].OwnerShopName, "");
    EXPECT_EQ(read.Offers[0].Item.Attributes[6], (PlayerItemAttribute{6, -1}));

    FuzzInputs pages({page}, "{}[]\":,0 9-na");
    for (int i = FuzzInputs::Count() / 10; i; --i)
        if (const auto json = Json::Parse(pages.Next())) try
            {
                MarketPage().Read(*json);
            }
            catch (const std::exception&)
            {
            }

    server.Web->Fault = DevServer::WebFault::Wrong;
    Search();
    EXPECT_TRUE(Part(*window, "ImageBackground/Dialogs/ErrorDialog")->Active());
    EXPECT_EQ(Found(), 0u);
    log.Take(); // the web service logs the invalid answer
}

TEST_F(Market, CellNamesSkillOfBook)
{
    const std::tuple<uint32_t, uint32_t, const char*> titles[] = {{50300, 1, "Threefold Cut Skill Book"},
                                                                  {70037, 1, "Threefold Cut Book of Forgetting"},
                                                                  {50300, 0, ""},
                                                                  {19, 5, "Recruit's Sword +9"},
                                                                  {4, 0, ""}};
    for (const auto& [vnum, socket, title] : titles)
        EXPECT_EQ(OfflineShopFilterRowCellView::TitleOf({.Vnum = vnum, .Sockets = {socket}, .Attributes = {}}), title)
            << vnum;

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
    EXPECT_EQ(Rectangle::Of(*row)->Size(), glm::vec2(64, 192));
    cell->SetData(1, std::make_shared<FilterItemData>());
    data->Select(false);
    EXPECT_TRUE(row->Find("Selected")->Active()) << "a reused cell should ignore its former record";
}
