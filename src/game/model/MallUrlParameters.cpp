#include "model/MallUrlParameters.h"
#include "text/Encoding.h"
#include "web/WebAddress.h"
#include <charconv>

namespace GameMain
{
namespace
{
// False if it is missing or no decimal number of that width.
template<class T> bool ReadNumber(const std::string& link, std::string_view name, T& value)
{
    const std::string text = WebAddress::QueryValue(link, name).value_or("");
    const char* end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, value);
    return read.ec == std::errc() && read.ptr == end;
}
}

bool MallUrlParameters::IsValid() const { return PlayerId >= 1 && ServerId >= 1 && EpochTime && !IsBlank(Sas); }

std::optional<MallUrlParameters> MallUrlParameters::Parse(const std::string& link)
{
    const auto address = WebAddress::Parse(link);
    if (!address) return {};
    MallUrlParameters made;
    made.BaseUrl = address->plain;
    made.CountryCode = WebAddress::QueryValue(link, "c").value_or("");
    made.Sas = WebAddress::QueryValue(link, "sas").value_or("");
    const bool good = ReadNumber(link, "pid", made.PlayerId) && ReadNumber(link, "sid", made.ServerId) && ReadNumber(link, "e", made.EpochTime) &&
                      ReadNumber(link, "r", made.Race);
    return good ? std::optional(made) : std::nullopt;
}
}
