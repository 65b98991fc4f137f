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
constexpr int Largest = 4096;

std::vector<Colour> Room(int64_t width, int64_t height)
{
    if (width < 1 || height < 1 || width > Largest || height > Largest)
        throw std::runtime_error(fmt::format("{} x {} pixels", width, height));
    return std::vector<Colour>(size_t(width * height));
}

std::unique_ptr<Texture> ReadPng(std::string_view bytes)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const auto check = [&](int succeeded) {
        if (succeeded) return;
        const std::string reason = image.message;
        png_image_free(&image);
        throw std::runtime_error(reason);
    };
    check(png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()));
    if (image.width > Largest || image.height > Largest) png_image_free(&image);
    std::vector<Colour> pixels = Room(image.width, image.height);
    image.format = PNG_FORMAT_RGBA;
    check(png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr));
    return std::make_unique<Texture>(int(image.width), int(image.height), std::move(pixels));
}

std::unique_ptr<Texture> ReadJpeg(std::string_view bytes)
{
    const std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), &tjDestroy);
    const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
    int width = 0, height = 0, sampling = 0, colours = 0;
    const auto check = [&](int failed) {
        if (failed) throw std::runtime_error(tjGetErrorStr2(reader.get()));
    };
    check(tjDecompressHeader3(reader.get(), data, bytes.size(), &width, &height, &sampling, &colours));
    std::vector<Colour> pixels = Room(width, height);
    auto* out = reinterpret_cast<unsigned char*>(pixels.data());
    // An incomplete file is only a warning.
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
        const std::string_view head = Take(18);
        const auto number = [&](size_t at) { return uint8_t(head[at]) | uint8_t(head[at + 1]) << 8; };
        const int kind = head[2] & 7, bits = uint8_t(head[16]), width = number(12), height = number(14);
        const bool isGrey = kind == 3, fits = isGrey ? bits == 8 : kind == 2 && (bits == 24 || bits == 32);
        if (head[1] != 0 || (head[2] & ~11) != 0 || !fits) throw std::runtime_error("neither PNG, JPEG nor TGA");
        Take(uint8_t(head[0]));
        _pixelSize = size_t(bits / 8);
        std::vector<Colour> pixels = Room(width, height);
        if (head[2] & 8)
            Unpack(pixels);
        else
            for (Colour& pixel : pixels)
                pixel = TakePixel();
        if (!(head[17] & 0x20)) // the lowest row came first
            for (int row = 0; row < height / 2; ++row)
                std::swap_ranges(&pixels[size_t(row * width)], &pixels[size_t(row * width)] + width,
                                 &pixels[size_t((height - 1 - row) * width)]);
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
        const std::string_view p = Take(_pixelSize);
        const auto at = [p](size_t i) { return uint8_t(p[i]); };
        return _pixelSize == 1 ? Colour(at(0), at(0), at(0))
                               : Colour(at(2), at(1), at(0), _pixelSize == 4 ? at(3) : 255);
    }
    void Unpack(std::vector<Colour>& pixels)
    {
        for (size_t i = 0; i < pixels.size();)
        {
            const uint8_t lead = uint8_t(Take(1)[0]);
            const size_t end = std::min(pixels.size(), i + (lead & 127u) + 1);
            const Colour repeated = lead & 128 ? TakePixel() : Colour();
            for (; i < end; ++i)
                pixels[i] = lead & 128 ? repeated : TakePixel();
        }
    }

    std::string_view _rest;
    size_t _pixelSize = 0;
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
