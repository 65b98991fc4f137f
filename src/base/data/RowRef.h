#pragma once
#include "core/Namespaces.h"
#include "tables/TableRow.h"

namespace GameMain::MetaData
{
std::string WriteId(TableId id);
TableId ReadId(std::string_view text); // an empty ID if the text isn't valid

// A reference to a row, kept as text and looked up on use: `ItemDataRef sword(row); sword.Get()->Size`. Valid while the
// database stays loaded.
template<class T> struct RowRef
{
    RowRef() = default;
    explicit RowRef(const T& row) : Id(WriteId(row.EntityId())) {}

    const T* Get() const { return T::GetEntity(ReadId(Id)); } // null if there is no such row
    static TableId TargetMetaId() { return T::MetaId(); }

    std::string Id;
};

// Declares the reference type of each table, such as ItemDataRef.
#define ROW_REF(Table)                                                                                                 \
    struct Table;                                                                                                      \
    using Table##Ref = RowRef<Table>;
ROW_REF(ItemData)
ROW_REF(ItemLimit)
ROW_REF(ItemApply)
ROW_REF(ItemValue)
ROW_REF(ItemSocket)
ROW_REF(ItemAttr)
ROW_REF(SkillData)
ROW_REF(SkillCondition)
ROW_REF(SkillRequireStat)
ROW_REF(SkillAffectData)
ROW_REF(SkillAffectDataNew)
ROW_REF(SkillGrade)
ROW_REF(MobData)
ROW_REF(RaceList)
ROW_REF(AtlasInfo)
ROW_REF(AtlasConfig)
ROW_REF(GuildBuilding)
ROW_REF(Collection)
ROW_REF(CollectionItem)
ROW_REF(CollectionRewardBuff)
ROW_REF(Localization)
ROW_REF(Locale)
ROW_REF(LocaleGame)
ROW_REF(LocaleSystem)
ROW_REF(LocaleInterface)
ROW_REF(LocaleMob)
ROW_REF(LocaleItem)
ROW_REF(LocaleQuest)
ROW_REF(LocaleSkill)
#undef ROW_REF
}
