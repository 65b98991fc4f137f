#pragma once
#include "model/CharacterPreferences.h"

namespace GameMain
{
// Settings for what a pet picks up.
struct GamePetSetting
{
    bool IsEnable = true;
    // Whose items: 0 all, 1 own and party, 2 own; so far 0 and 1 both mean own and unowned items.
    int32_t AccessType = 0;
    bool IsGold = true, IsWeapon = true, IsArmor = true, IsMaterial = true, IsFish = true, IsSkillBook = true,
         IsArrow = true, IsOther = true;

    static void Fields(auto& self, auto&& setting)
    {
        setting("_Enable", self.IsEnable);
        setting("_AccessType", self.AccessType);
        setting("_Gold", self.IsGold);
        setting("_Weapon", self.IsWeapon);
        setting("_Armor", self.IsArmor);
        setting("_Material", self.IsMaterial);
        setting("_Fish", self.IsFish);
        setting("_SkillBook", self.IsSkillBook);
        setting("_Arrow", self.IsArrow);
        setting("_Other", self.IsOther);
    }
};

class GamePet
{
public:
    static inline GamePetSetting Setting; // of the current character

    static void LoadSetting()
    {
        CharacterPreferences::Load(Prefix, Setting);
        CheckAccess(Setting);
    }
    static void ResetSetting() { Setting = {}; } // keeps the stored settings
    static void SaveSetting(GamePetSetting setting)
    {
        CheckAccess(setting);
        if (CharacterPreferences::Save(Prefix, setting)) Setting = setting;
    }
    static void SaveSetting(bool isEnable)
    {
        LoadSetting();
        GamePetSetting changed = Setting;
        changed.IsEnable = isEnable;
        SaveSetting(changed);
    }

private:
    static constexpr std::string_view Prefix = "PetSetting_";
    static void CheckAccess(GamePetSetting& setting)
    {
        if (setting.AccessType < 0 || setting.AccessType > 2) setting.AccessType = 0;
    }
};
}
