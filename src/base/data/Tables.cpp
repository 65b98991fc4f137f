#include "data/Tables.h"
#include "data/CollectionTables.h"
#include "data/ItemData.h"
#include "data/ItemTables.h"
#include "data/MobTables.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "data/TextTables.h"
#include "data/WorldTables.h"
#include <fmt/format.h>

namespace GameMain::MetaData
{
std::string TextsAddress(std::string_view languageCode)
{
    const std::string_view base = DatabaseAddress.substr(0, DatabaseAddress.rfind('.'));
    return fmt::format("{}_Locale_{}{}", base, languageCode, DatabaseAddress.substr(base.size()));
}

void RegisterTables()
{
    // The tables of texts have fixed IDs in the database. The IDs of all others follow from their names.
#define TABLE(Table, ...) TableDatabase::Register<Table>(#Table __VA_OPT__(, {__VA_ARGS__}))
    TABLE(ItemData);
    TABLE(ItemLimit);
    TABLE(ItemApply);
    TABLE(ItemValue);
    TABLE(ItemSocket);
    TABLE(SkillData);
    TABLE(SkillCondition);
    TABLE(SkillRequireStat);
    TABLE(SkillAffectData);
    TABLE(SkillAffectDataNew);
    TABLE(SkillGrade);
    TABLE(AtlasInfo);
    TABLE(MobData);
    TABLE(Localization, 0x4c9150de3ce23d90, 0x23abb05faa9c5aad);
    TABLE(Locale, 0x4a6254cfe9c14353, 0x4b0060160c0103bd);
    TABLE(LocaleGame, 0x4a525780a9646ee5, 0x31d73e8f9d4ad590);
    TABLE(LocaleSystem, 0x45a87e0471c21b1b, 0x4f17e756b65aa4b6);
    TABLE(LocaleInterface, 0x4d29017f91006f56, 0xa62aa3d74f1bb589);
    TABLE(LocaleMob, 0x45fcd8c8994f25f0, 0x506a615d735cce8e);
    TABLE(LocaleItem, 0x4eb1c958e1c64d89, 0xd6c9cb1443728b82);
    TABLE(LocaleQuest, 0x498773c52742a1fd, 0xd3dee6dc2cd6e7a3);
    TABLE(LocaleSkill, 0x49b4a69027697571, 0x90e599d29cbf50af);
    TABLE(RaceList);
    TABLE(GuildBuilding);
    TABLE(AtlasConfig);
    TABLE(ItemAttr);
    TABLE(Collection);
    TABLE(CollectionItem);
    TABLE(CollectionRewardBuff);
#undef TABLE
}
}
