#pragma once
#include "../../session/tests/SessionTest.h"
#include "model/GameData.h"
#include "model/GameGuild.h"
#include "testing/GameTables.h"
#include "ui/Canvas.h"
#include "webapi/RemoteConfig.h"

namespace GameMain::Testing
{
using DevServer::Testing::ScriptedServer;

// The player's character, called Hero, a wolf to fight, and a server that records requests. The character may do
// everything unless a test forbids it. Calls of the two are recorded as events, such as
// "Hero.UseSkill(1,4,0,false)"; IGameEntity has the meaning of the arguments.
struct ControlTest : SessionTest
{
    static constexpr uint32_t HeroVid = 7, WolfVid = 8;

    ControlTest()
    {
        ElapsedTimer::Init();
        GameGuild::Create(guild);
        GameData::Create(data);
        API::RemoteConfig::Create(remoteConfig);
        hero.AnswerCanAct = hero.AnswerCanMove = hero.AnswerCanAttack = hero.AnswerCanUseSkill =
            hero.AnswerCanChangeTarget = true;
        hero.AnswerIsMain = hero.AnswerIsPC = hero.AnswerIsAttackable = hero.AnswerIsTargetableInstance =
            hero.AnswerUseSkill = true;
        hero.AnswerMoveToDestPixelPositionDirection = true;
        wolf.AnswerIsEnemy = true;
        world.Add(hero);
        world.Add(wolf);
        world.Main = hero;
        player.SetMainCharacterIndex(HeroVid);
        player.SetName("Hero");
        game.Connect("127.0.0.1", server.Port());

        const auto recordReason = [this](auto& event) {
            event.Add(*this, [](const std::string& reason) { RecordEvent(reason); });
        };
        recordReason(screens.EventCannotAttack);
        recordReason(screens.EventCannotShot);
        recordReason(screens.EventCannotUseSkill);
        TakeEvents();
    }

    // Returns the requests that the server has received since the last call, such as "TARGET{_vid: 8}". Recorded events
    // stay.
    std::string TakeRequests()
    {
        const std::string eventsBefore = TakeEvents();
        constexpr uint32_t EndMark = 4294967295; // no character has this VID
        game.SendTargetPacket(EndMark);
        std::string requests;
        auto& received = server.Client().Unanswered;
        while (FramesUntil([&] { return !received.empty(); }))
        {
            const std::string fields = received.front()->Print();
            if (fields.find(std::to_string(EndMark)) != std::string::npos) break;
            const std::string name(EnumName(Opcode::Request(received.front()->OpCode))); // "HEADER_CG_TARGET"
            requests += (requests.empty() ? "" : " ") + name.substr(name.find("CG_") + 3) + fields;
            received.pop_front();
        }
        received.clear();
        RecordEvent(eventsBefore);
        return requests;
    }

    // Returns the events that an update of the player causes.
    std::string UpdatePlayer()
    {
        player.Update();
        return TakeEvents();
    }

    SteppedClock clock;
    GameGuild guild;
    GameData data;
    API::RemoteConfig remoteConfig;
    ScriptedServer server;
    FakeMap map;
    FakeEntity hero{HeroVid}, wolf{WolfVid, "Wolf"};
};
}
