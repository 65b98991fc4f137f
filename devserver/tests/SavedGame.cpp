#include "server/SavedGame.h"
#include "net/FieldNames.h"
#include "server/Server.h"
#include "testing/Fakes.h"
#include "testing/Testing.h"

using namespace DevServer;
using namespace Platform::Testing;

namespace
{
struct SavedGames : testing::Test
{
    static World NewWorld()
    {
        return World::Read(
            R"({"accounts": [{"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven", "level": 7}]}]})");
    }
    static Character& Arven(World& world) { return world.accounts[0].characters[0]; }
    static void FoundOwls(World& world) // Arven's guild
    {
        Guild& guild = world.guilds.all.emplace_back();
        guild.Info.GuildID = world.NewId();
        guild.Info.Name = "Owls";
        guild.Members = {{.PID = Arven(world).info.Id}};
    }

    const TemporaryFolder folder;
    const std::string file = folder / "characters";
    CapturedLog log;
};
}

TEST_F(SavedGames, AllCharactersOfTextAreSaved)
{
    // Logs hide the rest of a command that contains "password"; the saved game mustn't. Older versions wrote some
    // characters as \xa0.
    std::string all = "/password of \"the\" shop\\xa0 [{";
    for (char32_t letter = 1; letter <= 0x1FFFF; ++letter)
        if (letter < 0xD800 || letter > 0xDFFF) AppendCodePoint(all, letter);
    World world = NewWorld();
    const uint32_t id = Arven(world).info.Id;
    Arven(world).friends.insert(all);
    OfflineShop& shop = world.offlineShops[id];
    shop.Info.Name = all;
    shop.Earned = 5;
    Guild& guild = world.guilds.all.emplace_back();
    guild.Info.Name = "Owls";
    guild.Members = {{.PID = id}};
    guild.Comments = {{3, "Arven", all}};
    ASSERT_TRUE(SaveGame(world, file));

    World loaded = NewWorld();
    EXPECT_EQ(LoadSavedGame(loaded, file), "");
    EXPECT_TRUE(Arven(loaded).friends.contains(all));
    EXPECT_TRUE(loaded.offlineShops[id].Info.Name == all);
    ASSERT_TRUE(loaded.guilds.Find("Owls"));
    EXPECT_TRUE(loaded.guilds.Find("Owls")->Comments.at(0).Comment == all);
}

// Quick slots whose item is used up, each with the item that it waits for.
TEST_F(SavedGames, WaitingQuickSlotsAreSaved)
{
    World world = NewWorld(), loaded = NewWorld();
    Arven(world).emptySlots = {{0, 27301}, {1, 27004}};
    ASSERT_TRUE(SaveGame(world, file));
    EXPECT_EQ(LoadSavedGame(loaded, file), "");
    EXPECT_EQ(Arven(loaded).emptySlots, Arven(world).emptySlots);
}

TEST_F(SavedGames, AccountsAndLandsThatWorldLacksAreKept)
{
    World world = NewWorld();
    Arven(world).info.Level = 9;
    FoundOwls(world);
    world.guilds.lands = {{"map_a1/guild-1", "Owls"}};
    ASSERT_TRUE(SaveGame(world, file));

    World other = World::Read(R"({"accounts": [{"name": "b"}]})");
    EXPECT_EQ(LoadSavedGame(other, file), "");
    EXPECT_FALSE(other.FindAccount("a")) << "nobody can log in";
    EXPECT_FALSE(other.IsNameFree("Arven"));
    ASSERT_TRUE(SaveGame(other, file));

    World again = NewWorld();
    EXPECT_EQ(LoadSavedGame(again, file), "");
    EXPECT_EQ(Arven(again).info.Level, 9);
    ASSERT_EQ(again.guilds.lands.size(), 1u);
    EXPECT_EQ(again.guilds.lands[0].Guild, "Owls");
}

