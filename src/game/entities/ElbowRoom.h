#pragma once
#include <memory>
#include <span>

namespace GameMain
{
class GameEntity;
class IGameEntity;

// Places come from the server, and blows carry people on: bodies may meet. Then they are drawn a little aside, the player's own never, and so is who fights
// right before him. The server isn't told; blows and fingers meet them where they are drawn.
void LeaveElbowRoom(std::span<const std::unique_ptr<GameEntity>> all, const IGameEntity& main, float dt);
}
