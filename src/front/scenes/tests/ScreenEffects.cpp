#include "ui/controls/ScreenEffects.h"
#include "MainSceneTest.h"
#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST_F(MainScene, FlashesWhenHealthOrManaRunsOut)
{
    const Ref<Object> screen = main->Find("Canvas/ScreenEffect");
    const auto shownWarning = [&] { // which bar runs out, and the text; empty without a flash
        const std::string part = screen->Find("Health")->Active() ? "Health" : "Mana";
        return screen->Get<Group>()->Alpha > 0 ? part + screen->Find("Text")->Get<Label>()->Text() : "";
    };
    GamePlayer& player = GamePlayer::Instance();
    player.SetStatus(POINT_MAX_HP, 1000);
    player.SetStatus(POINT_MAX_SP, 100);
    const auto changePoint = [&](EnumPointTypes type, int32_t value) {
        return [&player, type, value, this] {
            player.SetStatus(type, value);
            model.OnPointChange(0, type, value, 0);
        };
    };
    const auto refuseSkill = [](const char* reason) {
        return [reason] { GameEventUIToUI::Instance().OnCannotUseSkill(0, reason); };
    };
    // A change flashes if a fifth or less is left.
    const struct
    {
        std::function<void()> event;
        const char* warning;
    } rows[] = {{changePoint(POINT_HP, 201), ""},
                {changePoint(POINT_HP, 200), "Health"},
                {changePoint(POINT_SP, 10), "Mana"},
                {changePoint(POINT_GOLD, 0), ""},
                {refuseSkill("CANNOT_SKILL_NOT_ENOUGH_SP"), "ManaNot enough SP"},
                {refuseSkill("CANNOT_SKILL_NOT_ENOUGH_HP"), "HealthNot enough HP"},
                {refuseSkill("CANNOT_SKILL_APPROACH"), ""}};
    for (const auto& row : rows)
    {
        Frames(12);
        EXPECT_EQ(shownWarning(), "") << "the last warning should have ended";
        row.event();
        Frames(1);
        EXPECT_EQ(shownWarning(), row.warning);
    }
}

TEST_F(MainScene, BannersComeAndGo)
{
    const Ref<PanelPrimaryNotification> banner = OpenScreen<PanelPrimaryNotification>(main->Find("Canvas"));
    const Ref<Animator> animator = banner->Host()->Get<Animator>();
    // The banner hides after 3 s, and is destroyed 3 s later.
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
    const auto textOffset = [&] {
        return Rectangle::Of(*text)->Corners()[0].x - Rectangle::Of(*frame)->Corners()[0].x;
    };
    const auto hasCopy = [&] { return frame->Find("Copy") && frame->Find("Copy")->Active(); };

    adapter->SetText("Short");
    Frames(15);
    EXPECT_TRUE(textOffset() == 0 && !hasCopy());
    adapter->SetText("Ravens carry a long tale from one tower to the next");
    Frames(9);
    EXPECT_TRUE(textOffset() == 0 && hasCopy()) << "the text should wait for a second";
    Frames(5);
    EXPECT_LT(textOffset(), -10);
    adapter->SetText("Short again");
    Frames(15);
    EXPECT_TRUE(textOffset() == 0 && !hasCopy());
    EXPECT_EQ(adapter->Text(), "Short again");
    EXPECT_THAT(log.Take(), testing::IsEmpty());
    EXPECT_EQ(Object::Create("Nothing")->Add<TextScrollAdapter>()->Text(), "");
    EXPECT_THAT(log.Take(), testing::SizeIs(1));
}
