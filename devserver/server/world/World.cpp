#include "server/world/World.h"
#include "machine/Files.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "server/TypedPacket.h"
#include "text/Crypto.h"
#include <algorithm>
#include <cstring>

namespace DevServer
{
namespace
{
// A member that is missing keeps its value.
template<class T> void ReadMember(const Json& from, std::string_view name, T& value)
{
    const Json* member = from.Find(name);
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

Json::Array ReadList(const Json& from, std::string_view name)
{
    const Json* list = from.Find(name);
    if (!list) return {};
    if (const auto* all = list->As<Json::Array>()) return *all;
    throw std::runtime_error(fmt::format("\"{}\" is no list", name));
}

// Records are written with the names of their fields.
template<class Record> std::vector<Record> ReadRecords(const Json& from, std::string_view name)
{
    std::vector<Record> records;
    for (const Json& entry : ReadList(from, name))
        TypedPacket<Record>(records.emplace_back(), entry);
    return records;
}

SimplePlayerInformation ReadCharacter(const Json& from)
{
    SimplePlayerInformation made;
    ReadMember(from, "name", made.Name);
    ReadMember(from, "job", made.Job);
    ReadMember(from, "level", made.Level);
    ReadMember(from, "playMinutes", made.PlayMinutes);
    ReadMember(from, "str", made.Stat_STR);
    ReadMember(from, "vit", made.Stat_VIT);
    ReadMember(from, "dex", made.Stat_DEX);
    ReadMember(from, "int", made.Stat_INT);
    ReadMember(from, "x", made.X);
    ReadMember(from, "y", made.Y);
    ReadMember(from, "skillGroup", made.SkillGroup);
    return made;
}

void CheckPlace(const Atlas& atlas, std::string_view who, int32_t x, int32_t y)
{
    if (!atlas.IsEmpty() && !atlas.Holds({x, y}))
        throw std::runtime_error(fmt::format("{} stands at {}, {}, where there is no map", who, x, y));
}
}

World World::Load(const std::string& path)
{
    const auto text = Files::Read(ProjectFile(path));
    if (!text) throw std::runtime_error("No file " + path);
    return Read(*text);
}

void World::AddAccount(const Json& entry)
{
    Account& account = accounts.emplace_back();
    ReadMember(entry, "name", account.name);
    ReadMember(entry, "password", account.password);
    ReadMember(entry, "empire", account.empire);
    ReadMember(entry, "storagePassword", account.storagePassword);
    ReadMember(entry, "storedGold", account.storedGold);
    for (Mail& mail : ReadRecords<Mail>(entry, "mails"))
        account.AddMail(std::move(mail));
    const auto bought = ReadRecords<GivenItem>(entry, "mall");
    for (size_t i = 0; i < bought.size(); ++i)
        account.mall.Items[int32_t(i)] = MakeItem(bought[i].Vnum, uint8_t(bought[i].Count));
    const auto characters = ReadList(entry, "characters");
    if (characters.size() > account.characters.size())
        throw std::runtime_error(account.name + " has too many characters");
    for (size_t i = 0; i < characters.size(); ++i)
    {
        SimplePlayerInformation& info = account.characters[i].info;
        info = ReadCharacter(characters[i]);
        info.Id = NewId();
        if (info.X || info.Y)
            CheckPlace(atlas, info.Name, info.X, info.Y);
        else
            PutAtStart(info, account.empire);
        account.characters[i].worn = ReadRecords<GivenItem>(characters[i], "worn");
        ReadMember(characters[i], "gold", account.characters[i].points[POINT_GOLD]);
        account.characters[i].owned = ReadRecords<GivenItem>(characters[i], "owned");
    }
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
    world.training = ReadRecords<DialogPage>(*file, "training");
    world.quests = ReadRecords<Quest>(*file, "quests");
    world.refinings = ReadRecords<Refining>(*file, "refinings");
    world.scrolls = ReadRecords<RefineScroll>(*file, "scrolls");
    world.fishes = ReadRecords<DropItem>(*file, "catch");
    world.gates = ReadRecords<Gate>(*file, "gates");
    world.monsters.spawns = ReadRecords<Spawn>(*file, "spawns");
    world.monsters.drops = ReadRecords<Drop>(*file, "drops");
    world.companions = ReadRecords<Companion>(*file, "companions");
    world.guilds = ReadRecords<Guild>(*file, "guilds");
    world.lands = ReadRecords<Land>(*file, "lands");
    for (OfflineShop& shop : ReadRecords<OfflineShop>(*file, "offlineShops"))
    {
        CheckPlace(world.atlas, shop.Info.Name, shop.X, shop.Y);
        for (OfflineshopItemInfo& item : shop.Items)
        {
            item.OwnerId = shop.Info.OwnerId;
            item.ItemId = uint32_t(&item - shop.Items.data() + 1);
            item.Item.Count = std::max(item.Item.Count, 1u);
        }
        world._stocks[shop.Info.OwnerId] = shop.Items;
        world.offlineShops[shop.Info.OwnerId] = std::move(shop);
    }
    for (const Json& entry : ReadList(*file, "accounts"))
        world.AddAccount(entry);
    world.KnowGuildMembers();
    return world;
}

void World::PutAtStart(SimplePlayerInformation& character, EnumEmpire empire) const
{
    const glm::ivec2 start = atlas.StartOf(empire);
    character.X = start.x;
    character.Y = start.y;
}

Account* World::FindAccount(std::string_view name) { return FindBy(accounts, name, &Account::name); }

bool World::NameIsFree(std::string_view characterName) const
{
    for (const Account& account : accounts)
        for (const Character& character : account.characters)
            if (character.info.Id && character.info.Name == characterName) return false;
    return !FindBy(companions, characterName, &Companion::Name);
}

uint32_t World::GrantKey(const Account& account, const std::array<uint32_t, 4>& securityKey)
{
    uint32_t key = 0;
    while (!key || _grants.contains(key))
        std::memcpy(&key, Random::SecureBytes(sizeof key).data(), sizeof key); // 0 means none
    _grants[key] = {account.name, securityKey};
    return key;
}

Account* World::Redeem(const std::string& name, uint32_t loginKey, const std::array<uint32_t, 4>& securityKey)
{
    const auto grant = _grants.find(loginKey);
    return grant != _grants.end() && grant->second.name == name && grant->second.securityKey == securityKey
               ? FindAccount(name)
               : nullptr;
}

const Mail& Account::AddMail(Mail mail)
{
    constexpr uint32_t Week = 7 * 24 * 3600;
    mail.MailId = uint16_t(mails.empty() ? 1 : std::ranges::max(mails, {}, &Mail::MailId).MailId + 1);
    mail.SentTime = uint32_t(Clock::UnixSeconds());
    mail.ExpirtTime = mail.SentTime + Week;
    return mails.emplace_back(std::move(mail));
}

bool Account::DropOldMails()
{
    return std::erase_if(mails, [](const Mail& mail) { return mail.ExpirtTime <= Clock::UnixSeconds(); });
}

std::string World::SignLink(uint32_t pid, std::string_view time) const
{
    return Hex(Sha256(BytesOf(fmt::format("{} {} {}", Hex(_linkKey), pid, time))));
}
}
