#include "drawing/QrPicture.h"
#include "log/Log.h"
#include <fmt/format.h>
#include <qrencode.h>

namespace Platform
{
std::shared_ptr<const Texture> QrPicture(const std::string& text, Colour dark, Colour light)
{
    constexpr int Quiet = 4, Dot = 8; // dots around the code, pixels of a dot
    const std::unique_ptr<QRcode, void (*)(QRcode*)> code(QRcode_encodeString8bit(text.c_str(), 0, QR_ECLEVEL_M),
                                                          &QRcode_free);
    if (!code)
    {
        Log::Write(LogLevel::Error, fmt::format("QrPicture - {} bytes fit in no code", text.size()));
        return nullptr;
    }
    const int side = (code->width + 2 * Quiet) * Dot;
    std::vector<Colour> pixels(size_t(side * side), light);
    for (int y = 0; y < code->width * Dot; ++y)
        for (int x = 0; x < code->width * Dot; ++x)
            if (code->data[y / Dot * code->width + x / Dot] & 1)
                pixels[size_t((y + Quiet * Dot) * side + x + Quiet * Dot)] = dark;
    return std::make_shared<Texture>(side, side, std::move(pixels));
}
}
