#pragma once
#include "machine/Files.h"
#include "server/world/World.h"

namespace DevServer::Testing
{
// Returns the world of the game with fixed data for tests: full bags, traders, quests. So changes of the game's balance
// don't break them.
inline World TestWorld()
{
    Json world = *Json::Parse(Platform::Files::Read("devserver/world.json").value());
    const Json stage = *Json::Parse(Platform::Files::Read("devserver/testing/test-world.json").value());
    for (const auto& [name, value] : *stage.As<Json::Object>())
        world[name] = value;
    return World::Read(world.Write());
}
}
