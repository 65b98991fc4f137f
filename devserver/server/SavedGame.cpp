#include "server/SavedGame.h"
#include "core/Log.h"
#include "machine/Files.h"
#include "net/PacketPrinter.h"
#include "runtime/Find.h"
#include "server/GameConnection.h"
#include "server/TypedPacket.h"
#include <sstream>

namespace DevServer
{
namespace
{
struct KeptItem
{
    uint16_t Cell = 0;
    uint32_t Vnum = 0;
    uint8_t Count = 0;
    std::array<uint32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    ItemAttributes Attributes;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Cell, self.Vnum, self.Count, self.Sockets, self.Attributes);
    }
};

struct KeptName
{
    std::string Name;
    static void Fields(auto& self, auto&& wire) { wire(text<25>(self.Name)); }
};

struct KeptDeed
{
    WebAction Deed = WebAction::ReadMail;
    int32_t With = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Deed, self.With); }
};

struct KeptKills
{
    uint16_t Quest = 0;
    uint32_t Race = 0, Count = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Quest, self.Race, self.Count); }
};

struct KeptEmptySlot
{
    uint8_t Slot = 0;
    uint32_t Vnum = 0;
    bool WasRed = false; // in older files, instead of Vnum: a red potion, not a blue one
    static void Fields(auto& self, auto&& wire) { wire(self.Slot, self.Vnum, boolIs1(self.WasRed)); }
};

struct KeptLasting
{
    uint32_t Type = 0, Flag = 0, Skill = 0;
    EnumPointTypes Point = POINT_NONE;
    int32_t Value = 0, Seconds = 0; // Seconds: time left
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Type, self.Flag, self.Skill, self.Point, self.Value, self.Seconds);
    }
};

struct KeptCharacter
{
    uint8_t Slot = 0;
    SimplePlayerInformation Info;
    std::vector<int32_t> Points; // empty = it has never played
    std::vector<KeptItem> Items, DragonSouls;
    std::array<QuickSlot, QUICKSLOT_MAX_COUNT> QuickSlots;
    std::array<PlayerSkill, SKILL_MAX_NUM> Skills;
    std::vector<uint16_t> TakenQuests, DoneQuests;
    std::vector<KeptName> Friends;
    std::vector<PacketCollectionItem> Collections;
    std::vector<KeptDeed> WebDeeds;
    std::vector<OfflineShop> OwnShop; // one or none
    std::vector<KeptKills> Kills;
    std::vector<QuestObjective> Feats;
    std::vector<uint32_t> Gifts;
    std::vector<KeptLasting> StatusEffect;
    std::vector<KeptEmptySlot> EmptySlots;
    std::vector<int32_t> Days; // days since 1970
    int32_t Refuses = 0;
    bool WantsHints = true, UsesCombo = false;
    uint8_t PkMode = 0;
    std::string Later; // fields of a newer version, kept for it
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Slot, self.Info, rest(self.Points), rest(self.Items), rest(self.DragonSouls), self.QuickSlots,
             self.Skills, rest(self.DoneQuests), rest(self.TakenQuests), rest(self.Friends), rest(self.Collections),
             rest(self.WebDeeds), rest(self.OwnShop), rest(self.Kills), rest(self.Feats), self.Refuses,
             boolIs1(self.WantsHints), rest(self.Gifts), rest(self.StatusEffect), rest(self.EmptySlots),
             boolIs1(self.UsesCombo), self.PkMode, rest(self.Days), restText(self.Later));
    }
};

struct KeptAccount
{
    std::string Name;
    EnumEmpire Empire = EMPIRE_NONE;
    uint32_t StoredGold = 0;
    std::vector<KeptItem> Safebox, Mall;
    std::vector<Mail> Mails;
    std::vector<KeptCharacter> Characters;
    std::string Later;
    static void Fields(auto& self, auto&& wire)
    {
        wire(text<65>(self.Name), self.Empire, self.StoredGold, rest(self.Safebox), rest(self.Mall), rest(self.Mails),
             rest(self.Characters), restText(self.Later));
    }
};

