#include "machine/Files.h"
#include "server/PacketFromText.h"
#include "server/world/World.h"

// Reads the world's file, such as world.json.
namespace DevServer
{
namespace
{
// A member that is missing keeps its value.
template<class T> void ReadMember(const Json& object, std::string_view name, T& value)
{
    const Json* member = object.Find(name);
    if (!member) return;
    bool fits = false;
    if constexpr (std::is_same_v<T, std::string>)
    {
        if (const auto* text = member->As<std::string>())
        {
            value = *text;
            fits = true;
        }
    }
    else if constexpr (std::is_enum_v<T>)
    {
        if (const auto* text = member->As<std::string>()) fits = ReadEnum(*text, value);
    }
    else if (const auto* number = member->As<int32_t>(); number && std::in_range<T>(*number))
    {
        value = T(*number);
        fits = true;
    }
    if (!fits) throw std::runtime_error(fmt::format("\"{}\" can't be {}", name, member->Write()));
}

Json::Array ReadList(const Json& object, std::string_view name)
{
    const Json* list = object.Find(name);
    if (!list) return {};
    if (const auto* entries = list->As<Json::Array>()) return *entries;
    throw std::runtime_error(fmt::format("\"{}\" is no list", name));
}

// Reads records like packets: their JSON members have the names of the fields.
template<class Record> std::vector<Record> ReadRecords(const Json& object, std::string_view name)
{
    std::vector<Record> records;
    for (const Json& entry : ReadList(object, name))
        PacketFromText<Record>(records.emplace_back(), entry); // the constructor fills the record
    return records;
}

SimplePlayerInformation ReadCharacter(const Json& object)
{
    SimplePlayerInformation info;
    ReadMember(object, "name", info.Name);
    ReadMember(object, "job", info.Job);
    ReadMember(object, "level", info.Level);
    ReadMember(object, "playMinutes", info.PlayMinutes);
    ReadMember(object, "str", info.Stat_STR);
    ReadMember(object, "vit", info.Stat_VIT);
    ReadMember(object, "dex", info.Stat_DEX);
    ReadMember(object, "int", info.Stat_INT);
    ReadMember(object, "x", info.X);
    ReadMember(object, "y", info.Y);
    ReadMember(object, "skillGroup", info.SkillGroup);
    return info;
}

void CheckPosition(const Atlas& atlas, std::string_view name, int32_t x, int32_t y)
{
    if (!atlas.IsEmpty() && !atlas.Contains({x, y}))
        throw std::runtime_error(fmt::format("{} stands at {}, {}, where there is no map", name, x, y));
}
}

World World::Load(const std::string& path)
{
    const auto text = Files::Read(ProjectFile(path));
    if (!text) throw std::runtime_error("No file " + path);
    return Read(*text);
}

World World::Read(std::string_view json)
{
    std::string error;
    const auto file = Json::Parse(json, &error);
    if (!file) throw std::runtime_error(error);
    World world;
    ReadMember(*file, "deleteCode", world.deleteCode);
    if (const Json* start = file->Find("start"))
    {
        ReadMember(*start, "gold", world.start.gold);
        ReadMember(*start, "isWorn", world.start.isWorn);
        world.start.items = ReadRecords<GivenItem>(*start, "items");
    }
    if (const Json* web = file->Find("web")) world.web = *web;
    world.npcs = ReadRecords<Npc>(*file, "npcs");
    world.skillPathDialog = ReadRecords<DialogPage>(*file, "training");
    world.quests = ReadRecords<Quest>(*file, "quests");
    world.refinings = ReadRecords<Refining>(*file, "refinings");
    world.scrolls = ReadRecords<RefineScroll>(*file, "scrolls");
    world.fishes = ReadRecords<DropItem>(*file, "catch");
    world.gates = ReadRecords<Gate>(*file, "gates");
    world.monsters.spawns = ReadRecords<Spawn>(*file, "spawns");
    world.monsters.drops = ReadRecords<Drop>(*file, "drops");
    world.companions = ReadRecords<Companion>(*file, "companions");
    world.guilds.all = ReadRecords<Guild>(*file, "guilds");
    world.guilds.lands = ReadRecords<Land>(*file, "lands");
    for (OfflineShop& shop : ReadRecords<OfflineShop>(*file, "offlineShops"))
        world.AddOfflineShop(std::move(shop));
    for (const Json& entry : ReadList(*file, "accounts"))
        world.AddAccount(entry);
    for (Guild& guild : world.guilds.all)
        world.CompleteGuild(guild);
    return world;
}

void World::AddOfflineShop(OfflineShop shop)
{
    CheckPosition(atlas, shop.Info.Name, shop.X, shop.Y);
    for (uint32_t id = 0; OfflineshopItemInfo& item : shop.Items)
    {
        item.OwnerId = shop.Info.OwnerId;
        item.ItemId = ++id;
        item.Item.Count = std::max(item.Item.Count, 1u);
    }
    shopSupply.AddStock(shop);
    offlineShops[shop.Info.OwnerId] = std::move(shop);
}

void World::AddAccount(const Json& entry)
{
    Account account;
    ReadMember(entry, "name", account.name);
    if (FindAccount(account.name)) throw std::runtime_error("There are two accounts " + account.name);
    ReadMember(entry, "password", account.password);
    ReadMember(entry, "empire", account.empire);
    ReadMember(entry, "storagePassword", account.storagePassword);
    ReadMember(entry, "storedGold", account.storedGold);
    for (Mail& mail : ReadRecords<Mail>(entry, "mails"))
        account.AddMail(std::move(mail));
    for (int32_t cell = 0; const GivenItem& item : ReadRecords<GivenItem>(entry, "mall"))
        account.mall.Items[cell++] = MakeItem(item.Vnum, uint8_t(item.Count));
    if (account.mall.Items.size() > size_t(account.mall.CellCount()))
        throw std::runtime_error(account.name + " has too many items in the mall");

    const auto entries = ReadList(entry, "characters");
    if (entries.size() > account.characters.size()) throw std::runtime_error(account.name + " has too many characters");
    for (size_t i = 0; i < entries.size(); ++i)
    {
        Character& character = account.characters[i];
        SimplePlayerInformation& info = character.info;
        info = ReadCharacter(entries[i]);
        info.Id = NewId();
        if (info.X || info.Y)
            CheckPosition(atlas, info.Name, info.X, info.Y);
        else
            PutAtStart(info, account.empire);
        ReadMember(entries[i], "gold", character.points[POINT_GOLD]);
        character.startEquipment = ReadRecords<GivenItem>(entries[i], "worn");
        character.startItems = ReadRecords<GivenItem>(entries[i], "owned");
    }
    accounts.push_back(std::move(account));
}

// Gives the guild an ID, and fills in the IDs and levels of players. The first member is the master.
void World::CompleteGuild(Guild& guild)
{
    guild.Info.GuildID = NewId();
    guild.Info.MemberCount = uint16_t(guild.Members.size());
    for (PacketGCGuildSubMember& member : guild.Members)
        if (const Character* character =
                FindCharacter([&](const Character& one) { return one.info.Name == member.Name; }))
        {
            member.PID = character->info.Id;
            member.Level = character->info.Level;
        }
    guild.Info.MasterPID = guild.Members.front().PID;
    guild.AddMissingGrades();
}
}
