#include "Pages.h"
#include "actors/ActorStepper.h"
#include "actors/Outfit.h"
#include "app/GameDebug.h"
#include "app/developer/DebugDrawers.h"
#include "testing/FakeEntity.h"

using namespace GameMain;

Ref<Object> OpenTestFloor(Ref<Object> page);

namespace
{
// Turns to an opponent and attacks repeatedly.
struct Fighter final : Component
{
    void Update(float) override
    {
        const Ref<Actor> actor = Host()->Get<Actor>();
        if (!foe || !actor->CanAttack() || actor->IsDamageMotion() || actor->IsDieMotion() || actor->IsStandUpMotion())
            return;
        const glm::vec3 way = foe->GetInternalPosition() - actor->GetInternalPosition();
        const float rotation = glm::degrees(std::atan2(-way.x, -way.z));
        if (actor->IsPC())
            actor->InputComboAttackCommand(rotation);
        else
            actor->InputNormalAttackCommand(rotation);
    }
    void LateUpdate(float) override // attacks move the fighter on, but not into the opponent
    {
        constexpr float Apart = 1.4f;
        const Ref<Actor> actor = Host()->Get<Actor>();
        const glm::vec3 now = actor->GetInternalPosition();
        if (foe && glm::distance(now, foe->GetInternalPosition()) < Apart)
            actor->SetPixelPosition(place);
        else
            place = now;
    }
    GameMain::Testing::FakeEntity entity{0};
    Ref<Actor> foe;
    glm::vec3 place{0};
};

struct Debugging final : Component
{
    void Created() override
    {
        GameDebug::Create(debug);
        debug.IsDrawEntityCollider = PageArguments != "plain";
    }
    GameDebug debug;
};

Ref<Fighter> Add(Ref<Object> world, const Outfit& outfit, EnumAnimationMode mode, EnumActorType type, glm::vec3 place,
                 float rotation)
{
    static uint32_t vid = 0;
    const Ref<Actor> actor = CreateDisplayActor("Fighter", world, outfit);
    const Ref<Fighter> fighter = actor->Host()->Add<Fighter>();
    fighter->entity.AnswerIsAttackable = true;
    actor->SetEntity(fighter->entity);
    actor->SetType(type);
    actor->SetVID(++vid);
    actor->RefreshActor();
    actor->SetMotionMode(mode);
    actor->SetPixelPosition(fighter->place = place);
    actor->SetRotation(rotation);
    actor->SetAdvancingRotation(rotation);
    actor->SetLoopMotion(NAME_WAIT, 0, 1);
    actor->Host()->Add<EntityCollisionDrawer>();
    return fighter;
}
}

// Two fighters with swords against each other, and one with a greatsword against wolves. "fight plain" hides the
// collision shapes.
void BuildFight(Ref<Object> page)
{
    const Ref<Object> world = OpenTestFloor(page);
    page->Add<Debugging>();
    Actor::InitializeLayers();
    world->Find("Eye")->SetPosition({0, 4, -8.5f});
    world->Find("Eye")->SetAngles({20, 0, 0});
    const Outfit warrior{MAIN_RACE_WARRIOR_M, 11210, 1, 10}, second{MAIN_RACE_SURA_M, 0, 1, 10},
        strong{MAIN_RACE_WARRIOR_W, 0, 1, 3000};
    const auto a = Add(world, warrior, MODE_ONEHAND_SWORD, TYPE_PC, {-3.6f, 0, 0}, 270),
               b = Add(world, second, MODE_ONEHAND_SWORD, TYPE_PC, {-1.7f, 0, 0}, 90);
    a->foe = b->Host()->Get<Actor>();
    b->foe = a->Host()->Get<Actor>();
    const auto hero = Add(world, strong, MODE_TWOHAND_SWORD, TYPE_PC, {2.2f, 0, 0}, 0);
    for (const glm::vec3 place : {glm::vec3(1.2f, 0, 1.2f), {3.4f, 0, 1}, {2.3f, 0, -1.6f}})
    {
        const auto wolf = Add(world, {.Race = 102}, MODE_GENERAL, TYPE_ENEMY, place, 0);
        wolf->foe = hero->Host()->Get<Actor>();
        hero->foe = wolf->Host()->Get<Actor>();
    }
}
