#include "screens/crafts/PanelPetSetting.h"
#include "ui/Clicks.h"

namespace GameMain
{
void PanelPetSetting::Created()
{
    SetClickActions(*_buttonSave, *this, {[this] { Save(); }});
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
}

void PanelPetSetting::Activated()
{
    GamePet::LoadSetting();
    const GamePetSetting& setting = GamePet::Setting;
    (setting.IsEnable ? _toggleOn : _toggleOff)->SetQuiet(true);
    GetAccessToggles().at(size_t(setting.AccessType))->SetQuiet(true);
    VisitKinds(*this, setting, [](Toggle& toggle, bool isPickedUp) { toggle.SetQuiet(isPickedUp); });
}

void PanelPetSetting::Save()
{
    GamePetSetting setting;
    setting.IsEnable = _toggleOn->On();
    const auto accessToggles = GetAccessToggles();
    for (size_t type = 0; type < accessToggles.size(); ++type)
        if (accessToggles[type]->On()) setting.AccessType = int32_t(type);
    VisitKinds(*this, setting, [](const Toggle& toggle, bool& isPickedUp) { isPickedUp = toggle.On(); });
    GamePet::SaveSetting(setting);
    Host()->SetActive(false);
}
}