struct KeptGuild
{
    Guild Guild;
    std::vector<KeptName> Lands; // their places
    static void Fields(auto& self, auto&& wire) { wire(self.Guild, rest(self.Lands)); }
};

struct KeptBuildings
{
    std::vector<Building> Buildings;
    static void Fields(auto& self, auto&& wire) { wire(rest(self.Buildings)); }
};

struct KeptTrade
{
    uint32_t Vnum = 0;
    int32_t Count = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count); }
};

struct KeptMarket // limited rewards of quests
{
    int64_t Opened = 0; // Unix seconds
    std::vector<KeptTrade> Traded;
    static void Fields(auto& self, auto&& wire) { wire(self.Opened, rest(self.Traded)); }
};

// ---- lines. Each record is one line, written by Written() and read by Read().

template<class Record> std::string Written(const Record& record) { return Print(record, PrintMode::ForSaving) + "\n"; }

void TakeLater(Json& fields) // puts fields that an older version has kept back into their place
{
    if (auto* all = fields.As<Json::Array>()) std::ranges::for_each(*all, TakeLater);
    if (auto* members = fields.As<Json::Object>())
        for (auto& [name, value] : *members)
            TakeLater(value);
    const Json* kept = fields.Find("Later");
    const auto later = Json::Parse(kept && kept->As<std::string>() ? *kept->As<std::string>() : "");
    if (const auto* members = later ? later->As<Json::Object>() : nullptr)
        for (const auto& [name, value] : *members)
            fields[name] = value;
}

template<class Record> Record Read(const std::string& line)
{
    Record record;
    Json fields = ReadTypedFields(line);
    TakeLater(fields);
    TypedPacket<Record, false>(record, fields); // a newer version may have written more fields
    return record;
}

std::vector<KeptItem> Packed(const ItemContainer& box)
{
    std::vector<KeptItem> items;
    for (const auto& [cell, item] : box.Items)
        items.push_back({uint16_t(cell), item.Vnum, item.Count, item.Sockets, item.Attr});
    return items;
}

void Unpack(const std::vector<KeptItem>& items, ItemContainer& box)
{
    box.Items.clear();
    for (const KeptItem& item : items)
        if (item.Cell < box.CellCount())
            box.Items[item.Cell] = {item.Vnum, item.Count, 0, 0, item.Sockets, item.Attributes};
}

std::vector<KeptLasting> Packed(const std::vector<StatusEffect>& all)
{
    std::vector<KeptLasting> kept;
    for (const StatusEffect& one : all)
        kept.push_back({one.type, one.flag, one.skill, one.point, one.value, int32_t((one.end - Now()) / 1000)});
    return kept;
}

KeptCharacter Packed(const Character& from, size_t slot)
{
    KeptCharacter kept;
    kept.Slot = uint8_t(slot);
    kept.Info = from.info;
    if (from.hasPlayed) kept.Points.assign(from.points.begin(), from.points.end());
    kept.Items = Packed(from.items);
    kept.DragonSouls = Packed(from.dragonSouls);
    kept.QuickSlots = from.quickSlots;
    kept.Skills = from.skills;
    kept.DoneQuests.assign(from.doneQuests.begin(), from.doneQuests.end());
    kept.TakenQuests.assign(from.takenQuests.begin(), from.takenQuests.end());
    for (const std::string& name : from.friends)
        kept.Friends.push_back({name});
    for (const auto& [id, progress] : from.collections)
        kept.Collections.push_back(progress);
    for (const auto& [action, with] : from.webActions)
        kept.WebDeeds.push_back({action, with});
    for (const auto& [what, count] : from.kills)
        kept.Kills.push_back({what.first, what.second, count});
    kept.Feats.assign(from.objectives.begin(), from.objectives.end());
    kept.Refuses = from.refuses;
    kept.WantsHints = from.wantsHints;
    kept.UsesCombo = from.usesCombo;
    kept.PkMode = from.pkMode;
    kept.Later = from.later;
    kept.Gifts.assign(from.gifts.begin(), from.gifts.end());
    kept.StatusEffect = Packed(from.effects);
    for (const auto& [slot, wanted] : from.emptySlots)
        kept.EmptySlots.push_back({slot, wanted});
    for (const std::chrono::sys_days day : from.days)
        kept.Days.push_back(int32_t(day.time_since_epoch().count()));
    return kept;
}

