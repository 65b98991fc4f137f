#include "core/EncodingHelper.h"
#include "log/Log.h"

std::string VuriZaz::EncodingHelper::DecodeAgain(const std::string& str, std::string (*decode)(std::string_view bytes))
{
    const std::string bytes = Platform::ToLatin1(str);
    if (bytes.size() <= MaxTextBytes) return decode(bytes);
    Platform::Log::Write(Platform::LogLevel::Warning, "too big string to decode!!");
    return str;
}
