#include "Pages.h"
#include "assets/Template.h"
#include "model/GameEventToUI.h"
#include "scenes/BootDialog.h"
#include "scenes/PanelLoading.h"

using namespace GameMain;

void BuildDownload(Ref<Object> page)
{
    OpenScreen<BootDialog>(page)->Show(
        "Additional patches are being downloaded.<br><b>Download size: 0.6 MB</b><br>Do you want to continue?<br>",
        [] {}, [] {});
}

void BuildMapLoading(Ref<Object> page)
{
    OpenGameData();
    CreateShared<GameEventToUI>();
    OpenScreen<PanelLoading>(page)->Host()->SetActive(true);
}
