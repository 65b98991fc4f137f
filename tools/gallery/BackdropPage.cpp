#include "Pages.h"
#include "drawing/World.h"
#include "scenes/CharacterStage.h"

using namespace GameMain;

void BuildLoginBackdrop(Ref<Object> page)
{
    World::SmoothEdges = true;
    page->Add<Backdrop>()->Show(Assets::LoadNow<Template>("Backdrop/Login.xml"));
}

void BuildCharactersBackdrop(Ref<Object> page)
{
    World::SmoothEdges = true;
    const Ref<CharacterStage> stage = page->Add<CharacterStage>();
    const EnumRace races[] = {MAIN_RACE_WARRIOR_M, MAIN_RACE_SHAMAN_W, MAIN_RACE_ASSASSIN_W, MAIN_RACE_SURA_M};
    for (size_t slot = 0; slot < std::size(races); ++slot) stage->Show(slot, races[slot]);
}
