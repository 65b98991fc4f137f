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

// A hero who may do everything, a wolf to fight, and a server that records its requests.
struct ControlTest : SessionTest
{
    ControlTest()
    {
        ElapsedTimer::Init();
        GameGuild::Create(guild);
        GameData::Create(data);
        API::RemoteConfig::Create(operators);
        hero.AnswerCanAct = hero.AnswerCanMove = hero.AnswerCanAttack = hero.AnswerCanUseSkill =
            hero.AnswerCanChangeTarget = true;
        hero.AnswerIsMain = hero.AnswerIsPC = hero.AnswerIsAttackable = hero.AnswerIsTargetableInstance =
            hero.AnswerUseSkill = true;
        hero.AnswerMoveToDestPixelPositionDirection = true;
        wolf.AnswerIsEnemy = true;
        world.Add(hero);
        world.Add(wolf);
        world.Main = hero;
        player.SetMainCharacterIndex(7);
        player.SetName("Hero");
        game.Connect("127.0.0.1", server.Port());
        const auto say = [this](auto& event) {
            event.Add(*this, [](const std::string& reason) { RecordEvent(reason); });
        };
        say(screens.EventCannotAttack);
        say(screens.EventCannotShot);
        say(screens.EventCannotUseSkill);
        TakeEvents();
    }

    // Returns the requests that the server has received since the last call: "TARGET{_vid: 8}".
    std::string Sent()
    {
        const std::string before = TakeEvents();
        constexpr uint32_t End = 0xFFFFFFFF;
        game.SendTargetPacket(End);
        std::string all;
        for (auto& waiting = server.Client().Unanswered; FramesUntil([&] { return !waiting.empty(); });
             waiting.pop_front())
        {
            const std::string text = waiting.front()->Print();
            if (text.find("4294967295") != std::string::npos) break;
            const std::string name(EnumName(Opcode::Request(waiting.front()->OpCode)));
            all += (all.empty() ? "" : " ") + name.substr(name.find("CG_") + 3) + text;
        }
        server.Client().Unanswered.clear();
        RecordEvent(before);
        return all;
    }

    SteppedClock clock;
    GameGuild guild;
    GameData data;
    API::RemoteConfig operators;
    ScriptedServer server;
    FakeMap map;
    FakeEntity hero{7}, wolf{8, "Wolf"};
};
}
