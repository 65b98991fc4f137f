#include "Pages.h"
#include "assets/Template.h"
#include "drawing/Backdrop.h"
#include "drawing/World.h"

using namespace GameMain;

void BuildLoginBackdrop(Ref<Object> page)
{
    OpenGameData();
    World::SmoothEdges = true;
    page->Add<Backdrop>()->Show(Assets::LoadNow<Template>("Backdrop/Login.xml"));
}
