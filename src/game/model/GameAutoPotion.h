#pragma once
#include <cstdint>
#include <map>

namespace GameMain
{
// Settings for drinking potions automatically. There are three kinds: potions with an instant effect, waters and dews
// that strengthen the character for a while, and waters that restore HP or SP (here called MP) over time. Thresholds
// are percentages of the character's maximum.
struct GameAutoPotionSetting
{
    bool IsAutoPotionEnable = false; // switches instant potions, and waters that restore over time

    bool IsAutoPotionHP = false, IsAutoPotionMP = false; // instant potions
    int32_t AutoPotionHPPercent = 50, AutoPotionMPPercent = 50;

    // Drinks the selected waters and dews again when their effect ends.
    bool IsAutoPotionWaterEnable = false, IsAutoPotionDewEnable = false;
    std::map<int32_t, bool> AutoPotionItemWaterDict{}, AutoPotionItemDewDict{}; // by item ID; true = selected

    // Waters that restore over time. The number in a name is the item ID.
    bool IsAutoPotionWaterHPEnable = false, IsAutoPotionWaterMPEnable = false;
    bool IsAutoPotionWaterHPEnable50804 = false, IsAutoPotionWaterHPEnable50816 = false;
    bool IsAutoPotionWaterMPEnable50803 = false, IsAutoPotionWaterMPEnable50815 = false;
    int32_t AutoPotionWaterHPPercent = 50, AutoPotionWaterMPPercent = 50;
    // Tenths of a second between two such waters, despite the name.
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
    // IDs of the waters and dews that the player can select one by one, and of all waters, including the four that
    // restore HP or SP over time.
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
