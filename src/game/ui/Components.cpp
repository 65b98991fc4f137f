#include "ui/Components.h"
#include "ui/PanelModal.h"

namespace GameMain
{
void RegisterDialogs() { RegisterComponent<PanelModal>("PanelModal"); }
}
