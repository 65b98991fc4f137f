#include "drawing/PictureFile.h"
#include "log/Log.h"
#include "machine/Files.h"
#include <algorithm>
#include <fmt/format.h>
#include <png.h>
#include <stdexcept>
#include <turbojpeg.h>

namespace Platform
{
namespace
{
constexpr int MaxSize = 4096; // pixels, in width and height

// Returns memory for a picture. Throws if the size isn't allowed, before anything large is allocated.
std::vector<Colour> MakePixels(int64_t width, int64_t height)
{
    if (width < 1 || height < 1 || width > MaxSize || height > MaxSize)
        throw std::runtime_error(fmt::format("{} x {} pixels", width, height));
    return std::vector<Colour>(size_t(width * height));
}

std::unique_ptr<Texture> ReadPng(std::string_view bytes)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const std::unique_ptr<png_image, void (*)(png_image*)> cleanUp(&image, &png_image_free);
    const auto check = [&](int hasSucceeded) {
        if (!hasSucceeded) throw std::runtime_error(image.message);
    };
    check(png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()));
    std::vector<Colour> pixels = MakePixels(image.width, image.height);
    image.format = PNG_FORMAT_RGBA;
    check(png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr));
    return std::make_unique<Texture>(int(image.width), int(image.height), std::move(pixels));
}

std::unique_ptr<Texture> ReadJpeg(std::string_view bytes)
{
    const std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), &tjDestroy);
    const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
    int width = 0, height = 0, sampling = 0, colours = 0;
    const auto check = [&](int hasFailed) {
        if (hasFailed) throw std::runtime_error(tjGetErrorStr2(reader.get()));
    };
    check(tjDecompressHeader3(reader.get(), data, bytes.size(), &width, &height, &sampling, &colours));
    std::vector<Colour> pixels = MakePixels(width, height);
    auto* out = reinterpret_cast<unsigned char*>(pixels.data());
    // Incomplete files only cause a warning, which is an error for us.
    check(tjDecompress2(reader.get(), data, bytes.size(), out, width, 0, height, TJPF_RGBA, TJFLAG_STOPONWARNING));
    return std::make_unique<Texture>(width, height, std::move(pixels));
}

// Reads TGA: grey or coloured, plain or run-length encoded. The format has no signature, so every field must fit.
class TgaReader
{
public:
    explicit TgaReader(std::string_view bytes) : _rest(bytes) {}

    std::unique_ptr<Texture> Read()
    {
        constexpr size_t HeaderSize = 18;
        const std::string_view header = Take(HeaderSize);
        const auto byteAt = [&](size_t offset) { return uint8_t(header[offset]); };
        const auto numberAt = [&](size_t offset) { return byteAt(offset) | byteAt(offset + 1) << 8; };
        const int commentLength = byteAt(0), paletteType = byteAt(1), imageType = byteAt(2);
        const int width = numberAt(12), height = numberAt(14), bits = byteAt(16);
        const bool beginsWithUpperRow = byteAt(17) & 0x20;

        constexpr int Coloured = 2, Grey = 3, RunLengthEncoded = 8; // image types; the last is a flag
        const int colours = imageType & ~RunLengthEncoded;
        const bool isValid = (colours == Grey && bits == 8) || (colours == Coloured && (bits == 24 || bits == 32));
        if (paletteType != 0 || !isValid) throw std::runtime_error("neither PNG, JPEG nor TGA");
        Take(size_t(commentLength));
        _pixelSize = size_t(bits / 8);
        std::vector<Colour> pixels = MakePixels(width, height);
        if (imageType & RunLengthEncoded)
            ReadRuns(pixels);
        else
            for (Colour& pixel : pixels)
                pixel = TakePixel();
        if (!beginsWithUpperRow) Flip(pixels, width, height);
        return std::make_unique<Texture>(width, height, std::move(pixels));
    }

private:
    std::string_view Take(size_t count)
    {
        if (count > _rest.size()) throw std::runtime_error("ends too early");
        const std::string_view taken = _rest.substr(0, count);
        _rest.remove_prefix(count);
        return taken;
    }
    Colour TakePixel()
    {
        const std::string_view bytes = Take(_pixelSize); // blue, green, red, alpha; or only one for grey
        const auto at = [bytes](size_t i) { return uint8_t(bytes[i]); };
        if (_pixelSize == 1) return {at(0), at(0), at(0)};
        return {at(2), at(1), at(0), _pixelSize == 4 ? at(3) : uint8_t(255)};
    }
    // A run begins with its length minus 1. With the highest bit, a single pixel follows, which is repeated.
    void ReadRuns(std::vector<Colour>& pixels)
    {
        for (size_t i = 0; i < pixels.size();)
        {
            const uint8_t start = uint8_t(Take(1)[0]);
            const size_t end = std::min(pixels.size(), i + (start & 127u) + 1);
            const bool isRepeated = start & 128;
            const Colour repeated = isRepeated ? TakePixel() : Colour();
            for (; i < end; ++i)
                pixels[i] = isRepeated ? repeated : TakePixel();
        }
    }
    static void Flip(std::vector<Colour>& pixels, int width, int height)
    {
        for (int row = 0; row < height / 2; ++row)
        {
            const auto upper = pixels.begin() + ptrdiff_t(row) * width;
            const auto lower = pixels.begin() + ptrdiff_t(height - 1 - row) * width;
            std::swap_ranges(upper, upper + width, lower);
        }
    }

