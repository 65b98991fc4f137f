#include "text/CodePages.h"
#include "text/Encoding.h"
#include <array>
#include <cerrno>
#include <iconv.h>
#include <memory>
#include <stdexcept>

namespace Platform
{
namespace
{
// Where the conversion fails, skips one character of `characterSize` bytes and writes `replacement` instead.
std::string Convert(std::string_view bytes, const char* from, size_t characterSize, const char* to,
                    std::string_view replacement)
{
    const iconv_t opened = iconv_open(to, from);
    if (opened == iconv_t(-1))
        throw std::invalid_argument(std::string("Can't convert text from ") + from + " to " + to);
    const std::unique_ptr<void, int (*)(iconv_t)> converter(opened, iconv_close);

    std::string result;
    std::array<char, 256> buffer;
    auto* in = const_cast<char*>(bytes.data()); // iconv only reads them
    for (size_t left = bytes.size(); left;)
    {
        char* out = buffer.data();
        size_t room = buffer.size();
        const bool hasFailed = iconv(opened, &in, &left, &out, &room) == size_t(-1);
        const bool isUnconvertible = hasFailed && errno != E2BIG; // E2BIG: the buffer is full
        result.append(buffer.data(), out);
        if (isUnconvertible)
        {
            result += replacement;
            in += characterSize;
            left -= characterSize;
        }
    }
    return result;
}
}

std::string ToCodePage(std::string_view text, const char* page)
{
    const std::u32string points = ToCodePoints(text);
    return Convert({reinterpret_cast<const char*>(points.data()), points.size() * sizeof(char32_t)}, "UTF-32LE",
                   sizeof(char32_t), page, "?");
}

std::string FromCodePage(std::string_view bytes, const char* page)
{
    return Convert(bytes, page, 1, "UTF-8", "\uFFFD");
}
}
