#include "core/GameTypes.h"
#include "core/EncodingHelper.h"
#include "core/TextExtensions.h"
#include "core/TextTag.h"
#include "testing/Testing.h"

using namespace VuriZaz;

TEST(GameTypes, RacesPotionsAndBonusesAreClassified)
{
    const struct
    {
        EnumRace race;
        EnumJob job;
        EnumSex sex;
    } races[] = {
        {MAIN_RACE_WARRIOR_M, JOB_WARRIOR, EnumSex::Male},   {MAIN_RACE_ASSASSIN_W, JOB_ASSASSIN, EnumSex::Female},
        {MAIN_RACE_SURA_M, JOB_SURA, EnumSex::Male},         {MAIN_RACE_SHAMAN_W, JOB_SHAMAN, EnumSex::Female},
        {MAIN_RACE_WARRIOR_W, JOB_WARRIOR, EnumSex::Female}, {MAIN_RACE_ASSASSIN_M, JOB_ASSASSIN, EnumSex::Male},
        {MAIN_RACE_SURA_W, JOB_SURA, EnumSex::Female},       {MAIN_RACE_SHAMAN_M, JOB_SHAMAN, EnumSex::Male},
        {MAIN_RACE_WOLFMAN_M, JOB_WOLFMAN, EnumSex::Male},   {MAIN_RACE_MAX_NUM, JOB_ASSASSIN, EnumSex::Female},
    };
    // MAIN_RACE_MAX_NUM isn't a race; its row only shows that such numbers are safe.
    for (const auto& row : races)
    {
        EXPECT_EQ(RaceToJob(row.race), row.job) << row.race;
        EXPECT_EQ(RaceToSex(row.race), row.sex) << row.race;
    }

    for (const uint32_t id : {72723u, 72726u, 76021u, 79012u})
        EXPECT_TRUE(IsAutoPotionHp(id) && !IsAutoPotionSp(id)) << id;
    for (const uint32_t id : {72727u, 72730u, 76004u, 76005u, 79013u})
        EXPECT_TRUE(IsAutoPotionSp(id) && !IsAutoPotionHp(id)) << id;
    for (const uint32_t id : {72722u, 72731u, 76003u, 76006u})
        EXPECT_FALSE(IsAutoPotion(id)) << id;

    EXPECT_EQ(GetPointType(APPLY_MALL_ATTBONUS), POINT_ATT_BONUS);
    // Despite their names, UNUSED6 to UNUSED9 are the resistances to the first four classes.
    EXPECT_EQ(GetPointType(APPLY_RESIST_SHAMAN), POINT_ATTBONUS_UNUSED9);
    EXPECT_EQ(GetPointType(APPLY_DEF_GRADE + 1), POINT_MAX_NUM) << "later bonuses raise no point";
}

TEST(GameTypes, AccessoriesHaveTheirJewel)
{
    const struct
    {
        uint32_t id;
        uint8_t subType;
        uint32_t jewel; // 0 = none
    } rows[] = {
        // Each jewel from 50623 on belongs to 20 IDs in a row, apart from the exceptions in GameTypes.cpp.
        {14420, ARMOR_WRIST, 50634}, {16225, ARMOR_NECK, 50634}, {17579, ARMOR_EAR, 50639},
        {14100, ARMOR_WRIST, 50628}, {16215, ARMOR_NECK, 50625}, {14500, ARMOR_NECK, 0},
        {17500, ARMOR_EAR, 50635},   {14510, ARMOR_WRIST, 0},    {14509, ARMOR_WRIST, 50635},
        {14350, ARMOR_WRIST, 50632}, {16210, ARMOR_BODY, 50625}, {0, ARMOR_BODY, 50623}, // other subtypes count from 0
    };
    for (const auto& row : rows)
        EXPECT_EQ(GetAccessoryMaterialId(row.id, row.subType), row.jewel) << row.id;
}

TEST(GameTypes, MoneyIsGrouped)
{
    EXPECT_EQ(ToMoneyStr(0), "0");
    EXPECT_EQ(ToMoneyStr(999), "999");
    EXPECT_EQ(ToMoneyStr(1000u), "1.000");
    EXPECT_EQ(ToStatStr(2345678), "2.345.678");
    EXPECT_EQ(ToStatStr(-1500), "-1.500");
    EXPECT_EQ(ToMoneyStr(INT64_MIN), "-9.223.372.036.854.775.808");
    EXPECT_EQ(ToMoneyStr(UINT64_MAX), "18.446.744.073.709.551.615");
}

TEST(TextTags, MarkupIsRemovedFromVisibleText)
{
    const struct
    {
        std::string_view text, visible;
    } rows[] = {
        {"|cffff0000|H1|hSword|r says hi", "Sword says hi"},
        {"a||b", "a|b"},
        {"|Hx", ""},
        {"|cff", "|cff"},
        {"|c<color=x", "|c<color=x"}, // not a colour, so it stays plain text
        {"tail|", "tail|"},
    };
    for (const auto& row : rows)
        EXPECT_EQ(GetTextTagOutputString(row.text), row.visible);
    EXPECT_EQ(GetTextTag("|cff00FF7fx").color, "ff00FF7f");

    const struct
    {
        std::string_view text;
        size_t start, end; // results of the two functions, see TextTag.h; not a range: each row is meant for one
    } links[] = {{"|", 0, 0},        {"||", 1, 1},     {"r|", 2, 0},   {"r||c", 1, 0}, {"r|c", 3, 0},
                 {"r|a|cffx", 5, 0}, {"|cff|r", 0, 5}, {"|cff", 0, 0}, {"ab", 0, 0}};
    for (const auto& link : links)
    {
        EXPECT_EQ(FindColorTagStartPosition(link.text), link.start) << link.text;
        EXPECT_EQ(FindColorTagEndPosition(link.text), link.end) << link.text;
    }
}

TEST(EncodingHelpers, HelpersRepairTextsReadAsLatin1)
{
    EXPECT_EQ(EncodingHelper::ConvertToWindows1250(FromLatin1("\xA3\xF3\x64\x9F")), "Łódź");
    EXPECT_EQ(EncodingHelper::ConvertToWindows1254(FromLatin1("\xDEi\xFEli")), "Şişli");
    EXPECT_EQ(EncodingHelper::ConvertToISO_8859_7(FromLatin1("\xC1\xE8\xDE\xED\xE1")), "Αθήνα");
    Platform::Testing::CapturedLog log;
    const std::string longest = FromLatin1(std::string(EncodingHelper::MaxTextBytes, '\xFE'));
    EXPECT_NE(EncodingHelper::ConvertToWindows1254(longest), longest);
    const std::string tooLong = longest + "þ";
    EXPECT_EQ(EncodingHelper::ConvertToWindows1254(tooLong), tooLong);
    EXPECT_EQ(log.Take().size(), 1u) << "a text that is too long is reported";
}

TEST(TextExtensions, LinesBreakAfterWords)
{
    EXPECT_EQ(InsertBreaks("one two six", 3), "one<br>two<br>six");
    EXPECT_EQ(InsertBreaks("  one two", 4), "one two") << "leading spaces are removed, words aren't split";
    EXPECT_EQ(InsertBreaks("łłł ł", 3), "łłł<br>ł") << "characters count, not bytes";
    EXPECT_EQ(InsertBreaks(" a b", 0), " a b");
    EXPECT_EQ(Reverse("añ€😀"), "😀€ña");
    EXPECT_TRUE(IsArabic(U'ش') && IsArabic(0xFEFC) && !IsArabic(0xFEFD) && !IsArabic('a'));
}
