#pragma once
#include "app/Components.h"
#include "assets/Scenes.h"
#include "entities/CharacterManager.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"
#include "world/MapManager.h"

namespace GameMain::Testing
{
// Loads a map as the client does. Positions on maps are x, y in units from the corner; in the scene they are at -x,
// height, y, see ToScene().
struct MapTest : Platform::Testing::SceneTest
{
    explicit MapTest(const std::string& map)
    {
        Platform::RegisterWidgets();
        RegisterAppComponents();
        Platform::Assets::Init();
        CharacterManager::Create(characters);
        MapManager::Create(maps);
        maps.Create();
        Platform::Testing::WaitFor(
            Platform::Scenes::Load(fmt::format("{0}/{0}.scene", map), Platform::SceneMode::Additive));
        Platform::Testing::Frames(1);
    }
    float HeightAt(glm::vec2 position) const { return maps.GetHeight(-position.x, position.y); }
    // Tells whether a wall, a building or deep water blocks the position.
    bool IsBlocked(glm::vec2 position) const { return maps.IsPhysicalCollision({-position.x, 0, position.y}); }

    CharacterManager characters;
    MapManager maps;
};
}
