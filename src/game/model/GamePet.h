#pragma once
#include "model/CharacterPreferences.h"

namespace GameMain
{
// What a pet picks up for the player.
struct GamePetSetting
{
    bool IsEnable = true;
    int32_t AccessType = 0; // whose items: 0 anybody's, 1 the player's and the party's, 2 the player's only
    bool IsGold = true, IsWeapon = true, IsArmor = true, IsMaterial = true, IsFish = true, IsSkillBook = true, IsArrow = true, IsOther = true;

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
    static inline GamePetSetting Setting; // of the character that is being played

    static void LoadSetting()
    {
        CharacterPreferences::Load(Prefix, Setting);
        CheckAccess(Setting);
    }
    static void ResetSetting() { Setting = {}; } // stores nothing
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
