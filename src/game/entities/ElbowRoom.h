#pragma once
#include <memory>
#include <span>

namespace GameMain
{
class GameEntity;
class IGameEntity;

// Places come from the server, and blows carry people on: bodies may meet. Those are drawn a little aside, and so is who fights between the eye and the
// player, who himself never is. The server isn't told; blows and fingers meet them where they are drawn.
void LeaveElbowRoom(std::span<const std::unique_ptr<GameEntity>> all, const IGameEntity& main, float dt);
}
