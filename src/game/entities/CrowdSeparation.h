#pragma once
#include <memory>
#include <span>

namespace GameMain
{
class GameEntity;
class IGameEntity;

// Draws overlapping characters a little apart. They can overlap because positions come from the server and hits push
// characters. Also moves fighters aside who hide the player from the camera. The player is never moved. The server
// isn't told; hits and taps use the drawn positions. `elapsed` is in seconds.
void SeparateCrowd(std::span<const std::unique_ptr<GameEntity>> entities, const IGameEntity& player, float elapsed);
}
