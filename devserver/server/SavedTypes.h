#pragma once
#include "server/world/Character.h"

// The types of the saved game. Where they differ from those of the model, ToFile() converts to the file's type, and
// FromFile() back. The names of their fields are those in the file.
namespace DevServer
{
struct SavedItem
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

struct SavedName // of any length: the size below only counts in packets
{
    std::string Name;
    static void Fields(auto& self, auto&& wire) { wire(text<25>(self.Name)); }
};

struct SavedWebAction
{
    WebAction Deed = WebAction::ReadMail;
    int32_t With = 0; // ID of the mail, event, reward or day
    static void Fields(auto& self, auto&& wire) { wire(self.Deed, self.With); }
};

struct SavedKills
{
    uint16_t Quest = 0;
    uint32_t Race = 0, Count = 0;
    static void Fields(auto& self, auto&& wire) { wire(self.Quest, self.Race, self.Count); }
};

struct SavedEmptySlot // see Character::emptySlots
{
    uint8_t Slot = 0;
    uint32_t Vnum = 0;
    bool WasRed = false; // in older files, instead of Vnum: a red potion, not a blue one
    static void Fields(auto& self, auto&& wire) { wire(self.Slot, self.Vnum, boolIs1(self.WasRed)); }
};

struct SavedEffect
{
    uint32_t Type = 0, Flag = 0, Skill = 0;
    EnumPointTypes Point = POINT_NONE;
    int32_t Value = 0, Seconds = 0; // Seconds: time left
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Type, self.Flag, self.Skill, self.Point, self.Value, self.Seconds);
    }
};

template<class T> T ToFile(const T& value) { return value; }
template<class T> void FromFile(const T& saved, T& value) { value = saved; }

template<class T> std::vector<T> ToFile(const std::set<T>& all) { return {all.begin(), all.end()}; }
template<class T> void FromFile(const std::vector<T>& saved, std::set<T>& all) { all = {saved.begin(), saved.end()}; }

inline std::vector<int32_t> ToFile(const std::array<int32_t, POINT_MAX_NUM>& points)
{
    return {points.begin(), points.end()};
}
inline void FromFile(const std::vector<int32_t>& saved, std::array<int32_t, POINT_MAX_NUM>& points)
{
    std::copy_n(saved.begin(), std::min(saved.size(), points.size()),
                points.begin()); // other versions have more or fewer
}

inline std::vector<SavedItem> ToFile(const ItemContainer& container)
{
    std::vector<SavedItem> items;
    for (const auto& [cell, item] : container.Items)
        items.push_back({uint16_t(cell), item.Vnum, item.Count, item.Sockets, item.Attr});
    return items;
}
inline void FromFile(const std::vector<SavedItem>& saved, ItemContainer& container)
{
    container.Items.clear();
    for (const SavedItem& item : saved)
    {
        // The flags stay 0, as clients get those of the item table.
        const GameItemData data{item.Vnum, item.Count, 0, 0, item.Sockets, item.Attributes};
        if (item.Cell >= container.CellCount() || !container.Items.emplace(item.Cell, data).second)
            throw PacketError(fmt::format("There is no room for {} in cell {}", item.Vnum, item.Cell));
    }
}

inline std::vector<SavedName> ToFile(const std::set<std::string>& names)
{
    std::vector<SavedName> saved;
    for (const std::string& name : names)
        saved.push_back({name});
    return saved;
}
// Like those below, doesn't clear the container first: a saved character is read into a new, empty one.
inline void FromFile(const std::vector<SavedName>& saved, std::set<std::string>& names)
{
    for (const SavedName& one : saved)
        names.insert(one.Name);
}

inline std::vector<PacketCollectionItem> ToFile(const std::map<uint32_t, PacketCollectionItem>& collections)
{
    std::vector<PacketCollectionItem> saved;
    for (const auto& [id, progress] : collections)
        saved.push_back(progress);
    return saved;
}
inline void FromFile(const std::vector<PacketCollectionItem>& saved,
                     std::map<uint32_t, PacketCollectionItem>& collections)
{
    for (const PacketCollectionItem& progress : saved)
        collections[progress.CollectionId] = progress;
}

inline std::vector<SavedWebAction> ToFile(const std::set<std::pair<WebAction, int32_t>>& actions)
{
    std::vector<SavedWebAction> saved;
    for (const auto& [action, id] : actions)
        saved.push_back({action, id});
    return saved;
}
inline void FromFile(const std::vector<SavedWebAction>& saved, std::set<std::pair<WebAction, int32_t>>& actions)
{
    for (const SavedWebAction& one : saved)
        actions.emplace(one.Deed, one.With);
}

using KillCounts = std::map<std::pair<uint16_t, uint32_t>, uint32_t>;
inline std::vector<SavedKills> ToFile(const KillCounts& kills)
{
    std::vector<SavedKills> saved;
    for (const auto& [questAndRace, count] : kills)
        saved.push_back({questAndRace.first, questAndRace.second, count});
    return saved;
}
inline void FromFile(const std::vector<SavedKills>& saved, KillCounts& kills)
{
    for (const SavedKills& one : saved)
        kills[{one.Quest, one.Race}] = one.Count;
}

inline std::vector<SavedEmptySlot> ToFile(const std::map<uint8_t, uint32_t>& slots)
{
    std::vector<SavedEmptySlot> saved;
    for (const auto& [slot, vnum] : slots)
        saved.push_back({slot, vnum});
    return saved;
}
inline void FromFile(const std::vector<SavedEmptySlot>& saved, std::map<uint8_t, uint32_t>& slots)
{
    constexpr uint32_t RedPotion = 27001, BluePotion = 27004;
    for (const SavedEmptySlot& one : saved)
    {
        if (one.Slot >= QUICKSLOT_MAX_COUNT) throw PacketError(fmt::format("There is no quick slot {}", one.Slot));
        const uint32_t potion = one.WasRed ? RedPotion : BluePotion;
        slots[one.Slot] = one.Vnum ? one.Vnum : potion;
    }
}

// Days are counted from 1970 on.
inline std::vector<int32_t> ToFile(const std::set<std::chrono::sys_days>& days)
{
    std::vector<int32_t> saved;
    for (const std::chrono::sys_days day : days)
        saved.push_back(int32_t(day.time_since_epoch().count()));
    return saved;
}
inline void FromFile(const std::vector<int32_t>& saved, std::set<std::chrono::sys_days>& days)
{
    for (const int32_t day : saved)
        days.emplace(std::chrono::days(day));
}

inline std::vector<SavedEffect> ToFile(const std::vector<StatusEffect>& effects)
{
    std::vector<SavedEffect> saved;
    for (const StatusEffect& one : effects)
        saved.push_back({one.type, one.flag, one.skill, one.point, one.value, int32_t((one.end - Now()) / 1000)});
    return saved;
}
inline void FromFile(const std::vector<SavedEffect>& saved, std::vector<StatusEffect>& effects)
{
    for (const SavedEffect& one : saved)
    {
        if (size_t(one.Point) >= POINT_MAX_NUM) throw PacketError(fmt::format("There is no point {}", int(one.Point)));
        effects.push_back({.type = one.Type,
                           .point = one.Point,
                           .value = one.Value,
                           .flag = one.Flag,
                           .end = Now() + one.Seconds * 1000ll,
                           .skill = one.Skill});
    }
}
}
