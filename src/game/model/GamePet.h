#pragma once
#include "model/CharacterPreferences.h"

namespace GameMain
{
// Settings for what the player's pet picks up.
struct GamePetSetting
{
    static constexpr int32_t OnlyOwnItems = 2;

    bool IsEnable = true;
    // Picks up the items of: 0 everybody, 1 the party, 2 only the player. So far 0 and 1 both mean the player's own and
    // unowned items.
    int32_t AccessType = 0;
    // Kinds of items.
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
        ResetInvalidAccessType(Setting);
    }
    static void ResetSetting() { Setting = {}; } // keeps the stored settings
    static void SaveSetting(GamePetSetting setting)
    {
        ResetInvalidAccessType(setting);
        if (CharacterPreferences::Save(Prefix, setting)) Setting = setting;
    }
    static void SaveSetting(bool isEnable) // keeps the other values
    {
        LoadSetting();
        GamePetSetting changed = Setting;
        changed.IsEnable = isEnable;
        SaveSetting(changed);
    }

private:
    static constexpr std::string_view Prefix = "PetSetting_";
    static void ResetInvalidAccessType(GamePetSetting& setting)
    {
        if (setting.AccessType < 0 || setting.AccessType > GamePetSetting::OnlyOwnItems) setting.AccessType = 0;
    }
};
}
