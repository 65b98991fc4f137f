#include "CharacterScreenTest.h"
#include "actors/Actor.h"
#include "net/packets/GCPlayer.h"
#include "screens/character/PanelMyCharacterInfo.h"
#include "screens/character/PopupCharacterInfo.h"
#include "screens/character/PopupSkill.h"
#include "screens/character/UISkillPages.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct CharacterWindows : CharacterScreenTest
{
    template<class Screen> Ref<Screen> Open()
    {
        const Ref<Screen> screen = OpenScreen<Screen>(canvas);
        screen->Host()->SetActive(true);
        Frames(1, 0);
        return screen;
    }
    int32_t GetPointOnServer(EnumPointTypes type) const { return connection->CurrentCharacter()->points[size_t(type)]; }
};

// Creates copies of the player and counts those that still exist.
struct CopyingCharacterManager final : CharacterManager
{
    struct Copy final : FakeEntity
    {
        explicit Copy(int& copyCount) : FakeEntity(0, "Copy"), CopyCount(++copyCount) {}
        ~Copy() override { --CopyCount; }
        int& CopyCount;
    };
    explicit CopyingCharacterManager(const Ref<IGameEntity>& mainEntity) : MainEntity(mainEntity) { Create(*this); }
    Ref<IGameEntity> GetMainEntity() const override { return MainEntity; }
    std::unique_ptr<IGameEntity> CreateEntityTarget(const EntityCreateData& data) override
    {
        LastCreated = data;
        return std::make_unique<Copy>(CopyCount);
    }
    Ref<IGameEntity> MainEntity;
    EntityCreateData LastCreated;
    int CopyCount = 0;
};
}

TEST_F(CharacterWindows, PreviewIsSingleCopyInCurrentGear)
{
    constexpr uint32_t Plate = 11210, Sword = 19, Wings = 85001;
    const Ref<Actor> body = Object::Create("Body")->Add<Actor>();
    body->SetPart(PART_MAIN, Plate);
    body->SetPart(PART_WEAPON, Sword);
    body->SetPart(PART_ACCE, Wings);
    hero.Actor = *body;
    CopyingCharacterManager manager(world.Main);
    const Ref<Object> tabs[] = {Open<PopupCharacterInfo>()->Host(), Open<PopupSkill>()->Host()};
    for (int i = 0; i < 10; ++i)
    {
        tabs[i % 2]->SetActive(false);
        tabs[(i + 1) % 2]->SetActive(false);
        tabs[i % 2]->SetActive(true);
        Frames(1, 0.01);
        EXPECT_EQ(manager.CopyCount, 1);
    }
    EXPECT_EQ(manager.LastCreated.Armor, Plate);
    EXPECT_EQ(manager.LastCreated.Weapon, Sword);
    EXPECT_EQ(manager.LastCreated.Acce, Wings - 85000) << "accessories are numbered from 85000 on";
    for (const Ref<Object>& tab : tabs)
        tab->SetActive(false);
    EXPECT_EQ(manager.CopyCount, 0);
    CharacterManager::Create(world); // the manager that the fixture uses
}

TEST_F(CharacterWindows, RaisedSkillFollowsServer)
{
    constexpr int32_t Skill = 3, Riding = 130;
    connection->CurrentCharacter()->skills[Skill] = {0, 5}; // from level 20 on, raising takes books
    connection->training.SendSkills();
    WaitForReplies();
    const Ref<PopupSkill> skills = Open<PopupSkill>();
    const auto list = Part(*skills, "SkillWindow/Content/List")->Get<SkillList>();
    const auto getTab = [&](int i) { return Part(*skills, fmt::format("SkillWindow/Content/Tabs/Toggle{}", i)); };
    EXPECT_EQ(Text(*skills, "SkillWindow/Content/Tabs/Toggle0/Text"), "Body");
    EXPECT_TRUE(getTab(0)->Active() && !getTab(1)->Active() && getTab(2)->Active())
        << "the other path should have no tab";
    EXPECT_FALSE(Part(*skills, "Buttons")->Active());

    list->Select(int32_t(list->DataSource()->IndexOf(Skill)));
    EXPECT_EQ(Text(*skills, "SkillWindow/Content/TextRemainPoint"), "Left: 3");
    const uint8_t level = connection->CurrentCharacter()->skills[Skill].Level;
    Press(*skills, "Buttons/ButtonUpgrade");
    WaitForReplies();
    EXPECT_EQ(connection->CurrentCharacter()->skills[Skill].Level, level + 1);
    EXPECT_EQ(Text(*skills, "SkillWindow/Content/TextRemainPoint"), "Left: 2");
    connection->SetPoint(POINT_SKILL, 3);
    WaitForReplies();
    Frames(1);
    EXPECT_EQ(Text(*skills, "SkillWindow/Content/TextRemainPoint"), "Left: 3") << "a new level has added a point";

    getTab(3)->Get<Toggle>()->Set(true); // skills that support others, and riding
    EXPECT_FALSE(Part(*skills, "SkillWindow/Content/TextRemainPoint")->Active());
    player.SetSkillLevel(Riding, 2, 34);
    EXPECT_EQ(GetSkillLevelText(Riding), "G34"); // only riding counts its levels through all grades
    list->Select(int32_t(list->DataSource()->IndexOf(Riding)));
    EXPECT_FALSE(Part(*skills, "Buttons/ButtonUpgrade")->Get<Button>()->Interactable)
        << "riding can't be raised with points";
}

