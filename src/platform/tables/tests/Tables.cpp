#include "tables/TableRow.h"
#include "tables/TableText.h"
#include "testing/FuzzInputs.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;

namespace
{
ENUMERATION(Kind, uint8_t, NONE, SWORD, BOW)
ENUMERATION(Bits, int32_t, ONE = 1, TWO = 2, FOUR = 4)

struct Ware final : TableRow<Ware>
{
    COLUMN(int32_t, Id)
    COLUMN(Kind, What)
    COLUMN(uint8_t, Size, Kind)
    COLUMN(int64_t, Price)
    COLUMN(Bits, Flags)
    COLUMN(bool, Sold)
    COLUMN(std::string_view, Name)
    COLUMN(std::vector<Bits>, Marks)
    COLUMN(glm::vec4, Tint)
    COLUMN(Platform::Relation<Ware>, Next)
    KEY(KeyId, Id)
    SHARED_KEY(KeySize, Size)
    DOUBLE_KEY(KeyBoth, Size, What)
    INDEX(IndexSize, Size)
};

// The same table in an older version of the program.
struct OldWare final : TableRow<OldWare>
{
    COLUMN(int32_t, Id)
};

struct Words final : TableRow<Words> // localized texts
{
    static constexpr std::array<std::string_view, 3> Languages{"en", "de", "fr"};
    mutable std::string_view LocalizedValue;
};

using Texts = std::map<std::string, std::string, std::less<>>;

// The text files of a small database, by table.
const Texts Shop{{"Ware",
                  "name,Id,What,Size,Price,Flags,Sold,Name,Marks,Tint,Next\n"
                  "sabre,7,SWORD,BOW,-5000000000,ONE|FOUR,TRUE,\"A \"\"fine\"\"\nsabre, used\",TWO|FOUR,#FF00FF33,bow\n"
                  "bow,3,BOW,1,12,0,FALSE,,,,\n"
                  "club,9,99,1,,,,,,,\n"},
                 {"Words", "name,en,de\nYES,Yes,Ja\nNO,No,\n"}};

struct Tables : testing::Test
{
    void SetUp() override
    {
        TableDatabase::Register<Ware>("Ware");
        TableDatabase::Register<Words>("Words");
    }
    void TearDown() override
    {
        TableDatabase::Unload();
        TableDatabase::SetLocaleLoader({});
    }
    void Load(const Texts& texts) // compiles these tables and loads the result
    {
        compiled = CompileTables(texts);
        EXPECT_THAT(compiled.errors, ElementsAre());
        EXPECT_EQ(TableDatabase::Load(compiled.database), std::nullopt);
    }
    CompiledTables compiled;
    CapturedLog log;
};

std::string Ids(std::span<const Ware* const> rows)
{
    std::string ids;
    for (const Ware* row : rows)
        ids += std::to_string(row->Id) + " ";
    return ids;
}
}

TEST_F(Tables, RowsHaveTheValuesOfTextTables)
{
    Load(Shop);
    ASSERT_EQ(Ware::CountEntities(), 3);
    const Ware& sabre = *Ware::GetEntity(0);
    EXPECT_EQ(sabre.name, "sabre");
    EXPECT_EQ(sabre.Id, 7);
    EXPECT_EQ(sabre.What, Kind::SWORD);
    EXPECT_EQ(sabre.Size, 2); // written as BOW, a member of Kind
    EXPECT_EQ(sabre.Price, -5000000000);
    EXPECT_EQ(int(sabre.Flags), 5);
    EXPECT_TRUE(sabre.Sold);
    EXPECT_EQ(sabre.Name, "A \"fine\"\nsabre, used");
    EXPECT_THAT(sabre.Marks, ElementsAre(Bits::TWO, Bits::FOUR));
    EXPECT_EQ(sabre.Tint, glm::vec4(1, 0, 1, 0.2f));
    EXPECT_EQ(sabre.Next.Get(), Ware::GetEntity("bow"));
    EXPECT_EQ(int(Ware::GetEntity("club")->What), 99);
    EXPECT_EQ(Ware::GetEntity("club")->Next.Get(), nullptr);
}

