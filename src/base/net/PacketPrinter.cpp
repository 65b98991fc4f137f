#include "net/PacketPrinter.h"
#include "text/Json.h"
#include <fmt/format.h>

namespace VuriZaz
{
void PrintedText::AddNumber(int64_t value) { Add(std::to_string(value)); }
void PrintedText::AddNumber(uint64_t value) { Add(std::to_string(value)); }
void PrintedText::AddNumber(double value) { Add(fmt::format("{:.7g}", value)); } // precision of a float

void PrintedText::AddQuoted(std::string_view text)
{
    if (_mode == PrintMode::ForSaving) return Add(Json(text).Write());
    // Hides the arguments of commands such as "/safebox_password 1234".
    const std::string_view command = text.substr(0, text.find(' '));
    if (command.starts_with('/') && command.find("password") != command.npos)
        Add(fmt::format("{:?}", std::string(command) + " ***"));
    else
        Add(fmt::format("{:?}", text));
}

void PrintedText::AddEnumerator(std::string_view name, int64_t value)
{
    if (name.empty())
        AddNumber(value);
    else
        Add(name);
}

void PrintedText::BeginField(const std::vector<NamedField>& names, const void* field)
{
    if (_out.back() != '{') Add(", ");
    for (const auto& [name, address] : names)
        if (address == field)
        {
            Add(name);
            Add(": ");
        }
}
}
