#include "testing/Testing.h"
#include "ui/Animator.h"
#include "ui/Canvas.h"
#include "ui/Label.h"
#include "ui/Motion.h"
#include "ui/Toast.h"
#include "ui/WorldImage.h"

namespace Platform::Testing
{
struct Motions : SceneTest
{
    Ref<Object> Make(const char* rectangle, bool active = true)
    {
        const auto object = Object::Create("Thing", top, active);
        Rectangle::GetOrAdd(*object).Read(rectangle);
        return object;
    }
    Ref<Object> top = Object::Create("Canvas")->Add<Canvas>()->Host();
};

TEST_F(Motions, MotionPlaysWhenShownAndInBothDirections)
{
    const auto card = Make("100x100", false);
    const auto motion = card->Add<Motion>();
    motion->Steps = {{.Seconds = 0.2f, .Ease = Ease::Linear, .Alpha = {0, 1}, .From = {0, -12}},
                     {.Delay = 0.1f, .Seconds = 0.2f, .Ease = Ease::Linear, .To = {50, 0}}};
    motion->Finished.Add(*motion, [] { RecordEvent("end"); });
    const auto at = [&] { return glm::vec2(card->LocalPosition()); };
    card->SetActive(true);
    EXPECT_EQ(at(), glm::vec2(0, -12));
    EXPECT_EQ(card->Get<Group>()->Alpha, 0);
    Frames(4);
    EXPECT_NEAR(at().x, 25, 0.01f);
    EXPECT_EQ(TakeEvents(), "");
    motion->PlayBackward(); // completes first
    EXPECT_EQ(at(), glm::vec2(50, 0));
    Frames(5);
    EXPECT_EQ(at(), glm::vec2(0, -12));
    EXPECT_EQ(TakeEvents(), "end");
    motion->PlayForward();
    Frames(2);
    card->SetActive(false); // without a signal
    Frames(5);
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_EQ(at(), glm::vec2(50, 0)); // at the end, from where the next run starts

    EXPECT_FALSE(motion->SetTarget(top)); // no step takes a target
    const auto slot = Make("top left 10 10 64x64");
    motion->Steps = {{.Seconds = 0.1f, .TakesTarget = true}};
    EXPECT_TRUE(motion->SetTarget(slot));
    card->SetActive(true);
    Frames(1);
    EXPECT_EQ(Rectangle::Of(*card)->Corners(), Rectangle::Of(*slot)->Corners());
}

TEST_F(Motions, AnimatorFollowsTriggersAndLengths)
{
    const auto animator = Make("10x10")->Add<Animator>();
    animator->States = {{.Name = "Hidden"},
                        {.Name = "Show", .Next = "Shown", .Length = 0.3f, .Alpha = {0, 1}},
                        {.Name = "Shown", .Next = "Hidden", .Length = 0.2f}};
    animator->Triggers = {{"open", "Hidden", "Show"}};
    EXPECT_EQ(animator->CurrentState(), "Hidden");
    EXPECT_TRUE(animator->SetTrigger("open"));
    EXPECT_FALSE(animator->SetTrigger("open")); // only "Hidden" has this trigger
    // The first frame after SetTrigger() or Play() shows the start of the state, so 0.3 s end with the fourth one.
    Frames(3);
    EXPECT_EQ(animator->CurrentState(), "Show");
    EXPECT_EQ(animator->StateLength(), 0.3f);
    EXPECT_TRUE(animator->Play("Show")); // from its start
    Frames(3);
    EXPECT_EQ(animator->CurrentState(), "Show");
    Frames(1);
    EXPECT_EQ(animator->CurrentState(), "Shown");
    Frames(1);
    EXPECT_EQ(animator->CurrentState(), "Shown");
    Frames(1);
    EXPECT_EQ(animator->CurrentState(), "Hidden");
    animator->SetEnabled(false);
    animator->Play("Show");
    Frames(9);
    EXPECT_EQ(animator->CurrentState(), "Show");
    EXPECT_FALSE(animator->Play("Gone"));
}

TEST_F(Motions, ToastDisappearsAfterTwoSeconds)
{
    const auto toast = Make("500x200")->Add<Toast>();
    EXPECT_FALSE(toast->Show("nothing"));
    toast->Template = Make("top *x56", false);
    toast->Template->Add<Label>();
    const auto shown = toast->Show("You can't use this here.");
    EXPECT_EQ(shown->Get<Label>()->Text(), "You can't use this here.");
    Frames(19);
    EXPECT_TRUE(shown);
    Frames(2);
    EXPECT_FALSE(shown);
}

TEST_F(Motions, WorldImageHasCameraOnlyWhileShown)
{
    const auto image = Make("200x300", false)->Add<WorldImage>();
    EXPECT_FALSE(image->View());
    image->Host()->SetActive(true);
    EXPECT_EQ(image->View()->Host()->Position(), glm::vec3(10000, 1, 9996)); // Stage, Height and Distance
    EXPECT_EQ(image->View()->Image().texture->Height(), 300);
    const auto eye = image->View()->Host();
    image->Host()->SetActive(false);
    EXPECT_FALSE(eye);
}
}