TEST_F(Tables, RowsAreFoundByKeyIndexAndFilter)
{
    Load(Shop);
    EXPECT_EQ(Ware::GetEntityByKeyKeyId(3)->name, "bow");
    EXPECT_EQ(Ware::GetEntityByKeyKeyId(4), nullptr);
    EXPECT_EQ(Ware::GetEntityByKeyKeySize(1)->name, "bow");
    EXPECT_EQ(Ids(Ware::GetEntitiesByKeyKeySize(1)), "3 9 ");
    EXPECT_EQ(Ware::GetEntityByKeyKeyBoth(1, Kind(99))->name, "club");
    EXPECT_EQ(Ware::GetEntityByKeyKeyBoth(2, Kind::BOW), nullptr);

    using enum IndexRange;
    const struct
    {
        IndexRange range;
        uint8_t value, last; // `last` only for Between
        const char* ids;     // of the rows that should be found
    } queries[] = {{Equal, 1, 0, "3 9 "}, {Greater, 1, 0, "7 "},         {GreaterOrEqual, 1, 0, "3 9 7 "},
                   {Less, 2, 0, "3 9 "},  {LessOrEqual, 2, 0, "3 9 7 "}, {Between, 2, 5, "7 "},
                   {Equal, 5, 0, ""}};
    for (const auto& q : queries)
        EXPECT_EQ(Ids(Ware::FindEntitiesByIndexIndexSize(q.range, q.value, q.last)), q.ids) << "range " << int(q.range);

    std::vector<const Ware*> found{nullptr};
    Ware::FindEntities([](const Ware& w) { return w.Id > 3; }, found,
                       [](const Ware& a, const Ware& b) { return b.Id - a.Id; });
    EXPECT_EQ(Ids(found), "9 7 ");
    found.clear();
    Ware::ForEachEntity([&](const Ware& w) { found.push_back(&w); }, EveryRow(),
                        [](const Ware& a, const Ware& b) { return b.Id - a.Id; });
    EXPECT_EQ(Ids(found), "9 7 3 ");
    EXPECT_EQ(Ids(Ware::FindEntities()), "7 3 9 ");
    EXPECT_EQ(Ware::FindEntity(), Ware::GetEntity(0));
    EXPECT_EQ(Ware::GetEntity(Ware::GetEntity(1)->EntityId()), Ware::GetEntity(1));
    for (const Ware* none : {Ware::GetEntity(-1), Ware::GetEntity(3), Ware::GetEntity(""), Ware::GetEntity("Bow"),
                             Ware::GetEntity(Ware().EntityId())})
        EXPECT_EQ(none, nullptr);
}

TEST_F(Tables, UnloadForgetsRowsAndKeys)
{
    Load(Shop);
    Ware::GetEntityByKeyKeyId(3);
    Ware::FindEntitiesByIndexIndexSize(IndexRange::Equal, 1);
    TableDatabase::AtUnload([] { RecordEvent("rows before unloading: " + std::to_string(Ware::CountEntities())); });
    Load({{"Ware", "Id,Size\n3,8\n"}});
    EXPECT_EQ(TakeEvents(), "rows before unloading: 3");
    EXPECT_EQ(Ware::GetEntityByKeyKeyId(3)->Size, 8);
    EXPECT_EQ(Ware::GetEntityByKeyKeyId(7), nullptr);
    EXPECT_EQ(Ids(Ware::FindEntitiesByIndexIndexSize(IndexRange::Greater, 0)), "3 ");
    TableDatabase::Unload();
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_EQ(Ware::FindEntity(), nullptr);
}

TEST_F(Tables, DamagedFileIsRefused)
{
    Load(Shop);
    const std::string good = compiled.database;
    for (size_t i = 0; i < good.size(); ++i)
    {
        std::string bad = good;
        bad[i] = char(bad[i] ^ 0x10); // changes one bit
        ASSERT_EQ(TableDatabase::Load(bad), "The game database can't be loaded: the file is damaged") << i;
        ASSERT_TRUE(TableDatabase::Load(good.substr(0, i))) << "a file cut off after " << i << " bytes";
    }
    EXPECT_EQ(Ware::CountEntities(), 0);
    EXPECT_EQ(TableDatabase::Load(good), std::nullopt);
}

