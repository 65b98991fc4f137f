#include "TwoPlayersTest.h"
#include "SociablePlayer.h"
#include "core/CommandWords.h"
#include "entities/GameEntity.h"
#include "model/GameItem.h"
#include "model/events/TargetEvents.h"
#include "session/GameRequests.h"
#include <sstream>

namespace GameMain::Testing
{
// ---- what a client shows

static WorldState CaptureWorld()
{
    WorldState world;
    for (const Ref<IGameEntity>& entity : CharacterManager::Instance().GetEntities())
    {
        const glm::vec3 position = entity->GetPixelPosition();
        world[entity->GetVID()] = {.position = {position.x, position.z},
                                   .isDead = entity->IsDead(),
                                   .isMoving = entity->IsMoving(),
                                   .isMounted = entity->IsMountingHorse(),
                                   .isAttacking = entity->IsAttacking(),
                                   .rotation = entity->GetRotation()};
    }
    return world;
}

static std::string ToText(const WorldState& world) // a line for ParseWorld()
{
    std::string text;
    for (const auto& [vid, character] : world)
        text += fmt::format("{} {} {} {:d} {:d} {:d} {:d} {} ", vid, character.position.x, character.position.y,
                            character.isDead, character.isMoving, character.isMounted, character.isAttacking,
                            character.rotation);
    return text;
}

static WorldState ParseWorld(const std::string& text)
{
    WorldState world;
    std::istringstream fields(text);
    uint32_t vid = 0;
    for (CharacterState state; fields >> vid >> state.position.x >> state.position.y >> state.isDead >>
                               state.isMoving >> state.isMounted >> state.isAttacking >> state.rotation;)
        world[vid] = state;
    return world;
}

double Distance(const CharacterState& a, const CharacterState& b) { return glm::distance(a.position, b.position); }

double FacingError(const CharacterState& character, const CharacterState& other)
{
    const glm::vec2 away = character.position - other.position; // rotations are those of the character's back
    return std::abs(std::remainder(character.rotation - glm::degrees(std::atan2(away.x, away.y)), 360));
}

static bool IsShownToEverybody(const AttachingEffect& effect)
{
    switch (uint32_t(effect.EffectIndex))
    {
    case EFFECT_DUST:
    case EFFECT_HORSE_DUST: return false; // only near the client's own character
    case EFFECT_PVP: return false;        // only on a challenger, to the challenged player
    case EFFECT_TARGET:
    case EFFECT_TARGET_MOB:
    case EFFECT_TARGET_PC:
    case EFFECT_TARGET_PVP: return false; // only on the client's own target
    default: return true;
    }
}

std::string DescribeAppearance(uint32_t vid)
{
    const Ref<IGameEntity> found = CharacterManager::Instance().GetEntity(vid);
    if (!found) return "missing";
    const auto& entity = static_cast<const GameEntity&>(*found);
    const Actor& actor = static_cast<const Actor&>(*entity.GetActor());
    std::string text = fmt::format(
        "name={}|race={}|poly={}|level={}|guild={}|empire={}|grade={}|pk={}|killer={}|dead={}|clickable={}|shape={}",
        entity.GetName(), entity.GetRace(), entity.IsPoly(), entity.GetLevel(), entity.GetGuildID(),
        entity.GetEmpireId(), entity.GetAlignmentGrade(), EnumName(entity.GetPKMode()), entity.IsKiller(),
        entity.IsDead(), entity.CanPickInstance(), entity.GetShape());
    for (int32_t part = 0; part < PART_MAX_NUM; ++part)
        text += fmt::format("|part {}={}", part, actor.GetPart(EnumPart(part)));
    const Ref<Actor> horse = entity.GetHorse().GetActor();
    text += fmt::format("|horse={} {}|motion={}|fishing={}|attack speed={}", horse ? horse->GetRace() : 0,
                        horse && !entity.IsDead() ? EnumName(horse->GetMotionName()) : "",
                        entity.IsDead() ? "lies" : EnumName(actor.GetMotionName()), entity.IsFishing(),
                        actor.GetAttackSpeed());
    for (uint32_t affect = 0; affect < AFFECT_NUM; ++affect)
        if (entity.IsAffect(EnumAffect(affect))) text += fmt::format("|{}=1", EnumName(EnumAffect(affect)));
    std::multiset<std::string> effects;
    for (const AttachingEffect& effect : actor.GetAttachingEffects())
        if (IsShownToEverybody(effect))
            effects.insert(fmt::format("{}{}", effect.EffectIndex, effect.EffectInstance ? "" : " (lost)"));
    text += fmt::format("|effects={}", fmt::join(effects, " "));
    return text;
}

std::string DescribeGroundItems()
{
    std::set<std::string> items;
    for (const std::unique_ptr<Object>& object : GroundItemManager::Instance().Host()->Children())
        if (const Ref<GroundItem> item = object->Get<GroundItem>())
            items.insert(fmt::format("{}: {} at {} {} of {}", item->GetVID(), item->GetItemData()->Id,
                                     item->GetPosition().x, item->GetPosition().z, item->GetOwnerName()));
    return fmt::format("{}", fmt::join(items, "|"));
}

// ---- players

void DoPlayerAction(const std::string& action)
{
    const DevServer::CommandWords words(action);
    int32_t number = 0;
    words.Read(1, number);
    if (words[0] == "command")
        GameRequests::SendCommand(action.substr(8));
    else if (words[0] == "use-cell")
        GameRequests::Instance().SendItemUsePacket(number);
    else if (words[0] == "skill")
    {
        GamePlayer& player = GamePlayer::Instance();
        if (const auto slot = player.GetSkillSlotIndex(number)) player.ClickSkillSlot(uint32_t(*slot));
    }
    else if (words[0] == "target")
        GamePlayer::Instance().SetTarget(uint32_t(number), true);
    else if (words[0] == "attack" || words[0] == "stop")
    {
        GamePlayer& player = GamePlayer::Instance();
        player.SetTarget(uint32_t(number), true);
        player.SetAttackKeyState(number != 0);
        player.ClearReservedAction();
        if (!number) player.ClearAutoAttackTargetActorID(); // SetTarget(0) does nothing while a shot is aimed
    }
    else if (words[0] == "hunt")
    {
        GamePlayer& player = GamePlayer::Instance();
        if (const Ref<IGameEntity> character = player.GetMainActor())
            player.OnDoubleClickActor(*character, uint32_t(number), /*isAuto=*/true);
    }
    else if (words[0] == "pick-up")
        GamePlayer::Instance().PickCloseItem();
    else if (words[0] == "run")
    {
        int32_t x = 0, z = 0;
        words.Read(1, x);
        words.Read(2, z);
        GamePlayer& player = GamePlayer::Instance();
        if (const Ref<IGameEntity> character = player.GetMainActor())
            player.OnPressGround(*character, character->GetPixelPosition() + glm::vec3(x, 0, z));
    }
    else
        ADD_FAILURE() << "unknown action " << action;
}

void AutomaticPlayer::Update()
{
    GamePlayer& player = GamePlayer::Instance();
    const Ref<IGameEntity> character = player.GetMainActor();
    if (_isResting) return player.Update();
    if (_target)
    {
        player.SetTarget(_target, true);
        player.SetAttackKeyState(true);
    }
    else if (character && Clock::Time() >= _nextActionTime)
    {
        _nextActionTime = Clock::Time() + 1 + Random(30) * 0.1;
        if (!_home) _home = character->GetPixelPosition();
        if (character->IsDead())
            GameRequests::SendCommand("/restart_here");
        else
            StartRandomAction(player, *character);
    }
    player.Update();
}

void AutomaticPlayer::Duel(uint32_t vid)
{
    KeepAttacking(vid);
    GameRequests::SendCommand(fmt::format("/pvp {}", vid));
}

void AutomaticPlayer::StartRandomAction(GamePlayer& player, IGameEntity& character)
{
    constexpr int Range = 25;
    player.ClearAutoAttackTargetActorID();
    player.ClearReservedAction();
    const int action = Random(10);
    if (action < 5)
    {
        const int x = Random(2 * Range) - Range, z = Random(2 * Range) - Range;
        player.OnPressGround(character, *_home + glm::vec3(x, 0, z));
    }
    else if (action < 8)
        player.PickCloseEnemy(/*isAuto=*/true, Range, /*isOnlyPC=*/false);
    else if (action == 8)
        GameRequests::SendCommand(character.IsMountingHorse() ? "/ride" : "/user_horse_ride");
    else
        player.Stop();
}

PacketDelay::PacketDelay(double defaultDelay) : _delay(defaultDelay)
{
    const char* milliseconds = std::getenv("CORVANE_DELAY");
    if (milliseconds) _delay = std::atof(milliseconds) / 1000;
    _channel->SetReceiver(this);
}

void PacketDelay::ProcessPacket(std::unique_ptr<IncomingPacket> packet)
{
    const bool isPing = packet->OpCode == Opcode::HEADER_GC_PING; // WaitForPackets() waits for the answer
    if (isPing || _delay <= 0) return GameNetworkStream::Instance().ProcessPacket(std::move(packet));
    _packets.emplace_back(Clock::Time() + _delay, std::move(packet));
}

void PacketDelay::DeliverPackets()
{
    for (; !_packets.empty() && _packets.front().first <= Clock::Time(); _packets.pop_front())
        GameNetworkStream::Instance().ProcessPacket(std::move(_packets.front().second));
}

SteppedGame::SteppedGame(uint32_t seed, UtcTime start) : player(seed)
{
    const Tick now = Clock::Ticks() + (start - Clock::UtcNow());
    clock.emplace();
    clock->now = now;
    clock->start = start - now;
    TargetEvents& events = TargetEvents::Instance();
    events.EventSetHPTargetBoard.Add(
        *this, [this](uint32_t vid, uint8_t percent) { targetBoard = fmt::format("{} {}", vid, percent); });
    events.EventCloseTargetBoard.Add(*this, [this] { targetBoard.clear(); });
}

void SteppedGame::Step()
{
    clock->Step(FrameTime);
    packetDelay.DeliverPackets();
    player.Update();
    Frames(1, FrameTime);
}

void SteppedGame::ReceivePackets()
{
    MainApplication::Instance().SetEnabled(false);
    Frames(1, 0);
    MainApplication::Instance().SetEnabled(true);
    GameNetworkStream::Instance().Update();
}

// ---- the two programs

uint32_t GetSeed()
{
    const char* seed = std::getenv("CORVANE_SEED");
    return seed ? uint32_t(std::atoi(seed)) : 1;
}

void TwoPlayersTest::SetUp()
{
    DevServer::World& world = server.GameWorld;
    DevServer::Account &first = *world.FindAccount("corvane"), &second = *world.FindAccount("newcomer");
    std::swap(second.characters[0], first.characters[1]); // an account can't be in the game twice
    second.empire = first.empire;
    const glm::vec2 field = world.atlas.Find("map_a1/field-1")->position;
    for (DevServer::Account* account : {&first, &second})
    {
        account->characters[0].info.X = int32_t(field.x);
        account->characters[0].info.Y = int32_t(field.y);
    }
    second.characters[0].info.X += startDistance;

    StartClient();
    secondProgram.Start("SecondPlayer.*", server);
    ASSERT_NO_FATAL_FAILURE(EnterGame("corvane", server.GamePort(), server.AccountPort()));
    for (int i = 0; i < 10 && world.players.size() < 2; ++i) // loading takes long on a busy machine
        FramesUntil([&] { return world.players.size() == 2; });
    ASSERT_EQ(world.players.size(), 2u) << secondProgram.Output();
    ownVid = GamePlayer::Instance().GetMainCharacterIndex();
    for (const DevServer::GameConnection* player : world.players)
        if (player->CurrentCharacter()->Vid() != ownVid) otherVid = player->CurrentCharacter()->Vid();
    FramesUntil([&] { return CaptureWorld().contains(otherVid); });
}

std::string TwoPlayersTest::RunBoth(const std::string& request, const std::function<void()>& work)
{
    secondProgram.Send(request);
    work();
    return secondProgram.WaitForReply();
}

void TwoPlayersTest::StartClocks()
{
    const UtcTime start = Clock::UtcNow() + std::chrono::seconds(5);
    // Earlier tests skipped time in this program only.
    const std::chrono::duration<double> skipped(Clock::RealTime() - Clock::PassedTime());
    const UtcTime startInSecondProgram = start - std::chrono::duration_cast<Tick>(skipped);
    RunBoth(fmt::format("start {}", startInSecondProgram.time_since_epoch().count()),
            [&] { game.emplace(GetSeed(), start); });
}

TwoPlayersTest::WorldStates TwoPlayersTest::Step()
{
    const std::string reply = RunBoth("step", [&] { game->Step(); });
    const WorldStates states{CaptureWorld(), ParseWorld(reply)};
    WaitForPackets();
    return states;
}

std::string TwoPlayersTest::CompareAppearance(uint32_t vid)
{
    const std::string shownByFirst = DescribeAppearance(vid);
    const std::string shownBySecond = RunBoth(fmt::format("describe {}", vid), [] {});
    if (shownByFirst == shownBySecond) return {};
    return fmt::format("\n{} looks like\n  {}\n  {}", vid, shownByFirst, shownBySecond);
}

std::string TwoPlayersTest::ComparePositions(uint32_t vid, const WorldStates& worlds, double maxTurn)
{
    constexpr double MaxDistance = 1.5; // units
    if (!worlds.first.contains(vid) || !worlds.second.contains(vid)) return {};
    const CharacterState &one = worlds.first.at(vid), &other = worlds.second.at(vid);
    const double turn = std::abs(std::remainder(one.rotation - other.rotation, 360));
    if (Distance(one, other) <= MaxDistance && turn <= maxTurn) return {};
    return fmt::format("\n{} is at {} {}, turned by {}, or at {} {}, turned by {}", vid, one.position.x, one.position.y,
                       one.rotation, other.position.x, other.position.y, other.rotation);
}

// Waits until all packets have arrived. No game time passes meanwhile, however busy the machine is. Players who are
// changing maps don't answer.
void TwoPlayersTest::WaitForPackets()
{
    const auto& players = server.GameWorld.players;
    std::set<DevServer::GameConnection*> awaited(players.begin(), players.end());
    for (DevServer::GameConnection* player : players)
    {
        player->On<PacketCGPong>([&awaited, player](const PacketCGPong&) { awaited.erase(player); });
        player->Ping();
    }
    const auto mayAnswer = [&](const DevServer::GameConnection* player) {
        return std::ranges::count(players, player) && !player->travel.IsLeaving();
    };
    while (std::ranges::any_of(awaited, mayAnswer) && !HasFailure())
        RunBoth("receive", SteppedGame::ReceivePackets);
    for (DevServer::GameConnection* player : players)
        player->On<PacketCGPong>([](const PacketCGPong&) {});
}
}

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
using SecondPlayer = WorldClientTest;
}

