#include "actors/tests/ActorTest.h"
#include "machine/Random.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct WildActors : ActorTest
{
    template<class T> static T OneOf(std::initializer_list<T> values)
    {
        return values.begin()[Random::Int(0, int32_t(values.size()))];
    }

    // Does something random that an entity may do with its actor. Models that are being loaded may arrive at any time.
    void CallRandomFunction(Ref<Actor>& actor)
    {
        if (!actor)
        {
            actor = Object::Create("Actor")->Add<Actor>();
            actor->SetType(OneOf({TYPE_PC, TYPE_ENEMY, TYPE_HORSE}));
            actor->Host()->Add<ActorStepper>();
        }
        const uint32_t item = OneOf({0u, Sword, Dagger, Bow, Fan, Rod, BowCostume, MissingItem});
        const EnumAnimationName motion = OneOf({NAME_WAIT, NAME_RUN, NAME_DEAD, NAME_DIG, NAME_DAMAGE_FLYING});
        const auto begin = [&](Routine routine) { Start(*actor, std::move(routine)); };
        switch (Random::Int(0, 22))
        {
        case 0: actor->SetRace(OneOf({0u, 1u, 8u, Actor::HorseRace})); break;
        case 1: begin(actor->SetRaceAsync(OneOf({0u, 1u, 8u, Actor::HorseRace}))); break;
        case 2: actor->SetShape(OneOf({NormalShape, ArmourShape, WoolShape}), 0.5f); break;
        case 3:
        case 4: begin(actor->SetShapeAsync(OneOf({NormalShape, ArmourShape, WoolShape}), 0.5f)); break;
        case 5: actor->SetHair(OneOf({0u, 1u})); break;
        case 6: begin(actor->SetHairAsync(OneOf({0u, 1u}))); break;
        case 7: actor->AttachWeapon(item, PART_MAIN, PART_WEAPON); break;
        case 8:
        case 9: begin(actor->AttachWeaponAsync(item, PART_MAIN, PART_WEAPON)); break;
        case 10: begin(actor->AttachAcceAsync(actor->GetPartItemData(PART_WEAPON), 1)); break;
        case 11: actor->AttachAcce(nullptr, 0); break;
        case 12:
            actor->MountHorse(horse);
            actor->AttachActor("saddle", *horse, PART_MAIN);
            break;
        case 13:
            actor->MountHorse({});
            actor->DetachActor();
            break;
        case 14: actor->InterceptOnceMotion(motion, 0.1f, 0, Random::Float(0, 2)); break;
        case 15: actor->PushOnceMotion(motion, 0.1f, Random::Float(0, 2)); break;
        case 16:
            actor->SetMoveSpeed(Random::Float(0, 3));
            actor->Move();
            break;
        case 17: actor->AttachEffect(PART_WEAPON, "equip_right_hand", "spark", {0, 1, 0}); break;
        case 18: begin(actor->AttachEffectAsync(PART_MAIN, "saddle", "flash", {0, 1, 0}, {})); break;
        case 19:
            actor->SetHiding(Random::Int(0, 2));
            actor->SetSpawning(Random::Int(0, 2));
            break;
        case 20:
            actor->DieEnd();
            actor->Revive();
            break;
        default: Destroy(actor->Host()); break;
        }
    }
    Ref<Actor> horse;
};
}

TEST_F(WildActors, RandomRequestsLeaveOneModelPerPart)
{
    CreateRaces(R"(<Mode Mode="MODE_GENERAL">)" + Motion("WAIT", 2) +
                    Motion("RUN", 1, R"(AccumulationPosition="0,0,-3")") + Motion("DEAD", 0.5f) + "</Mode>",
                R"(<Mode Mode="MODE_GENERAL">)" + Motion("WAIT", 2) + "</Mode>");
    horse = CreateActor(Actor::HorseRace);
    std::vector<Ref<Actor>> actors(20);
    for (int i = 0; i < 10000; ++i)
    {
        CallRandomFunction(actors[size_t(Random::Int(0, 20))]);
        if (i % 8 == 0) Frames(1, 0.02);
    }
    Frames(50, 0.02);
    for (const Ref<Actor>& actor : actors)
    {
        if (!actor) continue;
        const glm::vec3 position = actor->GetInternalPosition();
        EXPECT_TRUE(std::isfinite(position.x + position.y + position.z));
        for (const Ref<ActorModel>& model : actor->GetModels())
            EXPECT_LE(model->Host()->ChildCount(), 1u);
        Destroy(actor->Host());
    }
    Destroy(horse->Host());
    Frames(2, 0);
    EXPECT_TRUE(Effects().all.empty());
    TakeEvents();
}
