#pragma once
#include "machine/Files.h"
#include "server/World.h"

namespace DevServer::Testing
{
// The world that is played, with what the tests count on: full bags, traders, quests. Whoever tunes the game needn't tune them.
inline World Stage()
{
    Json world = *Json::Parse(Platform::Files::Read("devserver/world.json").value());
    const Json stage = *Json::Parse(Platform::Files::Read("devserver/testing/stage.json").value());
    for (const auto& [name, value] : *stage.As<Json::Object>()) world[name] = value;
    return World::Read(world.Write());
}
}
