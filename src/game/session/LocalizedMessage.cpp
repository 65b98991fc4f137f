#include "session/LocalizedMessage.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/ItemManager.h"
#include "net/PacketReader.h"
#include "runtime/Fields.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
constexpr size_t MaxArguments = 4;

template<class T> T Take(PacketReader& reader)
{
    T value{};
    reader(value);
    return value;
}

std::string TakeText(PacketReader& reader)
{
    const auto bytes = reader.Take(Take<uint16_t>(reader));
    return RepairUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::string EmpireName(uint8_t empire)
{
    return TR::LocalizeSystem(empire >= 1 && empire <= 3 ? std::to_string(788 + empire) : "188");
}
std::string BonusName(uint8_t bonus)
{
    return TR::LocalizeSystem(std::to_string(791 + (bonus >= 1 && bonus <= 4 ? bonus : 1)));
}
std::string ItemName(int32_t id)
{
    const auto* item = ItemManager::Get(uint32_t(id));
    return item ? TR::LocalizeItem(item->GetLocaleName(), false) : "???";
}

// Returns the raw argument, and the value that players see.
std::pair<FormatArg, FormatArg> TakeArgument(PacketReader& reader, uint8_t tag)
{
    const auto same = [](FormatArg value) { return std::pair(value, value); };
    const auto named = [](auto value, const auto& name) { return std::pair<FormatArg, FormatArg>(value, name(value)); };
    switch (tag)
    {
    case 1: return same(Take<int8_t>(reader));
    case 2: return same(Take<int16_t>(reader));
    case 3: return same(Take<int32_t>(reader));
    case 4: return same(Take<int64_t>(reader));
    case 5: return same(Take<uint8_t>(reader));
    case 6: return same(Take<uint16_t>(reader));
    case 7: return same(Take<uint32_t>(reader));
    case 8: return same(Take<uint64_t>(reader));
    case 9: return same(Take<float>(reader));
    case 10: return same(Take<double>(reader));
    case 11: return same(GameChat::RemoveRichText(TakeText(reader))); // may be written by players
    case 12: return named(Take<uint8_t>(reader), EmpireName);
    case 13: return named(Take<uint8_t>(reader), BonusName);
    case 14: return named(Take<int32_t>(reader), ItemName);
    default: throw PacketError("there is no such kind of argument");
    }
}
}

LocalizedMessage LocalizedMessage::Read(std::span<const uint8_t> bytes)
{
    constexpr uint8_t AsShown = 15; // this tag replaces the previous raw argument by the value that players see
    LocalizedMessage message;
    PacketReader reader(bytes);
    reader(message.Type);
    message.Key = EnumServerTextType(Take<uint16_t>(reader));
    while (const auto tag = Take<uint8_t>(reader))
    {
        if (tag == AsShown)
        {
            Take<uint32_t>(reader);
            if (message.Raw.empty()) throw PacketError("there is no argument to show");
            message.Raw.back() = message.Shown.back();
            continue;
        }
        if (message.Raw.size() == MaxArguments) throw PacketError("there are too many arguments");
        auto [raw, shown] = TakeArgument(reader, tag);
        message.Raw.push_back(std::move(raw));
        message.Shown.push_back(std::move(shown));
    }
    return message;
}

std::optional<uint32_t> LocalizedMessage::GetUInt(size_t index) const
{
    uint32_t number = 0;
    return index < Raw.size() && ReadField(Raw[index].Write(), number) ? std::optional(number) : std::nullopt;
}

std::string LocalizedMessage::GetFormat() const { return TR::LocalizeSystem(std::to_string(Key)); }
}
