#include "TradeRecords.h"
#include <fmt/ranges.h>
#include <sstream>

namespace GameMain::Testing
{
// ---- amounts

void Add(ItemAmounts& amounts, const std::string& item, int64_t count)
{
    amounts[item] += count;
    if (amounts[item] == 0) amounts.erase(item);
}

void Add(ItemAmounts& amounts, const GameItemData& item, int64_t factor)
{
    if (!item.Vnum) return;
    if (item.Vnum == VNUM_MONEY) return Add(amounts, Gold, factor * item.Sockets[0]); // the amount
    std::string name = std::to_string(item.Vnum);
    if (item.HasAnySocket()) name += fmt::format("[{}]", fmt::join(item.Sockets, ","));
    for (const PlayerItemAttribute& bonus : item.Attr)
        if (bonus.Type) name += fmt::format("+{}:{}", bonus.Type, bonus.Value);
    Add(amounts, name, factor * item.Count);
}

void Add(ItemAmounts& amounts, const ItemAmounts& others, int64_t factor)
{
    for (const auto& [item, count] : others)
        Add(amounts, item, factor * count);
}

ItemAmounts Purchase(const GameItemData& item, int64_t price)
{
    ItemAmounts gains;
    Add(gains, item);
    Add(gains, Gold, -price);
    return gains;
}

std::string ToText(const ItemAmounts& amounts)
{
    std::string text;
    for (const auto& [item, count] : amounts)
        text += fmt::format("{}{} {}", text.empty() ? "" : " ", item, count);
    return text;
}

std::string ToText(const GameItemData& item)
{
    ItemAmounts amounts;
    Add(amounts, item);
    return ToText(amounts);
}

static ItemAmounts ParseAmounts(const std::string& text)
{
    ItemAmounts amounts;
    std::istringstream words(text);
    std::string item;
    for (int64_t count = 0; words >> item >> count;)
        Add(amounts, item, count);
    return amounts;
}

// ---- expected changes: "2 1;27001 10 gold -30000;..."

std::string ToText(const ExpectedChange& change)
{
    std::string text = fmt::format("{} {:d}", int(change.partner), change.isCertain);
    for (const ItemAmounts& outcome : change.outcomes)
        text += ";" + ToText(outcome);
    return text;
}

ExpectedChange ParseChange(const std::string& text)
{
    std::istringstream parts(text);
    std::string part;
    std::getline(parts, part, ';');
    ExpectedChange change{.partner = ExpectedChange::Partner(part[0] - '0'), .isCertain = part[2] == '1'};
    while (std::getline(parts, part, ';'))
        change.outcomes.push_back(ParseAmounts(part));
    return change;
}

// ---- window contents: "bag 5=27001 50;..."

void SetCell(WindowContents& contents, const char* window, int32_t cell, const std::string& text)
{
    if (!text.empty()) contents[fmt::format("{} {}", window, cell)] = text;
}

std::string ToText(QuickSlot slot)
{
    return slot.Type == SLOT_TYPE_NONE ? "" : fmt::format("{} {}", int(slot.Type), slot.Position);
}

std::string ToText(const std::vector<OfflineshopItemInfo>& offers)
{
    std::string text;
    for (const OfflineshopItemInfo& offer : offers)
        text += ToText(Purchase(offer.Item.ToGameItemData(), int64_t(offer.PriceInfo.Gold))) + ", ";
    return text;
}

std::string ToText(const WindowContents& contents)
{
    std::string text;
    for (const auto& [cell, item] : contents)
        text += cell + "=" + item + ";";
    return text;
}

WindowContents ParseContents(const std::string& text)
{
    std::istringstream parts(text);
    WindowContents contents;
    for (std::string part; std::getline(parts, part, ';');)
        contents[part.substr(0, part.find('='))] = part.substr(part.find('=') + 1);
    return contents;
}
}
