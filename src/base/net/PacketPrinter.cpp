#include "net/PacketPrinter.h"
#include "text/Json.h"
#include <fmt/format.h>

namespace VuriZaz
{
void PrintedText::Number(int64_t value) { Add(std::to_string(value)); }
void PrintedText::Number(uint64_t value) { Add(std::to_string(value)); }
void PrintedText::Number(double value) { Add(fmt::format("{:.7g}", value)); } // precision of a float

// Hides the arguments of commands such as "/safebox_password 1234", unless the text has to be whole.
void PrintedText::Quoted(std::string_view text)
{
    if (_isWhole) return Add(Json(text).Write());
    const std::string_view command = text.substr(0, text.find(' '));
    if (command.starts_with('/') && command.find("password") != command.npos)
        Add(fmt::format("{:?}", std::string(command) + " ***"));
    else
        Add(fmt::format("{:?}", text));
}

void PrintedText::Member(std::string_view name, int64_t value) { name.empty() ? Number(value) : Add(name); }

void PrintedText::Begin(const std::vector<NamedField>& names, const void* field)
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
