#include "actors/tests/ActorTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST_F(ActorTest, RacesLoadOnceAndRetryAfterFailure)
{
    CreateRaces("");
    EXPECT_FALSE(data.raceManager.Get(5));          // not in the table
    EXPECT_FALSE(data.raceManager.Get(7));          // without a file
    tables.pending = std::make_unique<TestFiles>(); // a second set of files
    tables.Add("RaceData/nobody.asset", "race", "<race/>");
    tables.TestCatalogue::Use(); // Use() would also replace the localization
    const Asset<RaceData> race = data.raceManager.Get(7);
    EXPECT_TRUE(race);
    EXPECT_EQ(data.raceManager.Get(7), race);

    const Ref<SampleBody> owner = Object::Create("Owner")->Add<SampleBody>();
    const auto load = [&](uint32_t id) {
        const RoutineHandle loading =
            Start(*owner, data.raceManager.LoadAsync(id, [](const Asset<RaceData>&) { RecordEvent("loaded"); }));
        EXPECT_TRUE(FramesUntil([&] { return !loading; }));
        return TakeEvents();
    };
    EXPECT_EQ(load(7), ""); // already loaded
    data.raceManager.ReleaseAll();
    EXPECT_EQ(load(7), "loaded");
}