// The second program. Its reply to each request is what it shows afterwards.
TEST_F(SecondPlayer, DISABLED_Plays)
{
    FirstProgram firstProgram;
    StartClient();
    ASSERT_NO_FATAL_FAILURE(EnterGame("newcomer", firstProgram.gamePort, firstProgram.accountPort));
    std::optional<SteppedGame> game;
    std::optional<SociablePlayer> visitor;
    for (std::string request; firstProgram.WaitForRequest(request);)
    {
        const DevServer::CommandWords words(request);
        if (words[0] == "start")
            game.emplace(GetSeed() + 1, UtcTime(UtcTime::duration(std::stoll(words[1]))));
        else if (words[0] == "step")
            game->Step();
        else if (words[0] == "rest")
            game->player.Rest();
        else if (words[0] == "do")
            DoPlayerAction(request.substr(3));
        else if (words[0] == "describe")
        {
            firstProgram.Reply(DescribeAppearance(uint32_t(std::stoul(words[1]))));
            continue;
        }
        else if (words[0] == "describe-ground-items" || words[0] == "describe-target-board")
        {
            firstProgram.Reply(words[0] == "describe-target-board" ? game->targetBoard : DescribeGroundItems());
            continue;
        }
        else if (words[0] == "meet")
            visitor.emplace(uint32_t(std::stoul(words[1])));
        else if (words[0] == "ask")
            visitor->Do(request.substr(4));
        else if (words[0] == "read-windows")
        {
            firstProgram.Reply(ToText(visitor->ReadWindows()));
            continue;
        }
        else if (words[0] == "reconnect")
        {
            LeaveGame();
            Connect("newcomer", firstProgram.gamePort, firstProgram.accountPort);
        }
        else if (words[0] == "duel")
            game->player.Duel(uint32_t(std::stoul(words[1])));
        else
            SteppedGame::ReceivePackets();
        firstProgram.Reply(ToText(CaptureWorld()));
    }
}
