#include "model/MallUrlParameters.h"
#include "text/Encoding.h"
#include "text/ReadNumber.h"
#include "web/WebAddress.h"

namespace GameMain
{
namespace
{
// Returns false if the parameter is missing, or isn't a decimal number that fits into `value`.
template<class T> bool ReadQueryNumber(const std::string& link, std::string_view name, T& value)
{
    return ReadNumber(WebAddress::QueryValue(link, name).value_or(""), value);
}
}

bool MallUrlParameters::IsValid() const { return PlayerId >= 1 && ServerId >= 1 && EpochTime && !IsBlank(Sas); }

std::optional<MallUrlParameters> MallUrlParameters::Parse(const std::string& link)
{
    const auto address = WebAddress::Parse(link);
    if (!address) return {};
    MallUrlParameters parameters;
    parameters.BaseUrl = address->withoutQuery;
    parameters.CountryCode = WebAddress::QueryValue(link, "c").value_or("");
    parameters.Sas = WebAddress::QueryValue(link, "sas").value_or("");
    const bool isComplete =
        ReadQueryNumber(link, "pid", parameters.PlayerId) && ReadQueryNumber(link, "sid", parameters.ServerId) &&
        ReadQueryNumber(link, "e", parameters.EpochTime) && ReadQueryNumber(link, "r", parameters.Race);
    return isComplete ? std::optional(parameters) : std::nullopt;
}
}
