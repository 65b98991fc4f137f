#include "Pages.h"
#include "drawing/World.h"
#include "scenes/CharacterStage.h"

using namespace GameMain;

void BuildLoginBackdrop(Ref<Object> page)
{
    OpenGameData();
    World::SmoothEdges = true;
    page->Add<Backdrop>()->Show(Assets::LoadNow<Template>("Backdrop/Login.xml"));
}

void BuildCharactersBackdrop(Ref<Object> page)
{
    World::SmoothEdges = true;
    const Ref<CharacterStage> stage = page->Add<CharacterStage>();
    const Outfit heroes[] = {
        {MAIN_RACE_WARRIOR_M, 11210, 0, 0, 1}, {MAIN_RACE_SHAMAN_W, 11800, 1}, {MAIN_RACE_ASSASSIN_W, 11400, 2}, {MAIN_RACE_SURA_M, 11600, 3}};
    for (size_t slot = 0; slot < std::size(heroes); ++slot) stage->Show(slot, heroes[slot]);
}
