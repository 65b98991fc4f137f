#include "core/GameTypes.h"
#include "core/Timer.h"
#include "model/ItemManager.h"
#include "screens/items/ItemTooltipText.h"

// The tooltip's lines about sockets and time limits.
namespace GameMain
{
namespace
{
// Returns the kind of a socket from its content, which is the kind itself for an empty socket, or else an item ID.
EnumRuvekSocketType GetRuvekSocketType(uint32_t content)
{
    if (content < RUVEK_SOCKET_TYPE_MAX) return EnumRuvekSocketType(content);
    const MetaData::ItemData* kind = ItemManager::Get(content);
    if (!kind) return RUVEK_SOCKET_TYPE_NONE;
    if (kind->GetRuvekSubType() == RUVEK_NORMAL) return RUVEK_SOCKET_TYPE_SILVER;
    if (kind->GetRuvekSubType() == RUVEK_GOLD) return RUVEK_SOCKET_TYPE_GOLD;
    const std::string_view use = kind->GetUseType();
    const bool isJewel = use == "USE_PUT_INTO_ACCESSORY_SOCKET" || use == "USE_PUT_INTO_RING_SOCKET" ||
                         use == "USE_PUT_INTO_BELT_SOCKET";
    return isJewel ? RUVEK_SOCKET_TYPE_SILVER : RUVEK_SOCKET_TYPE_NONE;
}

// Items from the mall have 1 as their third value, and the end of their time in the third socket.
bool IsFromMall(const MetaData::ItemData& kind) { return kind.GetValue(2) == 1; }

std::string FormatTimeLeft(int64_t seconds)
{
    return TR::LocalizeGame("LEFT_TIME") + " : " +
           TimeHelper::SecondToDHM(int32_t(std::min<int64_t>(seconds, INT32_MAX)));
}
}

// ---- sockets

// Shows the sockets of weapons and armour, unless they are all missing or empty silver ones.
void ItemTooltipText::AppendRuvekSlotInfo()
{
    const auto isWorthShowing = [](int32_t content) {
        return uint32_t(content) >= RUVEK_SOCKET_TYPE_GOLD &&
               GetRuvekSocketType(uint32_t(content)) != RUVEK_SOCKET_TYPE_NONE;
    };
    if (std::ranges::none_of(_sockets, isWorthShowing)) return;
    for (size_t i = 0; i < _sockets.size(); i++)
        AppendRuvekSocketData(i, uint32_t(Socket(i)));
}

// Shows a socket with its content, see GetRuvekSocketType(). `bonuses` replace those of the stone in it.
void ItemTooltipText::AppendRuvekSocketData(size_t index, uint32_t content, const std::array<std::string, 3>& bonuses,
                                            int32_t secondsLeft)
{
    const EnumRuvekSocketType type = GetRuvekSocketType(content);
    if (type == RUVEK_SOCKET_TYPE_NONE) return;
    UILogicRuvekSocket& socket = _tooltip.GetSocket(index);
    socket.SetSocketType(type);
    socket.HideImage();
    socket.HideAll();
    std::string name = TR::LocalizeGame("TOOLTIP_SOCKET_EMPTY");
    if (const ItemData* stone = content < RUVEK_SOCKET_TYPE_MAX ? nullptr : ItemManager::Get(content))
    {
        socket.SetSocketImage(stone->GetItemIcon());
        socket.ShowImage();
        name = TR::LocalizeItem(stone->GetLocaleName(), false);
        const auto getLine = [&](int32_t i) {
            if (!bonuses[size_t(i)].empty()) return bonuses[size_t(i)];
            if (content == ERROR_RUVEK_STONE)
                return i == 0 ? TR::LocalizeGame("TOOLTIP_APPLY_NOAFFECT") : std::string();
            const MetaData::ItemApply bonus = stone->GetAffect(i);
            return UITooltip::GetAffectString(bonus.Type, int32_t(bonus.Value));
        };
        socket.SetAffectString1(getLine(0), UITooltip::POSITIVE_COLOR);
        socket.SetAffectString2(getLine(1), UITooltip::POSITIVE_COLOR);
        socket.SetAffectString3(getLine(2), UITooltip::POSITIVE_COLOR);
        if (secondsLeft) socket.SetLeftTimeText(FormatTimeLeft(secondsLeft), UITooltip::POSITIVE_COLOR);
    }
    socket.SetSocketName(name, UITooltip::NORMAL_COLOR);
    socket.Show();
}

// Shows the jewels of accessories and belts. The sockets of such an item hold numbers: how many jewels it has, how many
// there is room for, and the seconds left of the last jewel.
void ItemTooltipText::AppendAccessoryRuvekSlotInfo(uint32_t jewelId)
{
    const int32_t jewelCount = std::min(Socket(0), ACCESSORY_SOCKET_MAX_SIZE);
    const int32_t socketCount = std::min(Socket(1), ACCESSORY_SOCKET_MAX_SIZE);
    const int32_t lastJewelSeconds = Socket(2);
    for (int32_t i = 0; i < socketCount; i++)
    {
        std::array<std::string, 3> bonuses;
        for (int32_t line = 0; line < ITEM_APPLY_MAX_NUM; line++)
        {
            const MetaData::ItemApply bonus = _item.GetAffect(line);
            const auto value = int32_t(bonus.Value);
            const int32_t addedByJewel = GetJewelBonus(value, i + 1) - GetJewelBonus(value, i);
            bonuses[size_t(line)] = UITooltip::GetAffectString(bonus.Type, addedByJewel);
        }
        const bool hasJewel = i < jewelCount;
        const bool isLastJewel = i == jewelCount - 1;
        AppendRuvekSocketData(size_t(i), hasJewel ? jewelId : uint32_t(RUVEK_SOCKET_TYPE_SILVER), bonuses,
                              isLastJewel ? lastJewelSeconds : 0);
    }
}

// ---- time limits

void ItemTooltipText::AppendAllLimitInfo()
{
    if (_isCollectionItem) return;
    if (IsAutoPotion(uint32_t(_item.Id))) return; // its sockets hold no times
    // The first test also finds the bouquet, a weapon whose subtype has the same number. It has no time limit.
    if (_item.SubType == USE_SPECIAL || _item.Type == ITEM_TYPE_UNIQUE)
        AppendTimeOfSpecialItem();
    else
        AppendTimeOfOtherItem();
}

void ItemTooltipText::AppendTimeOfSpecialItem()
{
    const auto limits = std::array{_item.GetLimit(0), _item.GetLimit(1)};
    const auto realTime = std::ranges::find(limits, LIMIT_REAL_TIME, &MetaData::ItemLimit::Type);
    const auto wearTime = std::ranges::find(limits, LIMIT_TIMER_BASED_ON_WEAR, &MetaData::ItemLimit::Type);
    if (realTime != limits.end())
        AppendRealTimeLimit(realTime->Value);
    else if (IsFromMall(_item))
    {
        if (EndTimeIn(2) >= 1) AppendEndTime(EndTimeIn(2));
    }
    else if (const int64_t minutesLeft = Socket(2); minutesLeft >= 1)
        AppendTimeLeft(minutesLeft * 60, UITooltip::POSITIVE_COLOR);
    else if (wearTime != limits.end())
        AppendTimeLeft(Socket(0) ? Socket(0) : wearTime->Value, UITooltip::POSITIVE_COLOR);
}

void ItemTooltipText::AppendTimeOfOtherItem()
{
    const int64_t now = Timer::Instance().GetTimestamp();
    bool isTimeShown = false;
    for (const MetaData::ItemLimit& limit : {_item.GetLimit(0), _item.GetLimit(1)})
    {
        switch (limit.Type)
        {
        case LIMIT_REAL_TIME_START_FIRST_USE:
        {
            const bool isUsed = Socket(1);
            const int64_t duration = Socket(0) ? Socket(0) : limit.Value;
            AppendEndTime(isUsed ? EndTimeIn(0) : now + duration);
            isTimeShown = true;
            break;
        }
        case LIMIT_REAL_TIME:
            AppendRealTimeLimit(limit.Value);
            isTimeShown = true;
            break;
        case LIMIT_TIMER_BASED_ON_WEAR:
            if (const int32_t secondsLeft = Socket(0))
                AppendEndTime(now + secondsLeft);
            else // used up: new items have their full time in the socket
                _tooltip.AppendDescription(TR::LocalizeGame("CANNOT_USE"), UITooltip::DISABLE_COLOR);
            isTimeShown = true;
            break;
        default:
            if (isTimeShown || !IsFromMall(_item) || EndTimeIn(2) < 1) break;
            AppendEndTime(EndTimeIn(2));
            isTimeShown = true;
        }
    }
}

// The time begins when a player gets the item. Until then, the first socket is empty.
void ItemTooltipText::AppendRealTimeLimit(int64_t duration)
{
    AppendEndTime(Socket(0) ? EndTimeIn(0) : Timer::Instance().GetTimestamp() + duration);
}

void ItemTooltipText::AppendEndTime(int64_t unixSeconds)
{
    constexpr int32_t Day = 24 * 60 * 60;
    const int64_t secondsLeft = std::max<int64_t>(unixSeconds - Timer::Instance().GetTimestamp(), 0);
    AppendTimeLeft(secondsLeft, secondsLeft < Day ? UITooltip::NEGATIVE_COLOR : UITooltip::POSITIVE_COLOR);
}

void ItemTooltipText::AppendTimeLeft(int64_t seconds, glm::vec4 colour)
{
    _tooltip.AppendDescription(FormatTimeLeft(seconds), colour);
}
}
