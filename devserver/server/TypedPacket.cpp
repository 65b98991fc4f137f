#include "server/TypedPacket.h"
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
// Blanks and commas separate values; `:` or `=` stands between a name and its value.
class FieldText
{
public:
    explicit FieldText(std::string_view text) : _text(text) {}
    Json Members(char end)
    {
        Json::Object members;
        while (!Takes(end))
        {
            std::string name(Word());
            if (!Takes(':') && !Takes('='))
            {
                if (name.front() >= '0' && name.front() <= '9') continue; // a printed length, which isn't needed
                Fail("a value for " + name);
            }
            members.emplace_back(std::move(name), Value());
        }
        return members;
    }

private:
    static constexpr std::string_view Marks = " ,:={}[]\"";

    char Next() // 0 at the end
    {
        while (!_text.empty() && (_text.front() == ' ' || _text.front() == ','))
            _text.remove_prefix(1);
        return _text.empty() ? '\0' : _text.front();
    }
    bool Takes(char mark)
    {
        if (Next() != mark) return false;
        if (mark) _text.remove_prefix(1);
        return true;
    }
    std::string_view Word()
    {
        Next();
        const std::string_view word = _text.substr(0, _text.find_first_of(Marks));
        if (word.empty()) Fail("a word");
        _text.remove_prefix(word.size());
        return word;
    }
    Json Value()
    {
        if (++_depth > 20) Fail("less depth");
        Json value;
        if (Takes('{'))
            value = Members('}');
        else if (Takes('['))
            value = Elements();
        else if (Next() == '"')
            value = Quoted();
        else
        {
            const std::string_view word = Word();
            const auto number = Json::Parse(word);
            value = number ? *number : word == "-" ? Json() : Json(word);
        }
        --_depth;
        return value;
    }
    Json Elements()
    {
        Json::Array elements;
        while (!Takes(']'))
            elements.push_back(Value());
        return elements;
    }
    Json Quoted()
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
    [[noreturn]] void Fail(const std::string& wanted) const
    {
        throw PacketError(fmt::format("{} is missing before \"{}\"", wanted, _text.substr(0, 20)));
    }

    std::string_view _text;
    int _depth = 0;
};

const Json::Object& Object(const Json& fields)
{
    if (const auto* object = fields.As<Json::Object>()) return *object;
    throw PacketError(fields.Write() + " has no fields");
}

// All packets that servers send, by name.
struct Records
{
    Records()
    {
        AddLoginPackets(*this);
        AddPlayPackets(*this);
        AddTradeAndCommunityPackets(*this);
    }
    template<class... Each> void Add() { (AddWithHeader<Each>(Each::Header), ...); }
    template<class Record> void AddWithHeader(Opcode::Request) {}
    template<class Record> void AddWithHeader(Opcode::Response)
    {
        const std::string& name = TypeName<Record>();
        byName.try_emplace(name.substr(name.rfind('.') + 1), [](const Json& fields) -> std::unique_ptr<IncomingPacket> {
            auto packet = std::make_unique<TypedIncomingPacket<Record>>(Record::Header);
            TypedPacket<Record>(packet->record, fields);
            return packet;
        });
    }
    std::map<std::string, std::unique_ptr<IncomingPacket> (*)(const Json& fields), std::less<>> byName;
};
}

std::unique_ptr<IncomingPacket> ReadTypedPacket(std::string_view record, std::string_view fields)
{
    static const Records records;
    const auto* make = FindIn(records.byName, record);
    if (!make) throw PacketError(fmt::format("No packet {} goes to clients", record));
    return (*make)(FieldText(fields).Members('\0'));
}

Json ReadTypedFields(std::string_view printed)
{
    if (printed.starts_with('{') && printed.ends_with('}')) printed = printed.substr(1, printed.size() - 2);
    return FieldText(printed).Members('\0');
}

TypedFields::TypedFields(const Json& fields) : _fields(Object(fields)) {}

void TypedFields::Refuse(const Json& value, std::string_view wanted)
{
    throw PacketError(fmt::format("{} is not {}", value.Write(), wanted));
}

int64_t TypedFields::Number(const Json& value)
{
    if (const auto* number = value.As<int32_t>()) return *number;
    if (const auto* number = value.As<int64_t>()) return *number;
    if (const auto* flag = value.As<bool>()) return *flag;
    Refuse(value, "a whole number");
}

double TypedFields::Fraction(const Json& value)
{
    const auto* number = value.As<double>();
    return number ? *number : double(Number(value));
}

const std::string& TypedFields::Text(const Json& value)
{
    if (const auto* text = value.As<std::string>()) return *text;
    Refuse(value, "a text");
}

int64_t TypedFields::Member(const Json& value, std::span<const EnumEntry> members, bool knowsAll)
{
    if (!value.As<std::string>()) return Number(value);
    int64_t all = 0;
    for (std::string_view rest = Text(value); !rest.empty();)
    {
        const std::string_view name = rest.substr(0, rest.find('|'));
        rest.remove_prefix(std::min(rest.size(), name.size() + 1));
        const auto found = std::ranges::find(members, name, &EnumEntry::name);
        if (found != members.end())
            all |= found->value;
        else if (knowsAll)
            Refuse(value, fmt::format("one of {}, ...", members.empty() ? "" : members.front().name));
    }
    return all;
}

const Json::Array& TypedFields::List(const Json& value, size_t most)
{
    const auto* list = value.As<Json::Array>();
    if (!list || list->size() > most)
        Refuse(value, most == SIZE_MAX ? "a list" : fmt::format("a list of {} at the most", most));
    return *list;
}

const Json* TypedFields::Given(const std::vector<NamedField>& names, const void* field)
{
    for (const auto& [name, address] : names)
        if (address == field)
            for (const auto& [given, value] : _fields)
                if (given == name)
                {
                    ++_taken;
                    return value.IsNull() ? nullptr : &value;
                }
    return nullptr;
}

void TypedFields::CheckAllTaken() const
{
    if (_taken < _fields.size()) throw PacketError(fmt::format("Not all of {} belongs to it", Json(_fields).Write()));
}

std::string TypedFields::Unknown(const std::vector<NamedField>& names) const
{
    Json::Object unknown = _fields;
    std::erase_if(unknown, [&](const auto& given) { return FindBy(names, given.first, &NamedField::name); });
    return unknown.empty() ? "" : Json(unknown).Write();
}
}