void Unpack(const KeptCharacter& kept, Character& to)
{
    to.info = kept.Info;
    to.hasPlayed = !kept.Points.empty();
    std::copy_n(kept.Points.begin(), std::min(kept.Points.size(), to.points.size()), to.points.begin());
    if (to.hasPlayed) to.worn.clear();
    if (to.worn.empty())
    {
        Unpack(kept.Items, to.items);
        Unpack(kept.DragonSouls, to.dragonSouls);
    }
    to.quickSlots = kept.QuickSlots;
    to.skills = kept.Skills;
    to.doneQuests.insert(kept.DoneQuests.begin(), kept.DoneQuests.end());
    to.takenQuests.insert(kept.TakenQuests.begin(), kept.TakenQuests.end());
    for (const KeptName& one : kept.Friends)
        to.friends.insert(one.Name);
    for (const PacketCollectionItem& progress : kept.Collections)
        to.collections[progress.CollectionId] = progress;
    for (const KeptDeed& one : kept.WebDeeds)
        to.webActions.emplace(one.Deed, one.With);
    for (const KeptKills& one : kept.Kills)
        to.kills[{one.Quest, one.Race}] = one.Count;
    to.objectives.insert(kept.Feats.begin(), kept.Feats.end());
    to.refuses = kept.Refuses;
    to.wantsHints = kept.WantsHints;
    to.usesCombo = kept.UsesCombo;
    to.pkMode = kept.PkMode;
    to.later = kept.Later;
    to.gifts.insert(kept.Gifts.begin(), kept.Gifts.end());
    constexpr uint32_t RedPotion = 27001, BluePotion = 27004;
    for (const KeptEmptySlot& one : kept.EmptySlots)
        to.emptySlots[one.Slot] = one.Vnum ? one.Vnum : one.WasRed ? RedPotion : BluePotion;
    for (const int32_t day : kept.Days)
        to.days.emplace(std::chrono::days(day));
    for (const KeptLasting& one : kept.StatusEffect)
        to.effects.push_back({.type = one.Type,
                              .point = one.Point,
                              .value = one.Value,
                              .flag = one.Flag,
                              .end = Now() + one.Seconds * 1000ll,
                              .skill = one.Skill});
}

void ReadGuild(World& world, const std::string& line)
{
    const auto kept = Read<KeptGuild>(line);
    Guild* known = world.FindGuild(kept.Guild.Info.Name);
    (known ? *known : world.guilds.emplace_back()) = kept.Guild;
    world.KeepId(kept.Guild.Info.GuildID);
    for (Land& land : world.lands)
        if (land.Guild == kept.Guild.Info.Name) land.Guild.clear();
    for (const KeptName& place : kept.Lands)
        if (Land* land = FindBy(world.lands, place.Name, &Land::Place)) land->Guild = kept.Guild.Info.Name;
}

std::string PrintGuilds(const World& world)
{
    std::string text;
    for (const Guild& guild : world.guilds)
    {
        KeptGuild kept{guild, {}};
        for (const Land& land : world.lands)
            if (land.Guild == guild.Info.Name) kept.Lands.push_back({land.Place});
        text += Written(kept);
    }
    KeptBuildings built{world.builtBefore};
    for (const auto& [vid, one] : world.entities)
        if (one->type == TYPE_BUILDING)
            built.Buildings.push_back(
                {one->race, int32_t(one->Goal().x * 100), int32_t(one->Goal().y * 100), int32_t(one->facing)});
    return text + Written(built);
}

void ReadMarket(World& world, const std::string& line)
{
    const auto kept = Read<KeptMarket>(line);
    world.opened = kept.Opened;
    for (const KeptTrade& one : kept.Traded)
        world.traded[one.Vnum] = one.Count;
}

std::string PrintMarket(const World& world)
{
    KeptMarket kept{world.opened, {}};
    for (const auto& [vnum, count] : world.traded)
        kept.Traded.push_back({vnum, count});
    return Written(kept);
}

