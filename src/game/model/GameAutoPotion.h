#pragma once
#include <algorithm>
#include <cstdint>
#include <map>

namespace GameMain
{
// Which potions the game drinks by itself for the character that is being played, and when. Thresholds are percent of the
// most that it can have.
struct GameAutoPotionSetting
{
    static inline bool IsAutoPotionEnable = false;                                           // potions at all
    static inline bool IsAutoPotionHP = false, IsAutoPotionMP = false;                       // those that help at once
    static inline int32_t AutoPotionHPPercent = 50, AutoPotionMPPercent = 50;                //
    static inline bool IsAutoPotionWaterEnable = false, IsAutoPotionDewEnable = false;       // keep the chosen ones working
    static inline bool IsAutoPotionWaterHPEnable = false, IsAutoPotionWaterMPEnable = false; // those that help for a while
    static inline bool IsAutoPotionWaterHPEnable50804 = false, IsAutoPotionWaterHPEnable50816 = false;
    static inline bool IsAutoPotionWaterMPEnable50803 = false, IsAutoPotionWaterMPEnable50815 = false;
    static inline int32_t AutoPotionWaterHPPercent = 50, AutoPotionWaterMPPercent = 50;
    static inline int32_t AutoPotionWaterHPTimePercent = 5, AutoPotionWaterMPTimePercent = 5; // tenths of a second between two
    static inline std::map<int32_t, bool> AutoPotionItemWaterDict, AutoPotionItemDewDict;     // by item
};

struct GameAutoPotion
{
    static constexpr int32_t ArrWaters[] = {50802, 50813, 50814, 50817, 50818, 50819, 50820, 50801};
    static constexpr int32_t ArrDews[] = {50821, 50822, 50823, 50824, 50825, 50826};
    static constexpr int32_t ArrWatersAll[] = {50802, 50813, 50814, 50815, 50816, 50817, 50818, 50819, 50820, 50801, 50803, 50804};

    static bool IsWaterOrDew(uint32_t item)
    { return std::ranges::find(ArrWatersAll, int32_t(item)) != std::end(ArrWatersAll) || std::ranges::find(ArrDews, int32_t(item)) != std::end(ArrDews); }
};
}
