#include "model/MallUrlParameters.h"
#include "text/Encoding.h"
#include "text/ReadNumber.h"
#include "web/WebAddress.h"

namespace GameMain
{
namespace
{
// Returns false if the parameter is missing or no decimal number of that width.
template<class T> bool ReadQuery(const std::string& link, std::string_view name, T& value)
{
    return ReadNumber(WebAddress::QueryValue(link, name).value_or(""), value);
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
    const bool good = ReadQuery(link, "pid", made.PlayerId) && ReadQuery(link, "sid", made.ServerId) &&
                      ReadQuery(link, "e", made.EpochTime) && ReadQuery(link, "r", made.Race);
    return good ? std::optional(made) : std::nullopt;
}
}