TEST_F(SavedGames, NewCharactersOfWorldGetNewIds)
{
    World world = NewWorld();
    FoundOwls(world);
    SimplePlayerInformation& twin = world.accounts[0].characters[1].info; // older versions gave two players one ID
    twin.Id = Arven(world).info.Id;
    twin.Name = "Ilvan";
    world.offlineShops[twin.Id].Earned = 5; // saved with both
    ASSERT_TRUE(SaveGame(world, file));

    World later = World::Read(R"({"companions": [{"Id": 4, "Name": "Ilveth"}],
        "guilds": [{"Info": {"Name": "Larks"}, "Members": [{"NameFlag": true, "Name": "Berit"}]}],
        "accounts": [{"name": "b", "characters": [{"name": "Berit"}]}, {"name": "a", "characters": [{"name": "Arven"}]}]})");
    EXPECT_EQ(LoadSavedGame(later, file), "");
    const uint32_t berit = later.accounts[0].characters[0].info.Id, arven = later.accounts[1].characters[0].info.Id;
    EXPECT_EQ(arven, Arven(world).info.Id);
    EXPECT_NE(berit, arven);
    EXPECT_NE(later.accounts[1].characters[1].info.Id, arven);
    EXPECT_NE(berit, 4u) << "the ID of a companion";
    const Guild &owls = *later.guilds.Find("Owls"), &larks = *later.guilds.Find("Larks");
    EXPECT_EQ(later.guilds.Of(arven), &owls);
    EXPECT_EQ(later.guilds.Of(berit), &larks);
    EXPECT_NE(owls.Info.GuildID, larks.Info.GuildID);
}

// A saved account lacks new characters of the world's file. Their IDs may belong to others.
TEST_F(SavedGames, NewGuildGetsNoOtherCharactersAsMembers)
{
    World world = NewWorld();
    FoundOwls(world);
    ASSERT_TRUE(SaveGame(world, file));

    World later = World::Read(
        R"({"guilds": [{"Info": {"Name": "Larks"}, "Members": [{"NameFlag": true, "Name": "Berit"}]}],
            "accounts": [{"name": "a", "characters": [{"name": "Berit"}, {"name": "Arven"}]}]})");
    EXPECT_EQ(LoadSavedGame(later, file), "");
    EXPECT_EQ(later.guilds.Of(Arven(later).info.Id), later.guilds.Find("Owls"));
}

// Returns the members that the model doesn't list in SavedFields().
template<class Model> std::vector<std::string> UnsavedFields(const Model& model)
{
    std::set<const void*> saved;
    Model::SavedFields(model, [&](std::string_view, const auto& field) { saved.insert(&field); });
    std::vector<std::string> unsaved;
    for (const NamedField& field : FieldNames(model))
        if (!saved.contains(field.address)) unsaved.emplace_back(field.name);
    return unsaved;
}

TEST_F(SavedGames, NoFieldIsForgotten)
{
    Character character;
    character.hasPlayed = true;
    EXPECT_THAT(UnsavedFields(character),
                testing::ElementsAre("startEquipment", "startItems", "removedItems", "hasPlayed", "unknownFields",
                                     "mount", "passesGate", "invitations", "missedMessages"))
        << "Add a new field to Character::SavedFields, or to this list if it ends with the server";
    EXPECT_THAT(UnsavedFields(Account()), testing::ElementsAre("password", "characters", "storagePassword",
                                                               "unknownFields", "isClosed", "connection"))
        << "Add a new field to Account::SavedFields, or to this list if it ends with the server";
}

