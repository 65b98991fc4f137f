#include "Pages.h"
#include "assets/Template.h"
#include "locale/TR.h"
#include "ui/PanelModal.h"

using namespace GameMain;

void BuildModal(Ref<Object> page)
{
    OpenGameData();
    BuildLoginBackdrop(page);
    OpenScreen<PanelModal>(page)->Choice("There is no connection to the server. Please check your network and try again.", {}, TR::LocalizeInterface("OK"), {},
                                         TR::LocalizeInterface("CANCEL"), true);
}