TEST_F(CharacterWindows, PlayerWithoutPathCanViewBoth)
{
    game.ProcessPacket([] {
        auto packet = std::make_unique<TypedIncomingPacket<PacketGCChangeSkillGroup>>(PacketGCChangeSkillGroup::Header);
        packet->record.SkillGroup = 0;
        return packet;
    }());
    game.Update();
    const Ref<PopupSkill> skills = Open<PopupSkill>();
    const auto list = Part(*skills, "SkillWindow/Content/List")->Get<SkillList>();
    EXPECT_EQ(list->DataSource()->Count(), 0u);
    EXPECT_TRUE(Part(*skills, "SkillWindow/Content/Tabs/Toggle1")->Active());
    EXPECT_FALSE(Part(*skills, "SkillWindow/Content/Tabs/Toggle2")->Active()) << "the player hasn't learned to ride";
    for (int32_t slot = 1; slot < 40; ++slot)
        player.SetSkill(slot, 0); // the player has no skills of a path
    Part(*skills, "SkillWindow/Content/Tabs/Toggle1")->Get<Toggle>()->Set(true);
    EXPECT_EQ(list->DataSource()->Count(), 5u); // all skills of the second path
    list->Select(0);
    EXPECT_FALSE(Part(*skills, "Buttons")->Active()) << "skills of a preview can't be raised";
}

TEST_F(CharacterWindows, SkillPagesGrowFromTemplates)
{
    const Ref<Object> tab = Object::Create("Tab", canvas), row = Object::Create("Row", tab, false),
                      slot = Object::Create("Slot", row);
    slot->Add<UIPassiveSkillSlot>();
    row->Add<UIPassiveSkillPageRow>();
    const Ref<UIPassiveSkillPageTab> page = tab->Add<UIPassiveSkillPageTab>();
    const auto third = page->GetOrAddRow(3);
    EXPECT_EQ(page->GetOrAddRow(3), third);
    EXPECT_TRUE(third->Host()->Active() && !row->Active());
    const auto first = third->GetOrAddSlot(0);
    EXPECT_EQ(page->GetSlot(3, 0), first);
    EXPECT_FALSE(page->GetSlot(2, 0) || page->GetSlot(3, 1));
}

TEST_F(CharacterWindows, CharacterInfoShowsPoints)
{
    const Ref<PopupCharacterInfo> window = Open<PopupCharacterInfo>();
    const auto set = [&](std::initializer_list<std::pair<EnumPointTypes, int32_t>> points) {
        for (const auto& [type, value] : points)
            player.SetStatus(type, value);
        window->Refresh();
    };
    constexpr int32_t AttackBonus = 12, PartyBonus = 3;
    const auto getAttackText = [&](EnumPointTypes type) {
        return ToStatStr(player.GetStatus(type) + AttackBonus + PartyBonus);
    };
    player.SetWeaponPower(20, 20, 0, 0, 0);
    set({{POINT_REAL_ST, 90}, {POINT_ST, 95}, {POINT_ATT_BONUS, AttackBonus}, {POINT_PARTY_ATT_GRADE, PartyBonus}});
    EXPECT_EQ(Text(*window, "Stats/Strength/Value"), "<color=green>(5)+</color>90");
    EXPECT_EQ(Text(*window, "Values/Attack/Value"), getAttackText(POINT_MIN_ATK));
    player.SetWeaponPower(20, 40, 0, 0, 0);
    set({{POINT_ST, 85}, {POINT_EXP, 1284500}, {POINT_NEXT_EXP, 2310000}});
    EXPECT_EQ(Text(*window, "Stats/Strength/Value"), "90");
    EXPECT_EQ(Text(*window, "Values/Attack/Value"),
              getAttackText(POINT_MIN_ATK) + " - " + getAttackText(POINT_MAX_ATK));
    EXPECT_EQ(Text(*window, "Hero/Experience/Text"), "1.284.500 / 2.310.000");
    set({{POINT_NEXT_EXP, -1}});
    EXPECT_EQ(Text(*window, "Hero/Experience/Text"), "1.284.500");
    EXPECT_EQ(Part(*window, "Hero/Experience")->Get<ProgressBar>()->Value(), 1);

    std::vector<size_t> rowCounts;
    for (const CharacterDetailCategory& category : GetCharacterDetails())
        rowCounts.push_back(GetPointsOf(category).size());
    EXPECT_THAT(rowCounts, testing::ElementsAre(14, 4, 8, 6, 16, 5)); // as listed in CharacterDetails.cpp

    const Ref<ListViewCharacterPoints> list = window->Host()->FindInChildren<ListViewCharacterPoints>(true);
    list->SetSort(true);
    list->SetDataSource(std::make_shared<ObservableList<CharacterPoint>>(GetPointsOf(GetCharacterDetails()[0])));
    EXPECT_TRUE(std::ranges::is_sorted(*list->DataSource(), {},
                                       [](const CharacterPoint& point) { return Lower(point->Name()); }));
    list->DataSource()->Items().back()->Name = " first";
    EXPECT_EQ((*list->DataSource())[0]->Name(), " first");
}

