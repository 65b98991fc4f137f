#include "core/Delegate.h"
#include "core/Enumerations.h"
#include "core/Singleton.h"
#include "testing/Testing.h"

using namespace Platform::Testing;

namespace GameMain
{
struct Party : Singleton<Party>
{
};
struct Maps : SingletonBehaviour<Maps>
{
};

using Singletons = SceneTest;

TEST_F(Singletons, OnlyRegisteredInstanceIsReleased)
{
    Party a;
    {
        Party b;
        EXPECT_THROW(Party::Instance(), std::runtime_error);
        Party::Create(a);
        EXPECT_EQ(&Party::Create(b), &Party::Instance());
        EXPECT_FALSE(Party::TryRelease(&a));
        EXPECT_FALSE(Party::TryRelease(nullptr));
        EXPECT_EQ(&Party::Instance(), &b);
    }
    EXPECT_FALSE(Party::Instantiated()) << "the registered instance was destroyed";
}

TEST_F(Singletons, SecondComponentIsDestroyed)
{
    const auto first = Object::Create("first"), second = Object::Create("second");
    first->Add<Maps>();
    EXPECT_EQ(&Maps::Instance(), first->Get<Maps>().Get());
    second->Add<Maps>();
    EXPECT_THAT(log.Take(), testing::ElementsAre(
                                "Singleton class GameMain.Maps two or more instances found, this is not allowed!"));
    Frames(1);
    EXPECT_TRUE(second);
    EXPECT_FALSE(second->Get<Maps>());
    EXPECT_EQ(&Maps::Instance(), first->Get<Maps>().Get());
    Destroy(first);
    Frames(1);
    EXPECT_FALSE(Maps::Instantiated());
}

TEST_F(Singletons, OnlyErrorsAreLogged)
{
    Log::Info("quiet {}", 1);
    Log::Warning("quiet");
    Log::Error("raw {}");
    Log::Error("GameParty.Leave({}, {}) - Not in a party", ITEM_TYPE_USE, EnumSex::Male);
    EXPECT_THAT(log.Take(),
                testing::ElementsAre("<b><color=red>[Error]</color></b> raw {}",
                                     "<b><color=red>[Error]</color></b> GameParty.Leave(3, 1) - Not in a party"));
}
}
