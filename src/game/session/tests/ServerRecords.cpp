#include "ServerRecords.h"
#include "TradingPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace GameMain::Testing
{
ItemAmounts CountOwnedItems(DevServer::World& world, const DevServer::Account& account,
                            const DevServer::Character& character)
{
    ItemAmounts amounts;
    for (const DevServer::ItemContainer* container :
         {&character.items, &character.dragonSouls, &account.safebox, &account.mall})
        for (const auto& [cell, item] : container->Items)
            Add(amounts, item);
    const DevServer::OfflineShop& shop = world.offlineShops[character.info.Id];
    for (const OfflineshopItemInfo& offer : shop.Items)
        Add(amounts, offer.Item.ToGameItemData());
    for (const OfflineshopSafeboxItem& returned : shop.Returned)
        Add(amounts, returned.Item.ToGameItemData());
    Add(amounts, Gold, character.points[POINT_GOLD] + int64_t(account.storedGold) + int64_t(shop.Earned));
    return amounts;
}

WindowContents ExpectedWindows(DevServer::World& world, const DevServer::Character& character,
                               const WindowContents& shown)
{
    WindowContents contents;
    for (int32_t point = 0; point < POINT_MAX_NUM; ++point)
        if (!IsCalculatedByClient(point))
            SetCell(contents, "point", point, std::to_string(character.points[size_t(point)]));
    for (const auto& [cell, item] : character.items.Items)
        SetCell(contents, "bag", cell, ToText(item));
    for (const auto& [cell, item] : character.dragonSouls.Items)
        SetCell(contents, "souls", cell, ToText(item));
    for (size_t slot = 0; slot < character.quickSlots.size(); ++slot)
        SetCell(contents, "quick slots", int32_t(slot), ToText(character.quickSlots[slot]));
    DevServer::GameConnection& connection = *world.FindByVid(character.Vid()).player;
    if (const DevServer::ItemContainer* storage = connection.inventory.ContainerOf(SAFEBOX))
        for (const auto& [cell, item] : storage->Items)
            SetCell(contents, "storage", cell, ToText(item));
    for (const auto& [owner, shop] : world.offlineShops)
        if (shown.contains(fmt::format("offline shop {}", owner)))
            SetCell(contents, "offline shop", int32_t(owner), ToText(shop.Items));
    return contents;
}

// ---- what the server knows

static void AddExpectedParty(DevServer::World& world, DevServer::GameConnection& player, WindowContents& contents)
{
    using namespace DevServer;
    const Party* party = world.parties.Of(player.Id());
    if (!party) return;
    SetCell(contents, "party mode", 0, std::string(EnumName(party->mode)));
    for (const auto& [pid, member] : party->members)
    {
        const WorldEntity* body = world.FindEntity(world.FindByPid(pid).vid);
        const bool isHere =
            body && world.atlas.MapAt(body->Destination()) == world.atlas.MapAt(player.Body().Destination());
        const int64_t health = isHere ? std::max(Fights::HealthOf(*body), 0) : 0;
        const int64_t maxHealth = isHere ? Fights::MaxHealthOf(*body) : 1;
        SetCell(contents, "party", int32_t(pid),
                fmt::format("{} {} {} {}", member.name, EnumName(member.role),
                            std::min<int64_t>((health * 100 + maxHealth - 1) / maxHealth, 100),
                            isHere ? body->Vid() : 0));
    }
}

static void AddExpectedGuild(DevServer::World& world, const DevServer::GameConnection& player, WindowContents& contents)
{
    DevServer::Guild* guild = world.guilds.Of(player.Id());
    if (!guild) return;
    if (world.wars.IsInWar(guild->Info.GuildID)) SetCell(contents, "may have enemies", 0, "true");
    SetCell(contents, "guild", 0,
            fmt::format("{} {}, {} members, level {}, {}, led by {}", guild->Info.GuildID, guild->Info.Name,
                        guild->Members.size(), guild->Info.Level, guild->Info.Exp,
                        guild->Member(guild->Info.MasterPID)->Name));
    for (const PacketGCGuildSubMember& member : guild->Members)
    {
        SetCell(contents, "guild member", int32_t(member.PID),
                fmt::format("{} {} {}", member.Name, member.Grade, member.Offer));
        if (member.PID != player.Id())
            contents["comrade " + member.Name] = world.FindByPid(member.PID).pid ? "Online" : "Offline";
    }
}

WindowContents ExpectedRelations(DevServer::World& world, DevServer::GameConnection& player,
                                 DevServer::GameConnection& other)
{
    WindowContents contents;
    AddExpectedParty(world, player, contents);
    AddExpectedGuild(world, player, contents);
    for (const std::string& name : player.CurrentCharacter()->friends)
        contents["friend " + name] = world.FindByName(name).pid ? "Online" : "Offline";
    SetCell(contents, "can act", 0, fmt::format("{}", !DevServer::Fights::IsDead(player.Body())));
    const DevServer::ActiveDuels& duels = world.duels;
    const uint32_t ownVid = player.Body().Vid(), otherVid = other.Body().Vid();
    if (duels.HasChallenged(otherVid, ownVid)) SetCell(contents, "may accept duel", 0, "true");
    if (duels.HasChallenged(ownVid, otherVid)) SetCell(contents, "awaits duel", 0, "true");
    if (player.view.Sees(other.Body()))
        SetCell(contents, "can attack", 0,
                fmt::format("{}", DevServer::Fights::CanAttack(world, player.Body(), other.Body())));
    return contents;
}

std::string DescribeDifferences(WindowContents shown, WindowContents expected)
{
    std::string text;
    std::set<std::string> cells;
    for (const WindowContents* contents : {&shown, &expected})
        for (const auto& [cell, item] : *contents)
            cells.insert(cell);
    for (const std::string& cell : cells)
        if (shown[cell] != expected[cell])
            text += fmt::format(" {}: [{}] instead of [{}],", cell, shown[cell], expected[cell]);
    return text;
}
}
