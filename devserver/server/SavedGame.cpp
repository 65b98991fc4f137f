#include "server/SavedGame.h"
#include "core/Log.h"
#include "machine/Files.h"
#include "net/PacketPrinter.h"
#include "runtime/Find.h"
#include "server/PacketFromText.h"
#include "server/SavedTypes.h"
#include "server/connections/GameConnection.h"
#include <sstream>

namespace DevServer
{
namespace
{
// ---- fields, as SavedFields() of the model lists them: {Name: "corvane", Empire: EMPIRE_A}

class FieldWriter
{
public:
    void operator()(std::string_view name, const auto& value)
    {
        AddText(name, Print(ToFile(value), PrintMode::ForSaving));
    }
    void AddText(std::string_view name, std::string_view text)
    {
        _text += fmt::format("{}{}: {}", _text.empty() ? "" : ", ", name, text);
    }
    std::string Text() const { return "{" + _text + "}"; }

private:
    std::string _text;
};

// The field in which accounts and characters keep what only a newer version knows, as JSON. That version restores it
// with RestoreKeptFields().
constexpr std::string_view KeptFields = "Later";

class FieldReader
{
public:
    explicit FieldReader(const Json& fields) : _fields(fields)
    {
        if (!fields.As<Json::Object>()) throw PacketError(fields.Write() + " has no fields");
    }
    void operator()(std::string_view name, auto& value) // a field that is missing keeps its value
    {
        const Json* field = Find(name);
        if (!field || field->IsNull()) return;
        decltype(ToFile(value)) saved{};
        ReadValue<UnknownNames::Accept>(*field, saved);
        FromFile(saved, value);
    }
    const Json* Find(std::string_view name) // null if it is missing
    {
        _knownNames.insert(name);
        return _fields.Find(name);
    }
    // Returns the fields that nobody has asked for, as JSON; "" if there are none.
    std::string UnknownFields() const
    {
        Json::Object unknown;
        for (const auto& [name, value] : *_fields.As<Json::Object>())
            if (name != KeptFields && !_knownNames.contains(name)) unknown.emplace_back(name, value);
        return unknown.empty() ? "" : Json(unknown).Write();
    }

private:
    const Json& _fields;
    std::set<std::string_view> _knownNames;
};

// Moves fields that an older version has kept for this one back to where they belong.
void RestoreKeptFields(Json& fields)
{
    if (auto* entries = fields.As<Json::Array>()) std::ranges::for_each(*entries, RestoreKeptFields);
    if (auto* members = fields.As<Json::Object>())
        for (auto& [name, value] : *members)
            RestoreKeptFields(value);
    const Json* kept = fields.Find(KeptFields);
    const auto* text = kept ? kept->As<std::string>() : nullptr;
    const auto restored = Json::Parse(text ? *text : "");
    if (const auto* members = restored ? restored->As<Json::Object>() : nullptr)
        for (const auto& [name, value] : *members)
            fields[name] = value;
}

// ---- guilds and quest rewards: records of their own, each in one line

struct SavedGuild
{
    Guild Guild;
    std::vector<SavedName> Lands; // their places
    static void Fields(auto& self, auto&& wire) { wire(self.Guild, rest(self.Lands)); }
};

struct SavedBuildings
{
    std::vector<Building> Buildings;
    static void Fields(auto& self, auto&& wire) { wire(rest(self.Buildings)); }
};

struct SavedReward // how often players chose it
{
    uint32_t Vnum = 0;
    int32_t Count = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count); }
};

// The limited rewards of quests. The fields have the names that existing files use.
struct SavedRewards
{
    int64_t Opened = 0;              // World::firstStart
    std::vector<SavedReward> Traded; // World::chosenRewards
    static void Fields(auto& self, auto&& wire) { wire(self.Opened, rest(self.Traded)); }
};

template<class Record> std::string PrintLine(const Record& record)
{
    return Print(record, PrintMode::ForSaving) + "\n";
}

template<class Record> Record ReadLine(const std::string& line)
{
    Record record;
    Json fields = ReadFields(line);
    RestoreKeptFields(fields);
    PacketFromText<Record, UnknownNames::Accept>(record, fields);
    return record;
}

// The records that have been read from the file so far.
struct LoadedRecords
{
    std::set<std::string> accounts, guilds; // their names
    std::map<uint32_t, OfflineShop> shops;  // by the IDs of their owners
};

void ReadGuild(World& world, const std::string& line, LoadedRecords& records)
{
    const auto saved = ReadLine<SavedGuild>(line);
    const std::string& name = saved.Guild.Info.Name;
    world.ReserveId(saved.Guild.Info.GuildID);
    for (const GuildSubComment& comment : saved.Guild.Comments)
        world.ReserveId(comment.CommentId);
    records.guilds.insert(name);
    Guild* known = world.guilds.Find(name); // from the world's file
    if (known)
        *known = saved.Guild;
    else
        world.guilds.all.push_back(saved.Guild);
    for (Land& land : world.guilds.lands)
        if (land.Guild == name) land.Guild.clear();
    for (const SavedName& place : saved.Lands)
        if (Land* land = FindBy(world.guilds.lands, place.Name, &Land::Place))
            land->Guild = name;
        else
            world.guilds.lands.push_back({place.Name, name}); // the world's file doesn't have it any more
}

