#pragma once
#include "core/Enumerations.h"
#include "tables/TableRow.h"

namespace GameMain::MetaData
{
ENUMERATION(EnumMobRank, uint8_t, PAWN, S_PAWN, KNIGHT, S_KNIGHT, BOSS, KING)

// A monster, person or object that the server can announce. A race without a row belongs to players.
struct MobData final : TableRow<MobData>
{
    COLUMN(int32_t, Id)                  // the race
    COLUMN(std::string_view, LocaleName) // not used: LocaleMob has the name
    COLUMN(uint8_t, Rank, EnumMobRank)
    COLUMN(uint8_t, Type, EnumActorType)
    COLUMN(uint8_t, BattleType) // not used
    COLUMN(int16_t, Level)
    COLUMN(EnumMobClickEvent, OnClick)
    COLUMN(EnumMobAiFlag, AIFlag)
    COLUMN(EnumMobImmuneFlag, ImmuneFlag)
    COLUMN(std::vector<EnumMobRaceFlag>, RaceFlag) // one bit each
    COLUMN(glm::vec4, VariantColor)                // tint of the model
    KEY(Key_Id, Id)
    INDEX(Index_Id, Id)

    int16_t GetLevel() const { return Level; }
    EnumMobRank GetRank() const { return EnumMobRank(Rank); }
    bool IsAgressive() const { return AIFlag & AIFLAG_AGGRESSIVE; }
};

// The files of a race: its bodies and motions.
struct RaceList final : TableRow<RaceList>
{
    COLUMN(int32_t, RaceId)
    COLUMN(std::string_view, Path) // below "RaceData/", without extension
    KEY(Key_Id, RaceId)
    INDEX(Index_Id, RaceId)
};
}
