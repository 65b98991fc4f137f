#pragma once
#include <cstdint>
#include <map>

namespace GameMain
{
// Settings for drinking potions automatically. Thresholds are percentages of the character's maximum.
struct GameAutoPotionSetting
{
    bool IsAutoPotionEnable = false;                     // master switch
    bool IsAutoPotionHP = false, IsAutoPotionMP = false; // potions with an instant effect
    int32_t AutoPotionHPPercent = 50, AutoPotionMPPercent = 50;

    bool IsAutoPotionWaterEnable = false, IsAutoPotionDewEnable = false; // drink the selected ones again when they end
    std::map<int32_t, bool> AutoPotionItemWaterDict{}, AutoPotionItemDewDict{};

    bool IsAutoPotionWaterHPEnable = false, IsAutoPotionWaterMPEnable = false; // waters that restore over time
    bool IsAutoPotionWaterHPEnable50804 = false, IsAutoPotionWaterHPEnable50816 = false;
    bool IsAutoPotionWaterMPEnable50803 = false, IsAutoPotionWaterMPEnable50815 = false;
    int32_t AutoPotionWaterHPPercent = 50, AutoPotionWaterMPPercent = 50;
    // Tenths of a second between two of them.
    int32_t AutoPotionWaterHPTimePercent = 5, AutoPotionWaterMPTimePercent = 5;

    static void Fields(auto& self, auto&& setting) // all but the selected items
    {
        setting("_Enable", self.IsAutoPotionEnable);
        setting("_AutoPotionHP", self.IsAutoPotionHP);
        setting("_AutoPotionMP", self.IsAutoPotionMP);
        setting("_AutoPotionHPPercent", self.AutoPotionHPPercent);
        setting("_AutoPotionMPPercent", self.AutoPotionMPPercent);
        setting("_Water_Enable", self.IsAutoPotionWaterEnable);
        setting("_Dew_Enable", self.IsAutoPotionDewEnable);
        setting("_AutoPotionWaterHPEnable", self.IsAutoPotionWaterHPEnable);
        setting("_AutoPotionWaterMPEnable", self.IsAutoPotionWaterMPEnable);
        setting("_AutoPotionWaterHPEnable50804", self.IsAutoPotionWaterHPEnable50804);
        setting("_AutoPotionWaterHPEnable50816", self.IsAutoPotionWaterHPEnable50816);
        setting("_AutoPotionWaterMPEnable50803", self.IsAutoPotionWaterMPEnable50803);
        setting("_AutoPotionWaterMPEnable50815", self.IsAutoPotionWaterMPEnable50815);
        setting("_AutoPotionWaterHPPercent", self.AutoPotionWaterHPPercent);
        setting("_AutoPotionWaterMPPercent", self.AutoPotionWaterMPPercent);
        setting("_AutoPotionWaterHPTimePercent", self.AutoPotionWaterHPTimePercent);
        setting("_AutoPotionWaterMPTimePercent", self.AutoPotionWaterMPTimePercent);
    }
};

class GameAutoPotion
{
public:
    // Items that the player can select one by one, and all waters, including the four that restore HP or SP over time.
    static constexpr int32_t ArrWaters[] = {50802, 50813, 50814, 50817, 50818, 50819, 50820, 50801};
    static constexpr int32_t ArrDews[] = {50821, 50822, 50823, 50824, 50825, 50826};
    static constexpr int32_t ArrWatersAll[] = {50802, 50813, 50814, 50815, 50816, 50817,
                                               50818, 50819, 50820, 50801, 50803, 50804};

    static inline GameAutoPotionSetting Setting; // of the current character

    static bool IsWaterOrDew(uint32_t item);
    static void LoadSetting();
    static void SaveSetting(const GameAutoPotionSetting& setting); // only stores it; call LoadSetting() to apply it
    static void ResetSetting() { Setting.IsAutoPotionEnable = false; }
};
}