std::string PrintGuilds(const World& world)
{
    std::string text;
    for (const Guild& guild : world.guilds.all)
    {
        SavedGuild saved{guild, {}};
        for (const Land& land : world.guilds.lands)
            if (land.Guild == guild.Info.Name) saved.Lands.push_back({land.Place});
        text += PrintLine(saved);
    }
    return text;
}

std::string PrintBuildings(const World& world)
{
    SavedBuildings saved{world.savedBuildings}; // those that Populate() hasn't added yet
    for (const auto& [vid, entity] : world.entities)
    {
        if (entity->type != TYPE_BUILDING) continue;
        const glm::vec2 position = entity->Destination() * 100.0f; // in hundredths of units
        saved.Buildings.push_back({entity->race, int32_t(position.x), int32_t(position.y), entity->fixedAngle});
    }
    return PrintLine(saved);
}

void ReadRewards(World& world, const std::string& line)
{
    const auto saved = ReadLine<SavedRewards>(line);
    world.firstStart = saved.Opened;
    for (const SavedReward& reward : saved.Traded)
        world.chosenRewards[reward.Vnum] = reward.Count;
}

std::string PrintRewards(const World& world)
{
    SavedRewards saved{world.firstStart, {}};
    for (const auto& [vnum, count] : world.chosenRewards)
        saved.Traded.push_back({vnum, count});
    return PrintLine(saved);
}

// ---- accounts

// Returns the character as it has to be saved. While it is in the game, its body and its player know the present state,
// and temporary bonuses are left out.
Character StateToSave(const World& world, const Account& account, const Character& character)
{
    Character state = character;
    const GameConnection* player = account.connection;
    const bool isInGame = character.hasPlayed && player && player->CurrentCharacter() == &character;
    if (!isInGame) return state;
    state.info = player->CurrentInfo();
    state.points = player->PermanentPoints();
    if (const WorldEntity* body = world.FindEntity(character.Vid())) state.effects = body->effects;
    return state;
}

std::string PrintCharacter(const World& world, const Account& account, size_t slot)
{
    const Character character = StateToSave(world, account, account.characters[slot]);
    const auto shop = world.offlineShops.find(character.info.Id);
    std::vector<OfflineShop> ownShop; // one or none
    if (shop != world.offlineShops.end() && !shop->second.IsUnused()) ownShop.push_back(shop->second);
    FieldWriter fields;
    fields("Slot", slot);
    Character::SavedFields(character, fields);
    fields("OwnShop", ownShop);
    fields(KeptFields, character.unknownFields);
    return fields.Text();
}

std::string PrintAccount(const World& world, const Account& account)
{
    std::string characters;
    for (size_t slot = 0; slot < account.characters.size(); ++slot)
        if (account.characters[slot].info.Id)
            characters += (characters.empty() ? "" : " ") + PrintCharacter(world, account, slot);
    FieldWriter fields;
    Account::SavedFields(account, fields);
    fields.AddText("Characters", "[" + characters + "]");
    fields(KeptFields, account.unknownFields);
    return fields.Text() + "\n";
}

// Reads a character into its slot of `account`, and its shop. `given`: the account as the world's file has it.
void ReadCharacter(const Json& saved, const Account& given, Account& account, std::map<uint32_t, OfflineShop>& shops)
{
    FieldReader fields(saved);
    size_t slot = 0;
    SimplePlayerInformation info;
    std::vector<int32_t> points;
    std::vector<OfflineShop> ownShop; // one or none
    fields("Slot", slot);
    fields("Info", info);
    fields("Points", points);
    fields("OwnShop", ownShop);
    const bool isSlotFree = slot < account.characters.size() && !account.characters[slot].info.Id;
    if (!isSlotFree || !info.Id) throw PacketError(fmt::format("{} can't be in slot {}", info.Name, slot));
    Character& character = account.characters[slot];
    // A character who has never played still gets the items that the world's file gives.
    if (const Character& one = given.characters[slot]; points.empty() && one.info.Name == info.Name) character = one;
    character.hasPlayed = !points.empty();
    Character::SavedFields(character, fields);
    character.unknownFields = fields.UnknownFields();
    if (!character.startEquipment.empty()) // these were saved as items, but are put on anew
    {
        character.items.Items.clear();
        character.dragonSouls.Items.clear();
    }
    for (const OfflineShop& shop : ownShop)
        shops.emplace(info.Id, shop); // older versions saved a shop twice if two players had one ID
}

