#include "ManualCombatTest.h"
#include "model/GameItem.h"
#include "model/events/QuickBarEvents.h"
#include "model/events/TargetEvents.h"
#include "server/world/StatusEffects.h"

namespace GameMain::Testing
{
namespace
{
struct PlayerUpdates final : Component // the main screen does the same
{
    void Update(float) override { GamePlayer::Instance().Update(); }
};
}

void ManualCombatTest::SetUp()
{
    CombatTest::SetUp();
    TargetEvents::Instance().EventCreateEntityHUD.Add(
        *this, [this](Ref<IGameEntity>) -> Ref<EntityHUD> { return _speechBubble; });
    Character()->AttachTextTail(); // it was created before the handler above
    const auto recordReason = [this](const std::string& reason) { message = reason; };
    QuickBarEvents::Instance().EventCannotUseSkill.Add(*this, recordReason);
    QuickBarEvents::Instance().EventCannotAttack.Add(*this, recordReason);
    QuickBarEvents::Instance().EventCannotShot.Add(*this, recordReason);
    _camera = Object::Create("Camera");
    _camera->Add<Camera>();
    _camera->Add<PlayerUpdates>();
    DevServer::RunCommand(server, "point MAX_HP 30000");
    DevServer::RunCommand(server, "point HP 30000");
}

void ManualCombatTest::PlayFrame()
{
    if (const auto character = Character())
        _camera->SetPosition(character->GetPixelPosition() + glm::vec3(0, 4, -8)); // behind it, looking along +z
    RunFrame();
}

void ManualCombatTest::RunFrame()
{
    Clock::Skip(frameTime); // real time, by which the server plays; Frames() passes only game time
    Frames(1, frameTime);
    do
        std::this_thread::sleep_for(std::chrono::microseconds(300));
    while (!Pool::IsIdle()); // a busy machine must not delay pathfinding
}

// ---- the player's character

void ManualCombatTest::MoveCharacterTo(glm::vec3 position)
{
    ServerPlayer().Body().SetPosition(MapManager::Instance().LocalToGlobalPosition({position.x, position.z}));
    Character()->SetPixelPosition(position, false);
    GamePlayer::Instance().Stop(); // last: this sends the position to the server
    PlayFor(0.1);
    Character()->LookAtDestPixelPosition(position + glm::vec3(0, 0, 5));
}

void ManualCombatTest::MountHorse()
{
    // Riders of this level can fight on horseback.
    DevServer::RunCommand(server, fmt::format("skill {} 21", SkillIndex_Riding));
    GameRequests::SendCommand("/user_horse_ride");
    ASSERT_TRUE(WaitUntil(5, [&] { return GamePlayer::Instance().IsMountingHorse(); }));
    PlayFor(1);
}

void ManualCombatTest::WearMask(uint32_t race, DevServer::Milliseconds duration)
{
    DevServer::StatusEffects::Add(server.GameWorld, ServerPlayer().Body(),
                                  {.type = NEW_AFFECT_POLYMORPH,
                                   .value = int32_t(race),
                                   .flag = AFFECT_POLYMORPH,
                                   .end = DevServer::Now() + duration});
}

uint32_t ManualCombatTest::PrepareSkill(uint32_t skillId)
{
    LearnSkill(*MetaData::SkillData::GetEntityByKeySkillData_Key_Id(int32_t(skillId)));
    Clock::Skip(100); // past the cooldown
    PlayFor(0.3);
    return uint32_t(*GamePlayer::Instance().GetSkillSlotIndex(int32_t(skillId)));
}

// ---- touch, attack button and stick

void ManualCombatTest::Select(const DevServer::WorldEntity& creature)
{
    CharacterManager::Instance().Pick({}, EntityOf(creature));
    GamePlayer::Instance().SetTouchState(TS_CLICK, false);
    PlayFor(0.1);
}

void ManualCombatTest::DoubleTap(const DevServer::WorldEntity& creature)
{
    Select(creature);
    GamePlayer::Instance().SetTouchState(TS_DOUBLE_CLICK, false);
}

void ManualCombatTest::SetStick(bool isPushed, float direction)
{
    GamePlayer& player = GamePlayer::Instance();
    player.JoystickAngle = glm::radians(direction);
    player.JoystickDown = player.JoystickWalk = isPushed;
    player.SetJoystickDragging(isPushed);
    player.ClearAutoAttackTargetActorID();
    player.OnSteeringChanged();
}

void ManualCombatTest::ReleaseAllControls()
{
    GamePlayer& player = GamePlayer::Instance();
    ReleaseAttackButton();
    player.SetSingleDIKKeyState(Key::W, false);
    ReleaseStick();
    player.ClearReservedAction();
    player.SetTarget(0, true);
    CharacterManager::Instance().ClearPicked();
}

// ---- others

uint32_t ManualCombatTest::SpawnWeakDog(glm::vec2 offset)
{
    const uint32_t vid = SpawnDog(offset).Vid();
    server.GameWorld.FindEntity(vid)->health = 1;
    return vid;
}

DevServer::WorldEntity& ManualCombatTest::SpawnPlayer(EnumRace race, glm::vec2 offset, uint8_t empire, uint32_t vid)
{
    DevServer::WorldEntity& player = server.GameWorld.Add(TYPE_PC, race, ServerPosition(offset), vid);
    player.name = "Selka";
    player.empire = empire;
    player.health = player.maxHealth = 1'000'000;
    server.GameWorld.RefreshViews();
    EXPECT_TRUE(WaitUntil([&] { return IsShown(player); }));
    return player;
}

DevServer::WorldEntity& ManualCombatTest::SpawnAlly(glm::vec2 offset)
{
    DevServer::WorldEntity& ally =
        SpawnPlayer(MAIN_RACE_WARRIOR_M, offset, ServerPlayer().Body().empire, server.GameWorld.NewVid());
    ally.health = 1; // so that any healing shows
    return ally;
}

DevServer::WorldEntity& ManualCombatTest::SpawnHostilePlayer(glm::vec2 offset)
{
    constexpr uint8_t OtherEmpire = 2;
    return SpawnPlayer(MAIN_RACE_ASSASSIN_W, offset, OtherEmpire, server.GameWorld.NewVid());
}

void ManualCombatTest::SetInvisible(DevServer::WorldEntity& player, bool isInvisible)
{
    player.SetFlag(AFFECT_EUNHYEONG, isInvisible);
    ServerPlayer().Send(PacketGCCharacterUpdate{
        .VID = player.Vid(), .MovingSpeed = 100, .AttackSpeed = 100, .AffectFlag = player.visibleState.AffectFlag});
    EXPECT_TRUE(WaitUntil(2, [&] { return EntityOf(player)->CanPickInstance() != isInvisible; }));
}

uint32_t ManualCombatTest::DropPotion()
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto& ground = server.GameWorld.ground;
    ServerPlayer().inventory.Put(Potion, 1);
    EXPECT_TRUE(WaitUntil(5, [&] { return player.IsAnyItemById(Potion); }));
    GameNetworkStream::Instance().SendItemDropPacket(INVENTORY, uint16_t(player.GetItemById(Potion).first), 1);
    EXPECT_TRUE(WaitUntil(
        5, [&] { return !ground.empty() && GameItem::Instance().GetGroundItemPosition(ground.begin()->first); }));
    return ground.begin()->first;
}
}
