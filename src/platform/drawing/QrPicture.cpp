#include "drawing/QrPicture.h"
#include "log/Log.h"
#include <fmt/format.h>
#include <qrencode.h>

namespace Platform
{
std::shared_ptr<const Texture> QrPicture(const std::string& text, Colour dark, Colour light)
{
    constexpr int Border = 4;  // dots around the code, which the standard demands
    constexpr int DotSize = 8; // pixels
    // 0 = the smallest code that the text fits in.
    const std::unique_ptr<QRcode, void (*)(QRcode*)> code(QRcode_encodeString8bit(text.c_str(), 0, QR_ECLEVEL_M),
                                                          &QRcode_free);
    if (!code)
    {
        Log::Write(LogLevel::Error, fmt::format("QrPicture - {} bytes fit in no code", text.size()));
        return nullptr;
    }
    const int side = (code->width + 2 * Border) * DotSize;
    std::vector<Colour> pixels(size_t(side * side), light);
    for (int y = 0; y < code->width * DotSize; ++y)
        for (int x = 0; x < code->width * DotSize; ++x)
        {
            const uint8_t dot = code->data[y / DotSize * code->width + x / DotSize];
            const bool isDark = dot & 1; // the other bits are for debugging
            if (isDark) pixels[size_t((y + Border * DotSize) * side + x + Border * DotSize)] = dark;
        }
    return std::make_shared<Texture>(side, side, std::move(pixels));
}
}
