#include "core/GameTypes.h"
#include "core/Timer.h"
#include "model/ItemManager.h"
#include "screens/items/ItemTooltipText.h"

// The tooltip's lines about sockets and time limits.
namespace GameMain
{
namespace
{
constexpr int32_t Day = 24 * 60 * 60;

// The kind of a socket. An empty socket holds its kind, a filled one the ID of what is in it.
EnumRuvekSocketType GetRuvekSocketType(uint32_t value)
{
    if (value < RUVEK_SOCKET_TYPE_MAX) return EnumRuvekSocketType(value);
    const MetaData::ItemData* item = ItemManager::Get(value);
    if (!item) return RUVEK_SOCKET_TYPE_NONE;
    if (item->SubType == 0) return RUVEK_SOCKET_TYPE_SILVER;
    if (item->SubType == 1) return RUVEK_SOCKET_TYPE_GOLD;
    const std::string_view use = item->GetUseType();
    const bool isJewel = use == "USE_PUT_INTO_ACCESSORY_SOCKET" || use == "USE_PUT_INTO_RING_SOCKET" ||
                         use == "USE_PUT_INTO_BELT_SOCKET";
    return isJewel ? RUVEK_SOCKET_TYPE_SILVER : RUVEK_SOCKET_TYPE_NONE;
}

std::string LeftTime(int64_t seconds)
{
    return TR::LocalizeGame("LEFT_TIME") + " : " +
           TimeHelper::SecondToDHM(int32_t(std::min<int64_t>(seconds, INT32_MAX)));
}
}

void ItemTooltipText::AppendRuvekSlotInfo()
{
    const auto isStone = [](int32_t value) {
        return uint32_t(value) >= 2 && GetRuvekSocketType(uint32_t(value)) != RUVEK_SOCKET_TYPE_NONE;
    };
    if (std::ranges::none_of(_sockets, isStone)) return;
    for (size_t i = 0; i < _sockets.size(); i++)
        AppendRuvekSocketData(i, uint32_t(Socket(i)));
}

void ItemTooltipText::AppendRuvekSocketData(size_t index, uint32_t material, const std::array<std::string, 3>& affects,
                                            int32_t leftTime)
{
    const EnumRuvekSocketType type = GetRuvekSocketType(material);
    if (type == RUVEK_SOCKET_TYPE_NONE) return;
    UILogicRuvekSocket& socket = _tooltip.GetSocket(index);
    socket.SetSocketType(type);
    socket.HideImage();
    socket.HideAll();
    std::string name = TR::LocalizeGame("TOOLTIP_SOCKET_EMPTY");
    if (const Row* stone = material < RUVEK_SOCKET_TYPE_MAX ? nullptr : ItemManager::Get(material))
    {
        socket.SetSocketImage(stone->GetItemIcon());
        socket.ShowImage();
        name = TR::LocalizeItem(stone->GetLocaleName(), false);
        const auto line = [&](int32_t i) {
            if (!affects[size_t(i)].empty()) return affects[size_t(i)];
            if (material == ERROR_RUVEK_STONE)
                return i == 0 ? TR::LocalizeGame("TOOLTIP_APPLY_NOAFFECT") : std::string();
            const MetaData::ItemApply affect = stone->GetAffect(i);
            return UITooltip::GetAffectString(affect.Type, int32_t(affect.Value));
        };
        socket.SetAffectString1(line(0), UITooltip::POSITIVE_COLOR);
        socket.SetAffectString2(line(1), UITooltip::POSITIVE_COLOR);
        socket.SetAffectString3(line(2), UITooltip::POSITIVE_COLOR);
        if (leftTime) socket.SetLeftTimeText(LeftTime(leftTime), UITooltip::POSITIVE_COLOR);
    }
    socket.SetSocketName(name, UITooltip::NORMAL_COLOR);
    socket.Show();
}

// Accessories and belts use their sockets as numbers: jewels fitted, sockets opened, and seconds left of the last
// jewel.
void ItemTooltipText::AppendAccessoryRuvekSlotInfo(uint32_t material)
{
    const int32_t fitted = std::min(Socket(0), 3), opened = std::min(Socket(1), 3);
    for (int32_t jewel = 0; jewel < opened; jewel++)
    {
        std::array<std::string, 3> affects;
        for (int32_t i = 0; i < 3; i++)
        {
            const MetaData::ItemApply affect = _item.GetAffect(i);
            const auto value = int32_t(affect.Value);
            affects[size_t(i)] =
                UITooltip::GetAffectString(affect.Type, GetJewelBonus(value, jewel + 1) - GetJewelBonus(value, jewel));
        }
        AppendRuvekSocketData(size_t(jewel), jewel < fitted ? material : uint32_t(RUVEK_SOCKET_TYPE_SILVER), affects,
                              jewel + 1 == fitted ? Socket(2) : 0);
    }
}

void ItemTooltipText::AppendAllLimitInfo()
{
    if (_isCollectionItem || IsAutoPotion(uint32_t(_item.Id)))
        return; // an automatic potion's sockets count its content
    const auto limits = std::array{_item.GetLimit(0), _item.GetLimit(1)};
    const bool isFromMall = _item.GetValue(2) == 1; // socket 2 holds the end time
    const auto endIn = [this](size_t socket) { return int64_t(uint32_t(Socket(socket))); }; // Unix seconds, unsigned
    const auto appendEndTime = [this](int64_t end) { return end >= 1 && (AppendEndTime(end), true); };
    const int64_t now = Timer::Instance().GetTimestamp();
    const auto appendRealTime = [&](const MetaData::ItemLimit& limit) {
        AppendEndTime(Socket(0) ? endIn(0) : now + limit.Value); // the time starts when somebody gets the item
    };
    if (_item.SubType == USE_SPECIAL || _item.Type == ITEM_TYPE_UNIQUE)
    {
        if (const auto real = std::ranges::find(limits, LIMIT_REAL_TIME, &MetaData::ItemLimit::Type);
            real != limits.end())
            appendRealTime(*real);
        else if (isFromMall)
            appendEndTime(endIn(2));
        else if (Socket(2) >= 1)
            AppendLeftTime(int64_t(Socket(2)) * 60, UITooltip::POSITIVE_COLOR);
        else if (const auto worn = std::ranges::find(limits, LIMIT_TIMER_BASED_ON_WEAR, &MetaData::ItemLimit::Type);
                 worn != limits.end())
            AppendLeftTime(Socket(0) ? Socket(0) : worn->Value, UITooltip::POSITIVE_COLOR);
        return;
    }
    bool isShown = false;
    for (const MetaData::ItemLimit& limit : limits)
    {
        if (limit.Type == LIMIT_REAL_TIME_START_FIRST_USE)
            AppendEndTime(Socket(1) ? endIn(0) : now + (Socket(0) ? Socket(0) : limit.Value));
        else if (limit.Type == LIMIT_REAL_TIME)
            appendRealTime(limit);
        else if (limit.Type == LIMIT_TIMER_BASED_ON_WEAR)
        {
            if (Socket(0))
                AppendEndTime(now + Socket(0));
            else
                _tooltip.AppendDescription(TR::LocalizeGame("CANNOT_USE"), UITooltip::DISABLE_COLOR);
        }
        else
        {
            isShown = isShown || (isFromMall && appendEndTime(endIn(2)));
            continue;
        }
        isShown = true;
    }
}

void ItemTooltipText::AppendEndTime(int64_t unixSeconds)
{
    const int64_t left = std::max<int64_t>(unixSeconds - Timer::Instance().GetTimestamp(), 0);
    AppendLeftTime(left, left < Day ? UITooltip::NEGATIVE_COLOR : UITooltip::POSITIVE_COLOR);
}

void ItemTooltipText::AppendLeftTime(int64_t seconds, glm::vec4 colour)
{
    _tooltip.AppendDescription(LeftTime(seconds), colour);
}
}
