#pragma once
#include "app/Components.h"
#include "assets/Scenes.h"
#include "entities/CharacterManager.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"
#include "world/MapManager.h"

namespace GameMain::Testing
{
// Loads a map as the client does.
struct MapTest : Platform::Testing::SceneTest
{
    explicit MapTest(const std::string& map)
    {
        Platform::RegisterWidgets();
        RegisterAppComponents();
        Platform::Assets::Init();
        CharacterManager::Create(people);
        MapManager::Create(maps);
        maps.Create();
        Platform::Testing::WaitFor(
            Platform::Scenes::Load(fmt::format("{0}/{0}.scene", map), Platform::SceneMode::Additive));
        Platform::Testing::Frames(1);
    }
    CharacterManager people;
    MapManager maps;
};
}
