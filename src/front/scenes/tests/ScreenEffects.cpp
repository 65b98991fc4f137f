#include "ui/controls/ScreenEffects.h"
#include "MainSceneTest.h"
#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST_F(MainScene, FlashesWhenHealthOrManaRunsOut)
{
    const Ref<Object> screen = main->Find("Canvas/ScreenEffect");
    const auto shown = [&] {
        const std::string part = screen->Find("Health")->Active() ? "Health" : "Mana";
        return screen->Get<Group>()->Alpha > 0 ? part + screen->Find("Text")->Get<Label>()->Text() : "";
    };
    GamePlayer& player = GamePlayer::Instance();
    player.SetStatus(POINT_MAX_HP, 1000);
    player.SetStatus(POINT_MAX_SP, 100);
    const auto changes = [&](EnumPointTypes type, int32_t value) {
        return [&player, type, value, this] {
            player.SetStatus(type, value);
            model.OnPointChange(0, type, value, 0);
        };
    };
    const auto refuses = [](const char* why) {
        return [why] { GameEventUIToUI::Instance().OnCannotUseSkill(0, why); };
    };
    const struct
    {
        std::function<void()> happens;
        const char* shown;
    } rows[] = {{changes(POINT_HP, 201), ""},
                {changes(POINT_HP, 200), "Health"},
                {changes(POINT_SP, 10), "Mana"},
                {changes(POINT_GOLD, 0), ""},
                {refuses("CANNOT_SKILL_NOT_ENOUGH_SP"), "ManaNot enough SP"},
                {refuses("CANNOT_SKILL_NOT_ENOUGH_HP"), "HealthNot enough HP"},
                {refuses("CANNOT_SKILL_APPROACH"), ""}};
    for (const auto& row : rows)
    {
        Frames(12);
        EXPECT_EQ(shown(), "");
        row.happens();
        Frames(1);
        EXPECT_EQ(shown(), row.shown);
    }
}

TEST_F(MainScene, BannersComeAndGo)
{
    const Ref<PanelPrimaryNotification> banner = OpenScreen<PanelPrimaryNotification>(main->Find("Canvas"));
    const Ref<Animator> animator = banner->Host()->Get<Animator>();
    for (const auto& [frames, state] : {std::pair{10, "Show"}, {18, "Show"}, {4, "Hide"}})
    {
        Frames(frames);
        EXPECT_EQ(animator->CurrentState(), state);
    }
    Frames(27);
    EXPECT_TRUE(banner);
    Frames(3);
    EXPECT_FALSE(banner);
}

TEST_F(MainScene, OnlyLongTextsScroll)
{
    const Ref<Object> frame = Object::Create("Frame", main->Find("Canvas"));
    Rectangle::GetOrAdd(*frame).Read("200x30");
    const Ref<Object> text = Object::Create("Text", frame);
    Rectangle::GetOrAdd(*text).Read("fill");
    const Ref<Label> label = text->Add<Label>();
    label->SetWrap(false);
    frame->Add<TextScrollingEffect>();
    const Ref<TextScrollAdapter> adapter = frame->Add<TextScrollAdapter>();
    const auto place = [&] { return Rectangle::Of(*text)->Corners()[0].x - Rectangle::Of(*frame)->Corners()[0].x; };
    const auto hasCopy = [&] { return frame->Find("Copy") && frame->Find("Copy")->Active(); };

    adapter->SetText("Short");
    Frames(15);
    EXPECT_TRUE(place() == 0 && !hasCopy());
    adapter->SetText("Ravens carry a long tale from one tower to the next");
    Frames(9);
    EXPECT_TRUE(place() == 0 && hasCopy()) << "the text should wait for a second";
    Frames(5);
    EXPECT_LT(place(), -10);
    adapter->SetText("Short again");
    Frames(15);
    EXPECT_TRUE(place() == 0 && !hasCopy());
    EXPECT_EQ(adapter->Text(), "Short again");
    EXPECT_THAT(log.Take(), testing::IsEmpty());
    EXPECT_EQ(Object::Create("Nothing")->Add<TextScrollAdapter>()->Text(), "");
    EXPECT_THAT(log.Take(), testing::SizeIs(1));
}
