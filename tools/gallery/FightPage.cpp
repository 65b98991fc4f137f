#include "Pages.h"
#include "actors/ActorStepper.h"
#include "actors/Outfit.h"
#include "app/GameDebug.h"
#include "app/developer/DebugDrawers.h"
#include "testing/FakeEntity.h"

using namespace GameMain;

namespace
{
// Turns to an opponent and attacks repeatedly.
struct Fighter final : Component
{
    void Update(float) override
    {
        const Ref<Actor> actor = Host()->Get<Actor>();
        if (!opponent || !actor->CanAttack()) return;
        if (actor->IsDamageMotion() || actor->IsDieMotion() || actor->IsStandUpMotion()) return;
        const glm::vec3 direction = opponent->GetInternalPosition() - actor->GetInternalPosition();
        const float rotation = glm::degrees(std::atan2(-direction.x, -direction.z));
        if (actor->IsPC())
            actor->InputComboAttackCommand(rotation);
        else
            actor->InputNormalAttackCommand(rotation);
    }
    void LateUpdate(float) override // attacks move the fighter on, but not into the opponent
    {
        constexpr float MinDistance = 1.4f;
        const Ref<Actor> actor = Host()->Get<Actor>();
        const glm::vec3 position = actor->GetInternalPosition();
        if (opponent && glm::distance(position, opponent->GetInternalPosition()) < MinDistance)
            actor->SetPixelPosition(lastPosition);
        else
            lastPosition = position;
    }
    GameMain::Testing::FakeEntity entity{0};
    Ref<Actor> opponent;
    glm::vec3 lastPosition{0}; // the last one that wasn't too near
};

struct CollisionShapes final : Component
{
    void Created() override
    {
        GameDebug::Create(debug);
        debug.IsDrawEntityCollider = PageArguments != "plain";
    }
    GameDebug debug;
};

Ref<Fighter> AddFighter(Ref<Object> world, const Outfit& outfit, EnumAnimationMode mode, EnumActorType type,
                        glm::vec3 position, float rotation)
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
    fighter->lastPosition = position;
    actor->SetPixelPosition(position);
    actor->SetRotation(rotation);
    actor->SetAdvancingRotation(rotation);
    actor->SetLoopMotion(NAME_WAIT, /*blendTime=*/0, /*speedRatio=*/1);
    actor->Host()->Add<EntityCollisionDrawer>();
    return fighter;
}
}

// Two fighters with swords against each other, and one with a greatsword against wolves. "fight plain" hides the
// collision shapes.
void BuildFight(Ref<Object> page)
{
    const Ref<Object> world = OpenTestFloor(page);
    page->Add<CollisionShapes>();
    Actor::InitializeLayers();
    world->Find("Eye")->SetPosition({0, 4, -8.5f});
    world->Find("Eye")->SetAngles({20, 0, 0});
    constexpr uint32_t Sword = 10, Greatsword = 3000, WolfRace = 102;
    constexpr uint32_t SecondHairstyle = 1; // of each class in classes.txt, which counts from 0
    const auto left =
        AddFighter(world, {.Race = MAIN_RACE_WARRIOR_M, .Armor = 11210, .Hair = SecondHairstyle, .Weapon = Sword},
                   MODE_ONEHAND_SWORD, TYPE_PC, {-3.6f, 0, 0}, 270);
    const auto right = AddFighter(world, {.Race = MAIN_RACE_SURA_M, .Hair = SecondHairstyle, .Weapon = Sword},
                                  MODE_ONEHAND_SWORD, TYPE_PC, {-1.7f, 0, 0}, 90);
    left->opponent = right->Host()->Get<Actor>();
    right->opponent = left->Host()->Get<Actor>();
    const auto hunter = AddFighter(world, {.Race = MAIN_RACE_WARRIOR_W, .Hair = SecondHairstyle, .Weapon = Greatsword},
                                   MODE_TWOHAND_SWORD, TYPE_PC, {2.2f, 0, 0}, 0);
    for (const glm::vec3 position : {glm::vec3(1.2f, 0, 1.2f), {3.4f, 0, 1}, {2.3f, 0, -1.6f}})
    {
        const auto wolf = AddFighter(world, {.Race = WolfRace}, MODE_GENERAL, TYPE_ENEMY, position, 0);
        wolf->opponent = hunter->Host()->Get<Actor>();
        hunter->opponent = wolf->Host()->Get<Actor>(); // in the end, the last wolf
    }
}