    std::string_view _rest;
    size_t _pixelSize = 0; // bytes
};
}

std::unique_ptr<Texture> ReadPicture(std::string_view bytes)
{
    if (bytes.starts_with("\x89PNG")) return ReadPng(bytes);
    if (bytes.starts_with("\xFF\xD8")) return ReadJpeg(bytes);
    return TgaReader(bytes).Read();
}

namespace
{
std::vector<uint8_t> WithoutAlpha(const std::vector<Colour>& pixels)
{
    std::vector<uint8_t> opaque;
    opaque.reserve(pixels.size() * 3);
    for (const Colour c : pixels)
        opaque.insert(opaque.end(), {c.r, c.g, c.b});
    return opaque;
}
}

std::string EncodePicture(const Texture& texture)
{
    const std::vector<Colour>& pixels = texture.Pixels();
    const bool isOpaque = std::ranges::all_of(pixels, [](Colour c) { return c.a == 255; });
    const std::vector<uint8_t> opaque = isOpaque ? WithoutAlpha(pixels) : std::vector<uint8_t>();
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = uint32_t(texture.Width());
    image.height = uint32_t(texture.Height());
    image.format = isOpaque ? PNG_FORMAT_RGB : PNG_FORMAT_RGBA;
    std::string bytes(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
    png_alloc_size_t size = bytes.size();
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0,
                                   isOpaque ? static_cast<const void*>(opaque.data()) : pixels.data(), 0, nullptr))
        throw std::runtime_error(image.message);
    bytes.resize(size);
    return bytes;
}

namespace
{
bool WriteJpeg(const std::string& file, int width, int height, const std::vector<Colour>& pixels)
{
    constexpr int Quality = 85;
    const std::unique_ptr<void, int (*)(tjhandle)> writer(tjInitCompress(), &tjDestroy);
    unsigned char* data = nullptr;
    unsigned long size = 0;
    const auto* in = reinterpret_cast<const unsigned char*>(pixels.data());
    const bool good =
        tjCompress2(writer.get(), in, width, 0, height, TJPF_RGBX, &data, &size, TJSAMP_420, Quality, 0) == 0 &&
        Files::Write(file, {reinterpret_cast<const char*>(data), size});
    tjFree(data);
    return good;
}
}

bool WritePicture(const std::string& file, int width, int height, const std::vector<Colour>& pixels)
{
    if (file.ends_with(".jpeg")) return WriteJpeg(file, width, height, pixels);
    const std::vector<uint8_t> opaque = WithoutAlpha(pixels);
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = uint32_t(width);
    image.height = uint32_t(height);
    image.format = PNG_FORMAT_RGB;
    if (png_image_write_to_file(&image, file.c_str(), 0, opaque.data(), 0, nullptr)) return true;
    Log::Write(LogLevel::Error, fmt::format("WritePicture({}) - {}", file, image.message));
    return false;
}
}