void ReopenShop(World& world, const OfflineShop& kept, uint32_t owner)
{
    for (const OfflineshopItemInfo& item : kept.Items)
        world.KeepId(item.ItemId);
    for (const OfflineshopSafeboxItem& item : kept.Returned)
        world.KeepId(item.Id);
    world.offlineShops[owner] = kept;
}

void ReadAccount(World& world, const std::string& line)
{
    const auto kept = Read<KeptAccount>(line);
    Account* account = world.FindAccount(kept.Name);
    if (!account) return; // the world's file doesn't have it any more
    account->empire = kept.Empire;
    account->storedGold = kept.StoredGold;
    account->mails = kept.Mails;
    account->later = kept.Later;
    Unpack(kept.Safebox, account->safebox);
    Unpack(kept.Mall, account->mall);
    auto fromFile = std::exchange(account->characters, {});
    for (const KeptCharacter& character : kept.Characters)
        if (character.Slot < account->characters.size())
        {
            Character& to = account->characters[character.Slot];
            // A character who has never played still gets the items that the world's file gives.
            if (Character& given = fromFile[character.Slot];
                character.Points.empty() && given.info.Name == character.Info.Name)
                to = std::move(given);
            Unpack(character, to);
            world.KeepId(character.Info.Id);
            for (const OfflineShop& shop : character.OwnShop)
                ReopenShop(world, shop, character.Info.Id);
        }
}
}

// Writes the text to a new file beside `path`. Returns its name; none on failure.
static std::optional<std::string> CopyOf(const std::string& path, const std::string& text)
{
    for (int number = 1;; ++number)
        if (const std::string copy = fmt::format("{}.unread{}", path, number); !Files::Exists(copy))
            return Files::Write(copy, text) ? std::optional(copy) : std::nullopt;
}

std::string LoadSavedGame(World& world, const std::string& path)
{
    const auto text = Files::Read(path);
    if (!text) return Files::Exists(path) ? path : "";
    bool isWhole = true;
    std::istringstream lines(*text);
    for (std::string line; std::getline(lines, line);)
        try
        {
            if (line.starts_with("{Guild:"))
                ReadGuild(world, line);
            else if (line.starts_with("{Buildings:"))
                world.builtBefore = Read<KeptBuildings>(line).Buildings;
            else if (line.starts_with("{Opened:"))
                ReadMarket(world, line);
            else if (line.starts_with("{Name:"))
                ReadAccount(world, line);
            else
                throw PacketError("Nobody knows what this is: " + line.substr(0, 20));
        }
        catch (const std::exception& failure)
        {
            Platform::Log::Write(LogLevel::Error, fmt::format("{}: {}", path, failure.what()), "Server");
            isWhole = false;
        }
    return isWhole ? "" : CopyOf(path, *text).value_or(path); // Save() leaves out the lines that weren't read
}

bool SaveGame(const World& world, const std::string& path)
{
    std::string text;
    for (const Account& account : world.accounts)
    {
        KeptAccount kept{account.name,
                         account.empire,
                         account.storedGold,
                         Packed(account.safebox),
                         Packed(account.mall),
                         account.mails,
                         {},
                         account.later};
        for (size_t i = 0; i < account.characters.size(); ++i)
            if (const Character& character = account.characters[i]; character.info.Id)
            {
                kept.Characters.push_back(Packed(character, i));
                if (character.hasPlayed && account.connection && account.connection->Playing() == &character)
                {
                    kept.Characters.back().Info = account.connection->OwnInfo();
                    std::ranges::copy(account.connection->OwnPoints(), kept.Characters.back().Points.begin());
                    if (const WorldEntity* body = world.FindEntity(character.Vid()))
                        kept.Characters.back().StatusEffect = Packed(body->effects);
                }
                const auto shop = world.offlineShops.find(character.info.Id);
                if (shop != world.offlineShops.end() && !shop->second.IsUnused())
                    kept.Characters.back().OwnShop.push_back(shop->second);
            }
        text += Written(kept);
    }
    return Files::Write(path, text + PrintGuilds(world) + PrintMarket(world));
}
}