TEST_F(Tables, MissingTablesAndColumnsAreLogged)
{
    TableDatabase::Register<OldWare>("Ware");
    const CompiledTables old = CompileTables({{"Ware", "Id\n3\n"}});
    TableDatabase::Register<Ware>("Ware");
    EXPECT_EQ(TableDatabase::Load(old.database), std::nullopt);
    EXPECT_EQ(Ware::GetEntityByKeyKeyId(3)->Size, 0);
    EXPECT_THAT(log.Take(), testing::Contains("TableDatabase: Ware.Size is missing from the game database"));

    TableDatabase::Register<Ware>("Ware", {.first = 1, .second = 2}); // an ID that the file doesn't have
    EXPECT_EQ(TableDatabase::Load(old.database), std::nullopt);
    EXPECT_EQ(Ware::CountEntities(), 0);
    EXPECT_THAT(log.Take(), ElementsAre("TableDatabase: Ware is missing from the game database"));
}

TEST_F(Tables, SetLocaleReplacesAllTexts)
{
    Load(Shop);
    TableDatabase::SetLocaleLoader([this](std::string_view part, std::string_view code) -> std::optional<std::string> {
        const auto file = compiled.languages.find(code);
        return part == "Locale" && file != compiled.languages.end() ? std::optional(file->second) : std::nullopt;
    });
    const Words& yes = *Words::GetEntity("YES");
    const Words& no = *Words::GetEntity("NO");
    TableDatabase::SetLocale("de");
    EXPECT_EQ(yes.LocalizedValue, "Ja");
    EXPECT_EQ(no.LocalizedValue, "No"); // not translated yet
    TableDatabase::SetLocale("en");
    EXPECT_EQ(yes.LocalizedValue, "Yes");
    EXPECT_THAT(log.Take(), ElementsAre());
    TableDatabase::SetLocale("xx");
    EXPECT_EQ(yes.LocalizedValue, "");
    EXPECT_THAT(log.Take(),
                ElementsAre("TableDatabase: The texts of language \"xx\" can't be loaded: there is no such file"));
}

TEST_F(Tables, CompilerErrorsNameLineAndColumn)
{
    const CompiledTables bad = CompileTables(
        {{"Ware",
          "\xEF\xBB\xBFId,What,Size,Colour,Sold,Tint\r\n1,SWORD,300,,,\r\n\"2\nx\",SWRD,,,yes,red\r\n3,,,,,,,\r\n"},
         {"Wear", ""}});
    EXPECT_THAT(bad.errors,
                ElementsAre("Ware.csv:1: there is no column \"Colour\"", "Ware.csv:5: 8 cells for 6 columns",
                            "Ware.csv:2: Size: 300 is outside 0 to 255", "Ware.csv:3: Id: \"2\nx\" is no whole number",
                            "Ware.csv:3: What: \"SWRD\" is neither a member nor a whole number",
                            "Ware.csv:3: Sold: \"yes\" is neither a member nor a whole number",
                            "Ware.csv:3: Tint: \"red\" is no colour such as #FFCC00",
                            "Wear.csv:1: there is no such table"));
}

TEST_F(Tables, RandomlyChangedFilesAreRefusedOrRead)
{
    Load(Shop);
    CapturedLog log;
    FuzzInputs files({CompileTables(Shop).database}, "a 0"); // half of them noise of these letters
    for (int i = FuzzInputs::Count() / 30; i; --i)           // fewer than usual, because the files are large
    {
        TableDatabase::Load(files.Next());
        for (const Ware& ware : Ware::All()) // what was read can be used
            if (ware.Next.Get()) EXPECT_GE(ware.Next.Get()->Name.size(), 0u);
    }
}