TEST_F(SavedGames, ReadsFilesOfOtherVersions)
{
    // Older versions wrote some characters as \xa0. An escaped backslash before an x is none of these.
    ASSERT_TRUE(Platform::Files::Write(
        file,
        R"({Name: "a", Empire: EMPIRE_A, Characters: [{Slot: 0, Info: {Id: 1, Name: "Arven", Level: 9}, )"
        R"(Pets: [{Is: 1}], Feats: [RIDE FLY], EmptySlots: [{Slot: 2, WasRed: 1}], Later: "{\"PkMode\":2}", )"
        R"(Friends: [{Name: "Ilvéth"}], OwnShop: [{Info: {OwnerId: 1, Name: "Potions \"pas\" chères\xa0!\xad"}, Earned: 5}]}]}
{Guild: {Info: {GuildID: 9, Name: "Owls"}, Members: [{PID: 1}], Comments: [{CommentId: 3, Name: "Arven", Comment: "C:\\x41 at\xa08"}]}, Lands: []}
{Buildings: []}
)"));
    World world = NewWorld();
    EXPECT_EQ(LoadSavedGame(world, file), "");
    EXPECT_EQ(Arven(world).info.Level, 9);
    EXPECT_EQ(world.offlineShops[1].Info.Name, "Potions \"pas\" chères\u00a0!\u00ad");
    ASSERT_TRUE(world.guilds.Find("Owls"));
    EXPECT_EQ(world.guilds.Find("Owls")->Comments.at(0).Comment, "C:\\x41 at\u00a08");

    EXPECT_TRUE(Arven(world).objectives.contains(QuestObjective::RIDE));
    EXPECT_EQ(Arven(world).emptySlots, (std::map<uint8_t, uint32_t>{{2, 27001}})) << "for a red potion";
    EXPECT_EQ(Arven(world).pkMode, 2) << "an older version has kept it for this one";
    ASSERT_TRUE(SaveGame(world, file));
    EXPECT_THAT(*Platform::Files::Read(file), testing::HasSubstr(R"(Later: "{\"Pets\":[{\"Is\":1}]}")"))
        << "this version keeps fields of a newer one";
}

// The server copies a file that it can't read completely, and players see the name of the copy before they log in.
TEST_F(SavedGames, UnreadDataIsNeverLost)
{
    const auto announcements = [](Server& server) { // which players read before the login
        const Json* all = server.GameWorld.web.Find("announcements");
        return all ? all->Write() : "";
    };
    const auto withCharacters = [](std::string_view characters) {
        return fmt::format(R"({{Name: "a", Characters: {}}})", characters);
    };
    const std::string sound = withCharacters(R"([{Slot: 0, Info: {Id: 1, Name: "Arven"}}])");
    const auto withField = [&](std::string_view field) { // of a played character
        return withCharacters(fmt::format(R"([{{Slot: 0, Info: {{Id: 1, Name: "Arven"}}, Points: [1], {}}}])", field));
    };
    size_t copies = 0;
    for (const std::string& damaged :
         {std::string("{Name: \"a"), std::string(), std::string("{Guild: {Info: 5}}"), withCharacters("5"),
          withCharacters("[5]"), withCharacters(R"([{Slot: 5, Info: {Id: 1, Name: "Arven"}}])"),
          withCharacters(R"([{Slot: 0, Info: {Id: 1, Name: "Arven"}} {Slot: 0, Info: {Id: 2, Name: "Berit"}}])"),
          withCharacters(R"([{Slot: 0, Info: {Id: 4294967295, Name: "Arven"}}])"), sound + "\n" + sound,
          withField("Items: [{Cell: 9999, Vnum: 10}]"), withField("Items: [{Cell: 1, Vnum: 10} {Cell: 1, Vnum: 11}]"),
          withField("Lasting: [{Point: 5000000}]"), withField("EmptySlots: [{Slot: 200}]"),
          std::string("{Weather: RAIN}")}) // from a newer version
    {
        SCOPED_TRACE(damaged);
        ASSERT_TRUE(Platform::Files::Write(file, damaged));
        Server server(NewWorld());
        server.LoadAndAutosave(file);
        EXPECT_TRUE(server.Save());
        const std::string copy = fmt::format("{}.unread{}", file, ++copies);
        EXPECT_THAT(announcements(server), testing::HasSubstr(copy));
        EXPECT_EQ(Platform::Files::Read(copy), damaged);
    }
    EXPECT_EQ(Platform::Files::Read(file + ".unread1"), "{Name: \"a");
    EXPECT_EQ(log.Take().size(), copies);

    struct FullDisk final : Platform::FileStore
    {
        bool Write(const std::string&, std::string_view) override { return false; }
    } full;
    ASSERT_TRUE(Platform::Files::Write(file, "{Name: \"b"));
    std::optional<Server> server(NewWorld());
    Platform::Files::Use(full);
    server->LoadAndAutosave(file);
    Platform::Files::UseMachine();
    EXPECT_FALSE(server->Save()) << "without a copy the file mustn't be overwritten";
    EXPECT_THAT(announcements(*server), testing::HasSubstr(file + "\"")); // the quote: not a copy's name
    server.reset();
    EXPECT_EQ(Platform::Files::Read(file), "{Name: \"b");
}
