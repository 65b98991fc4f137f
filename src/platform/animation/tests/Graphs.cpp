#include "animation/AnimationGraph.h"
#include "runtime/Clock.h"
#include "testing/TestCatalogue.h"
#include <random>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
// A body of two bones, one metre above each other, and a clip that moves the hand one metre a second to the right.
struct Graphs : SceneTest
{
    Graphs()
    {
        auto bones = std::make_shared<Skeleton>();
        bones->bones = {
            {.name = "Root", .parent = -1, .position = {0, 1, 0}, .key = Skeleton::KeyOf("Root")},
            {.name = "Hand", .parent = 0, .position = {0, 1, 0}, .key = Skeleton::KeyOf("Hand")},
        };
        body->SetSkeleton(bones);
    }
    static AnimationClip MovingHand()
    {
        constexpr float Length = 1; // seconds
        AnimationClip::Track track{.bone = Skeleton::KeyOf("Hand"), .rotations = {}, .offsets = {}};
        for (float sample = 0; sample <= Length * AnimationClip::Rate; ++sample)
            track.offsets.push_back({sample / AnimationClip::Rate, 0, 0});
        constexpr bool Loops = false;
        return {Length, Loops, {{track}}};
    }
    float HandX() const { return body->Bone("HAND")->Position().x; }

    Ref<BoneAnimator> body = Object::Create("Body")->Add<BoneAnimator>();
    Asset<AnimationClip> clip = Asset<AnimationClip>::Make(MovingHand());
    AnimationGraph graph{body};
};
}

TEST_F(Graphs, FramePreparesThenAdvancesThenPoses)
{
    EXPECT_EQ(body->Bone("hand")->Position(), glm::vec3(0, 2, 0)); // at rest
    EXPECT_FALSE(body->Bone("Foot"));
    graph.Prepare = [&](float dt) {
        RecordEvent(fmt::format("{}:{}", dt, graph.Sources[0].time));          // the frame's time, the clip's time
        if (!graph.Sources[0].isValid) graph.Sources[0] = ClipSource(clip, 2); // speed 2; it advances in the same frame
    };
    Frames(1, 0.25);
    EXPECT_EQ(TakeEvents(), ""); // it doesn't play yet
    graph.Play();
    Frames(2, 0.125);
    EXPECT_EQ(TakeEvents(), "0.125:0 0.125:0.25");
    EXPECT_NEAR(HandX(), 0.5f, 0.001f);
    Frames(8, 0.125);
    EXPECT_EQ(graph.Sources[0].time, 2.5); // runs on, the pose stays
    EXPECT_NEAR(HandX(), 1, 0.001f);
    TakeEvents();

    graph.Sources[0].time = 0;
    graph.Prepare = [&](float) { graph.Stop(); }; // counts after this evaluation
    Frames(3, 0.125);
    EXPECT_FALSE(graph.IsPlaying());
    EXPECT_EQ(graph.Sources[0].time, 0.25);
    EXPECT_NEAR(HandX(), 0.25f, 0.001f);
}

TEST_F(Graphs, PreparationMayDestroyLaterGraph)
{
    auto later = std::make_unique<AnimationGraph>(body);
    later->Prepare = [](float) { RecordEvent("later"); };
    later->Play();
    graph.Prepare = [&](float) { later = nullptr; };
    graph.Play();
    Frames(1);
    EXPECT_EQ(TakeEvents(), "");
}

TEST_F(Graphs, BlendBeginsWithShownPose)
{
    graph.Sources[0] = ClipSource(clip);
    graph.Play();
    Frames(4, 0.125);
    graph.Push(ClipSource(nullptr)); // to the body at rest
    graph.Weights[0] = graph.Weights[1] = 0.5f;
    Frames(1, 0);
    const float shown = HandX();
    EXPECT_NEAR(shown, 0.25f, 0.001f);
    for (int i = 0; i < 2; ++i)
        graph.Push(ClipSource(clip)); // in the middle of the blend; the first of them is never seen
    graph.Weights[0] = 0;
    graph.Weights[1] = 1;
    Frames(1, 0);
    EXPECT_NEAR(HandX(), shown, 0.001f);
}

TEST_F(Graphs, ClipIsReadBackAndDamagedFilesAreRefused)
{
    const auto read = [](std::string bytes) { return AssetReader<AnimationClip>::Read({"a.clip", std::move(bytes)}); };
    const std::string file = clip->Write();
    EXPECT_EQ(read(file)->Write(), file);
    std::minstd_rand random(1);
    for (int i = 0; i < 20000; ++i)
    {
        std::string damaged = file;
        for (int changes = 0; changes < 3; ++changes)
            damaged[random() % damaged.size()] = char(random());
        if (i % 4 == 0) damaged.resize(random() % damaged.size());
        try
        {
            const Asset<AnimationClip> accepted(read(damaged));
            graph.Sources[0] = ClipSource(accepted); // playing it must not crash
            graph.Play();
            Frames(1, 0.5);
        }
        catch (const std::runtime_error&) // refused
        {
        }
    }
}
