#include "server/PacketFromText.h"
#include "core/Log.h"
#include "net/packets/LoginCatalogue.h"
#include "net/packets/PlayCatalogue.h"
#include "net/packets/TradeAndCommunityCatalogue.h"
#include "runtime/Find.h"
#include <algorithm>
#include <map>

namespace DevServer
{
namespace
{
// Parses the text of fields. Blanks and commas separate values; `:` or `=` stands between a name and its value.
class FieldParser
{
public:
    explicit FieldParser(std::string_view text) : _text(text) {}
    Json ReadFields(char end) // up to this character; 0 = the end of the text
    {
        Json::Object fields;
        while (!Skip(end))
        {
            std::string name(ReadWord());
            if (!Skip(':') && !Skip('='))
            {
                const bool isLength = name.front() >= '0' && name.front() <= '9';
                if (isLength) continue; // the printer puts it before lists, and it isn't needed
                Fail("a value for " + name);
            }
            fields.emplace_back(std::move(name), ReadValue());
        }
        return fields;
    }

private:
    static constexpr std::string_view EndsOfWords = " ,:={}[]\"";

    char Peek() // the next character after separators; 0 at the end
    {
        while (!_text.empty() && (_text.front() == ' ' || _text.front() == ','))
            _text.remove_prefix(1);
        return _text.empty() ? '\0' : _text.front();
    }
    bool Skip(char character) // false if another one is next
    {
        if (Peek() != character) return false;
        if (character) _text.remove_prefix(1);
        return true;
    }
    std::string_view ReadWord()
    {
        Peek();
        const std::string_view word = _text.substr(0, _text.find_first_of(EndsOfWords));
        if (word.empty()) Fail("a word");
        _text.remove_prefix(word.size());
        return word;
    }
    Json ReadValue()
    {
        constexpr int MaxDepth = 20;
        if (++_depth > MaxDepth) throw PacketError("The fields are nested too deeply");
        Json value;
        if (Skip('{'))
            value = ReadFields('}');
        else if (Skip('['))
            value = ReadElements();
        else if (Peek() == '"')
            value = ReadQuoted();
        else
            value = ReadUnquoted();
        --_depth;
        return value;
    }
    Json ReadElements()
    {
        Json::Array elements;
        while (!Skip(']'))
            elements.push_back(ReadValue());
        return elements;
    }
    Json ReadUnquoted() // a number, "-" for none, or a name
    {
        const std::string_view word = ReadWord();
        if (const auto number = Json::Parse(word)) return *number;
        return word == "-" ? Json() : Json(word);
    }
    Json ReadQuoted()
    {
        size_t end = 1;
        std::string quoted = "\"";
        while (end < _text.size() && _text[end] != '"')
        {
            const std::string_view letter = _text.substr(end, _text[end] == '\\' ? 2 : 1);
            quoted += letter == "\\x" ? "\\u00" : letter; // the printer and older files write a no-break space as \xa0
            end += letter.size();
        }
        const auto text = Json::Parse(quoted + '"');
        if (!text || end >= _text.size()) Fail("a closed text");
        _text.remove_prefix(end + 1);
        return *text;
    }
    [[noreturn]] void Fail(const std::string& expected) const
    {
        throw PacketError(fmt::format("{} is missing before \"{}\"", expected, _text.substr(0, 20)));
    }

    std::string_view _text; // that hasn't been read yet
    int _depth = 0;
};

const Json::Object& ObjectOf(const Json& fields)
{
    if (const auto* object = fields.As<Json::Object>()) return *object;
    throw PacketError(fields.Write() + " has no fields");
}

// Creates all packets that servers send, by name. The catalogues call Add() with the types of their packets.
struct PacketMakers
{
    PacketMakers()
    {
        AddLoginPackets(*this);
        AddPlayPackets(*this);
        AddTradeAndCommunityPackets(*this);
    }
    template<class... Each> void Add() { (AddWithHeader<Each>(Each::Header), ...); }
    template<class Record> void AddWithHeader(Opcode::Request) {} // clients send these
    template<class Record> void AddWithHeader(Opcode::Response)
    {
        const std::string& name = TypeName<Record>();
        byName.try_emplace(name.substr(name.rfind('.') + 1), [](const Json& fields) -> std::unique_ptr<IncomingPacket> {
            auto packet = std::make_unique<TypedIncomingPacket<Record>>(Record::Header);
            PacketFromText<Record>(packet->record, fields);
            return packet;
        });
    }
    std::map<std::string, std::unique_ptr<IncomingPacket> (*)(const Json& fields), std::less<>> byName;
};
}

std::unique_ptr<IncomingPacket> ReadPacket(std::string_view record, std::string_view fields)
{
    static const PacketMakers makers;
    const auto* make = FindIn(makers.byName, record);
    if (!make) throw PacketError(fmt::format("No packet {} goes to clients", record));
    return (*make)(FieldParser(fields).ReadFields('\0'));
}

Json ReadFields(std::string_view printed)
{
    if (printed.starts_with('{') && printed.ends_with('}')) printed = printed.substr(1, printed.size() - 2);
    return FieldParser(printed).ReadFields('\0');
}

TextFields::TextFields(const Json& fields) : _fields(ObjectOf(fields)) {}

void TextFields::Refuse(const Json& value, std::string_view expected)
{
    throw PacketError(fmt::format("{} is not {}", value.Write(), expected));
}

int64_t TextFields::Number(const Json& value)
{
    if (const auto* number = value.As<int32_t>()) return *number;
    if (const auto* number = value.As<int64_t>()) return *number;
    if (const auto* flag = value.As<bool>()) return *flag;
    Refuse(value, "a whole number");
}

double TextFields::Fraction(const Json& value)
{
    const auto* number = value.As<double>();
    return number ? *number : double(Number(value));
}

const std::string& TextFields::Text(const Json& value)
{
    if (const auto* text = value.As<std::string>()) return *text;
    Refuse(value, "a text");
}

int64_t TextFields::Enumerator(const Json& value, std::span<const EnumEntry> entries, UnknownNames unknown)
{
    if (!value.As<std::string>()) return Number(value);
    int64_t flags = 0; // or a single value
    for (std::string_view rest = Text(value); !rest.empty();)
    {
        const std::string_view name = rest.substr(0, rest.find('|'));
        rest.remove_prefix(std::min(rest.size(), name.size() + 1));
        const auto found = std::ranges::find(entries, name, &EnumEntry::name);
        if (found != entries.end())
            flags |= found->value;
        else if (unknown == UnknownNames::Refuse)
            Refuse(value, fmt::format("one of {}, ...", entries.empty() ? "" : entries.front().name));
    }
    return flags;
}

const Json::Array& TextFields::List(const Json& value, size_t maxSize)
{
    const auto* list = value.As<Json::Array>();
    if (!list || list->size() > maxSize)
        Refuse(value, maxSize == SIZE_MAX ? "a list" : fmt::format("a list of {} at the most", maxSize));
    return *list;
}

const Json* TextFields::FindValue(const std::vector<NamedField>& names, const void* field)
{
    const NamedField* named = FindBy(names, field, &NamedField::address);
    if (!named) return nullptr;
    const auto* entry = FindBy(_fields, named->name, &Json::Object::value_type::first);
    if (!entry) return nullptr;
    ++_usedCount;
    return entry->second.IsNull() ? nullptr : &entry->second;
}

void TextFields::CheckAllUsed() const
{
    if (_usedCount < _fields.size())
        throw PacketError(fmt::format("Not all of {} belongs to it", Json(_fields).Write()));
}
}
