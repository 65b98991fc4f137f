#pragma once
#include "model/GamePet.h"
#include "ui/Button.h"
#include "ui/Toggle.h"

namespace GameMain
{
// Settings of the pet that collects loot: which kinds of items, and whose.
class PanelPetSetting final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PanelPetSetting";

    void Created() override;
    void Activated() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Work/On", _toggleOn);
        bind("Window/Work/Off", _toggleOff);
        bind("Window/Access/All", _toggleAll);
        bind("Window/Access/MyAndParty", _toggleMyAndParty);
        bind("Window/Access/My", _toggleMy);
        bind("Window/Kinds/Gold/Toggle", _toggleGold);
        bind("Window/Kinds/Weapon/Toggle", _toggleWeapon);
        bind("Window/Kinds/Armor/Toggle", _toggleArmor);
        bind("Window/Kinds/Material/Toggle", _toggleMaterial);
        bind("Window/Kinds/Fish/Toggle", _toggleFish);
        bind("Window/Kinds/SkillBook/Toggle", _toggleSkillBook);
        bind("Window/Kinds/Arrow/Toggle", _toggleArrow);
        bind("Window/Kinds/Other/Toggle", _toggleOther);
        bind("Window/Buttons/ButtonSave", _buttonSave);
        bind("Window/Buttons/ButtonClose", _buttonClose);
    }

private:
    // Calls visit(toggle, value) for each kind of item.
    static void VisitKinds(auto&& panel, auto&& setting, auto&& visit)
    {
        visit(*panel._toggleGold, setting.IsGold);
        visit(*panel._toggleWeapon, setting.IsWeapon);
        visit(*panel._toggleArmor, setting.IsArmor);
        visit(*panel._toggleMaterial, setting.IsMaterial);
        visit(*panel._toggleFish, setting.IsFish);
        visit(*panel._toggleSkillBook, setting.IsSkillBook);
        visit(*panel._toggleArrow, setting.IsArrow);
        visit(*panel._toggleOther, setting.IsOther);
    }
    std::array<Ref<Toggle>, 3> GetAccessToggles() const // by GamePetSetting::AccessType
    {
        return {_toggleAll, _toggleMyAndParty, _toggleMy};
    }
    void Save();

    Ref<Toggle> _toggleOn, _toggleOff, _toggleAll, _toggleMyAndParty, _toggleMy;
    Ref<Toggle> _toggleGold, _toggleWeapon, _toggleArmor, _toggleMaterial, _toggleFish, _toggleSkillBook, _toggleArrow,
        _toggleOther;
    Ref<Button> _buttonSave, _buttonClose;
};
}
