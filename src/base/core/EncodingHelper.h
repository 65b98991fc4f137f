#pragma once
#include "text/Encoding.h"

namespace VuriZaz
{
// Reads texts that are in another code page than Latin-1. The names say which one; the results are UTF-8, as
// everywhere. ConvertToX() repairs a text that was already read as Latin-1.
struct EncodingHelper
{
    static constexpr size_t MaxTextBytes = 66'560; // longer texts are returned unchanged

    static std::string GetWindows1250String(std::string_view bytes) { return Platform::FromCentralEuropean(bytes); }
    static std::string GetWindows1254String(std::string_view bytes) { return Platform::FromTurkish(bytes); }

    static std::string ConvertToWindows1250(const std::string& str)
    {
        return DecodeAgain(str, Platform::FromCentralEuropean);
    }
    static std::string ConvertToWindows1254(const std::string& str) { return DecodeAgain(str, Platform::FromTurkish); }
    static std::string ConvertToISO_8859_7(const std::string& str) { return DecodeAgain(str, Platform::FromGreek); }

private:
    static std::string DecodeAgain(const std::string& str, std::string (*decode)(std::string_view bytes));
};
}