void ReserveIds(World& world, const OfflineShop& shop)
{
    for (const OfflineshopItemInfo& item : shop.Items)
        world.ReserveId(item.ItemId);
    for (const OfflineshopSafeboxItem& item : shop.Returned)
        world.ReserveId(item.Id);
}

// Changes nothing unless the whole line can be read.
void ReadAccount(World& world, const std::string& line, LoadedRecords& records)
{
    Json saved = ReadFields(line);
    RestoreKeptFields(saved);
    FieldReader fields(saved);
    std::string name;
    fields("Name", name);
    if (records.accounts.contains(name)) throw PacketError("There is another account " + name);
    Account* account = world.FindAccount(name);
    const Account given = account ? *account : Account();
    Account loaded = given;
    loaded.isClosed = !account;
    loaded.characters = {};
    Account::SavedFields(loaded, fields);
    const Json* characters = fields.Find("Characters");
    const auto* list = characters ? characters->As<Json::Array>() : nullptr;
    if (!list) throw PacketError(name + " has no list of characters");
    auto shops = records.shops;
    for (const Json& character : *list)
        ReadCharacter(character, given, loaded, shops);
    loaded.unknownFields = fields.UnknownFields();
    for (const Character& character : loaded.characters)
        world.ReserveId(character.info.Id);
    for (const auto& [owner, shop] : shops)
        ReserveIds(world, shop);
    records.shops = std::move(shops);
    records.accounts.insert(name);
    if (!account)
        Platform::Log::Write(LogLevel::Warning, "The world's file lacks the account " + name + ", which is kept",
                             "Server");
    (account ? *account : world.accounts.emplace_back()) = std::move(loaded);
}

// Gives new IDs to characters and guilds that only the world's file has, if saved ones have the same.
void RenewIds(World& world, const LoadedRecords& saved)
{
    std::set<uint32_t> ids;
    for (const bool isSaved : {true, false}) // the saved characters come first and keep theirs
        for (Account& account : world.accounts)
            for (Character& character : account.characters)
                if (character.info.Id && saved.accounts.contains(account.name) == isSaved &&
                    !ids.insert(character.info.Id).second)
                    character.info.Id = world.NewId();
    std::erase_if(world.guilds.all, [&](Guild& guild) {
        if (saved.guilds.contains(guild.Info.Name)) return false;
        // Saved accounts don't have the characters that the world's file has added to them.
        std::erase_if(guild.Members, [&](const auto& member) { return world.IsNameFree(member.Name); });
        if (guild.Members.empty()) return true;
        world.CompleteGuild(guild);
        return false;
    });
}
}

// Writes the text to a new file beside `path`. Returns its name; none on failure.
static std::optional<std::string> WriteCopy(const std::string& path, const std::string& text)
{
    for (int number = 1;; ++number)
        if (const std::string copy = fmt::format("{}.unread{}", path, number); !Files::Exists(copy))
            return Files::Write(copy, text) ? std::optional(copy) : std::nullopt;
}

// Throws if the line can't be read.
static void LoadLine(World& world, const std::string& line, LoadedRecords& records)
{
    if (line.starts_with("{Guild:"))
        ReadGuild(world, line, records);
    else if (line.starts_with("{Buildings:"))
        world.savedBuildings = ReadLine<SavedBuildings>(line).Buildings;
    else if (line.starts_with("{Opened:"))
        ReadRewards(world, line);
    else if (line.starts_with("{Name:"))
        ReadAccount(world, line, records);
    else
        throw PacketError("Nobody knows what this is: " + line.substr(0, 20));
}

std::string LoadSavedGame(World& world, const std::string& path)
{
    const auto text = Files::Read(path);
    if (!text) return Files::Exists(path) ? path : "";
    bool isComplete = !text->empty(); // saved games never are, but a power cut may leave an empty file
    if (!isComplete) Platform::Log::Write(LogLevel::Error, path + " is empty", "Server");
    LoadedRecords records;
    std::istringstream lines(*text);
    for (std::string line; std::getline(lines, line);)
        try
        {
            LoadLine(world, line, records);
        }
        catch (const std::exception& failure)
        {
            Platform::Log::Write(LogLevel::Error, fmt::format("{}: {}", path, failure.what()), "Server");
            isComplete = false;
        }
    for (const auto& [owner, shop] : records.shops)
        world.offlineShops[owner] = shop;
    RenewIds(world, records);
    if (isComplete) return "";
    return WriteCopy(path, *text).value_or(path); // the next save leaves out the lines that weren't read
}

bool SaveGame(const World& world, const std::string& path)
{
    std::string text;
    for (const Account& account : world.accounts)
        text += PrintAccount(world, account);
    return Files::Write(path, text + PrintGuilds(world) + PrintBuildings(world) + PrintRewards(world));
}
}
