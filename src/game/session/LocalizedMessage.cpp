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

// Precedes each argument and tells its type.
enum class ArgumentTag : uint8_t {
    End, // no further argument
    Int8,
    Int16,
    Int32,
    Int64,
    UInt8,
    UInt16,
    UInt32,
    UInt64,
    Float,
    Double,
    Text,
    Empire,
    Bonus,
    Item,
    UseShownValue // no argument of its own: replaces the previous raw argument by the value that players see
};

template<class T> T ReadValue(PacketReader& reader)
{
    T value{};
    reader(value);
    return value;
}

std::string ReadText(PacketReader& reader)
{
    const auto bytes = reader.Take(ReadValue<uint16_t>(reader));
    return RepairUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::string SystemText(int number) { return TR::LocalizeSystem(std::to_string(number)); }

std::string EmpireName(uint8_t empire)
{
    constexpr int FirstEmpire = 789, NoEmpire = 188; // numbers of system texts
    return SystemText(empire >= 1 && empire <= 3 ? FirstEmpire + empire - 1 : NoEmpire);
}
std::string BonusName(uint8_t bonus)
{
    constexpr int FirstBonus = 792;
    return SystemText(bonus >= 1 && bonus <= 4 ? FirstBonus + bonus - 1 : FirstBonus); // there is no text for "none"
}
std::string ItemName(int32_t id)
{
    const auto* item = ItemManager::Get(uint32_t(id));
    return item ? TR::LocalizeItem(item->GetLocaleName(), false) : "???";
}

struct Argument
{
    Argument(const FormatArg& value) : Raw(value), Shown(value) {}
    Argument(const FormatArg& raw, const std::string& shown) : Raw(raw), Shown(shown) {}
    FormatArg Raw, Shown;
};

Argument ReadArgument(PacketReader& reader, ArgumentTag tag)
{
    using enum ArgumentTag;
    switch (tag)
    {
    case Int8: return FormatArg(ReadValue<int8_t>(reader));
    case Int16: return FormatArg(ReadValue<int16_t>(reader));
    case Int32: return FormatArg(ReadValue<int32_t>(reader));
    case Int64: return FormatArg(ReadValue<int64_t>(reader));
    case UInt8: return FormatArg(ReadValue<uint8_t>(reader));
    case UInt16: return FormatArg(ReadValue<uint16_t>(reader));
    case UInt32: return FormatArg(ReadValue<uint32_t>(reader));
    case UInt64: return FormatArg(ReadValue<uint64_t>(reader));
    case Float: return FormatArg(ReadValue<float>(reader));
    case Double: return FormatArg(ReadValue<double>(reader));
    case Text: return FormatArg(GameChat::RemoveRichText(ReadText(reader))); // may be written by players
    case Empire:
    {
        const auto empire = ReadValue<uint8_t>(reader);
        return {empire, EmpireName(empire)};
    }
    case Bonus:
    {
        const auto bonus = ReadValue<uint8_t>(reader);
        return {bonus, BonusName(bonus)};
    }
    case Item:
    {
        const auto item = ReadValue<int32_t>(reader);
        return {item, ItemName(item)};
    }
    default: throw PacketError("there is no such kind of argument");
    }
}
}

LocalizedMessage LocalizedMessage::Read(std::span<const uint8_t> bytes)
{
    LocalizedMessage message;
    PacketReader reader(bytes);
    reader(message.Type);
    message.Key = EnumServerTextType(ReadValue<uint16_t>(reader));
    while (true)
    {
        const auto tag = ArgumentTag(ReadValue<uint8_t>(reader));
        if (tag == ArgumentTag::End) return message;
        if (tag == ArgumentTag::UseShownValue)
        {
            ReadValue<uint32_t>(reader); // unused
            if (message.Raw.empty()) throw PacketError("there is no argument to show");
            message.Raw.back() = message.Shown.back();
            continue;
        }
        if (message.Raw.size() == MaxArguments) throw PacketError("there are too many arguments");
        Argument argument = ReadArgument(reader, tag);
        message.Raw.push_back(std::move(argument.Raw));
        message.Shown.push_back(std::move(argument.Shown));
    }
}

std::optional<uint32_t> LocalizedMessage::GetUInt(size_t index) const
{
    uint32_t number = 0;
    return index < Raw.size() && ReadField(Raw[index].Write(), number) ? std::optional(number) : std::nullopt;
}

std::string LocalizedMessage::GetFormat() const { return SystemText(Key); }
}
