#include "screens/crafts/PanelPetSetting.h"
#include "ui/Clicks.h"

namespace GameMain
{
void PanelPetSetting::Created()
{
    SetClicks(*_buttonSave, *this, {[this] { Save(); }});
    SetClicks(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
}

void PanelPetSetting::Activated()
{
    GamePet::LoadSetting();
    const GamePetSetting& setting = GamePet::Setting;
    (setting.IsEnable ? _toggleOn : _toggleOff)->SetQuiet(true);
    const Ref<Toggle> access[] = {_toggleAll, _toggleMyAndParty, _toggleMy};
    if (setting.AccessType >= 0 && size_t(setting.AccessType) < std::size(access))
        access[setting.AccessType]->SetQuiet(true);
    EachKind(*this, setting, [](Toggle& toggle, bool isPicked) { toggle.SetQuiet(isPicked); });
}

void PanelPetSetting::Save()
{
    GamePetSetting setting;
    setting.IsEnable = _toggleOn->On();
    setting.AccessType = _toggleMy->On() ? 2 : _toggleMyAndParty->On() ? 1 : 0;
    EachKind(*this, setting, [](const Toggle& toggle, bool& isPicked) { isPicked = toggle.On(); });
    GamePet::SaveSetting(setting);
    Host()->SetActive(false);
}
}
