#include "screens/events/PictureCache.h"
#include "core/Log.h"
#include "drawing/PictureFile.h"
#include "drawing/Texture.h"
#include "machine/Files.h"
#include "runtime/Find.h"
#include "web/Http.h"
#include <filesystem>

namespace GameMain
{
namespace
{
constexpr int MostPixels = 2048; // per side
constexpr size_t MostBytes = 4 * 1024 * 1024;
}

std::string PictureCache::GetSavePath(const std::string& fileName)
{
    return Files::DataFolder() + "/ImageCache/" + fileName;
}

const Asset<Picture>* PictureCache::Find(const std::string& fileName) const { return FindIn(_pictures, fileName); }

const Asset<Picture>* PictureCache::Keep(const std::string& fileName, std::string_view bytes)
{
    try
    {
        std::shared_ptr<const Texture> texture = ReadPicture(bytes);
        if (texture->Width() > MostPixels || texture->Height() > MostPixels) return nullptr;
        return &(_pictures[fileName] = Asset<Picture>::Make(Picture::Whole(std::move(texture))));
    }
    catch (const std::exception&)
    {
        return nullptr;
    }
}

Routine PictureCache::Fetch(std::shared_ptr<PictureCache> cache, std::string address, std::string fileName, Show show)
{
    if (const Asset<Picture>* known = cache->Find(fileName))
    {
        show(*known);
        co_return;
    }
    const std::string path = GetSavePath(fileName);
    if (const auto kept = Files::Read(path))
        if (const Asset<Picture>* picture = cache->Keep(fileName, *kept))
        {
            show(*picture);
            co_return;
        }
    const std::shared_ptr<HttpRequest> request =
        Http::Send({.method = "GET", .url = address, .headers = {}, .body = {}, .maxBytes = MostBytes, .timeout = 30});
    while (!request->Done())
        co_await NextFrame{};
    if (request->Status() != 200) co_return;
    if (const Asset<Picture>* picture = cache->Keep(fileName, request->Text()))
    {
        Files::Write(path, request->Text());
        show(*picture);
    }
}

void PictureCache::Remove(const std::string& fileName)
{
    _pictures.erase(fileName);
    std::error_code none;
    std::filesystem::remove(GetSavePath(fileName), none);
}
}