TEST_F(CharacterWindows, StatsCanBeRaisedAndLowered)
{
    const Ref<PopupCharacterInfo> window = Open<PopupCharacterInfo>();
    const int32_t intelligence = GetPointOnServer(POINT_IQ);
    Part(*window, "Stats/Intelligence")->Get<Toggle>()->Set(true);
    Press(*window, "Points/Buttons/ButtonMinus");
    WaitForReplies();
    EXPECT_EQ(GetPointOnServer(POINT_IQ), intelligence - 1);
    EXPECT_EQ(Text(*window, "Points/Buttons/ButtonMinus/Text"), "4"); // of 5 points that can be taken back
    EXPECT_EQ(Text(*window, "Points/Buttons/ButtonPlus/Text"), "4");  // 3 at first, and the one taken back
    Press(*window, "Points/Buttons/ButtonPlus");
    WaitForReplies();
    EXPECT_EQ(GetPointOnServer(POINT_IQ), intelligence);
    EXPECT_TRUE(Part(*window, "Stats/Intelligence/Glow")->Get<Platform::Motion>()->IsPlaying());
    player.SetStatus(POINT_STAT_RESET_COUNT, 0);
    window->Refresh();
    EXPECT_FALSE(Part(*window, "Points/Buttons/ButtonMinus")->Get<Button>()->Interactable);
}

TEST_F(CharacterWindows, BarsMoveToCurrentAndRecoveredValue)
{
    const Ref<PanelMyCharacterInfo> panel = Open<PanelMyCharacterInfo>();
    const auto bar = Part(*panel, "HP")->Get<ProgressBar>();
    panel->ResetAll();
    panel->SetHP(50, 20, 100);
    Frames(1, 0.25);
    EXPECT_NEAR(bar->Value(), 0.25f, 0.001f);
    Frames(1, 0.25);
    EXPECT_FLOAT_EQ(bar->Value(), 0.5f);
    EXPECT_FLOAT_EQ(bar->Behind, 0.7f);
    panel->SetHP(50, 0, 100);
    Frames(1, 0);
    EXPECT_EQ(bar->Behind, 0);
    panel->SetSP(350, 0, 500);
    EXPECT_EQ(Text(*panel, "SP/Text"), "350 / 500");
    panel->SetSP(1, 0, 0);
    EXPECT_EQ(Text(*panel, "SP/Text"), "350 / 500") << "values without a maximum are ignored";
}

TEST_F(CharacterWindows, DeathPenaltyGrowsWithBadAlignment)
{
    const Ref<PanelAlignment> panel = Open<PanelAlignment>();
    const std::pair<int16_t, const char*> rows[] = {{-3999, "You lose 5% more experience."},
                                                    {-4000, "You lose 10% more experience."},
                                                    {-11999, "You lose 15% more experience."},
                                                    {-12000, "You lose 20% more experience."}};
    hero.AnswerGetAlignmentGrade = 8; // the worst
    for (const auto& [alignment, penalty] : rows)
    {
        hero.AnswerGetAlignment = alignment;
        panel->OnUpdateAlignment();
        EXPECT_EQ(Text(*panel, "Experience"), penalty);
    }
    EXPECT_THAT(Text(*panel, "Status"), testing::EndsWith("(-12.000)"));
}
