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
constexpr int MaxSide = 2048; // pixels
constexpr size_t MaxBytes = 4 * 1024 * 1024;
}

std::string PictureCache::GetSavePath(const std::string& fileName)
{
    return Files::CacheFolder() + "/ImageCache/" + fileName;
}

const Asset<Picture>* PictureCache::Find(const std::string& fileName) const { return FindIn(_pictures, fileName); }

const Asset<Picture>* PictureCache::Decode(const std::string& fileName, std::string_view bytes)
{
    try
    {
        std::shared_ptr<const Texture> texture = ReadPicture(bytes);
        if (texture->Width() > MaxSide || texture->Height() > MaxSide) return nullptr;
        return &(_pictures[fileName] = Asset<Picture>::Make(Picture::Whole(std::move(texture))));
    }
    catch (const std::exception&)
    {
        return nullptr;
    }
}

Routine PictureCache::Fetch(std::shared_ptr<PictureCache> cache, std::string address, std::string fileName, Show show)
{
    const std::string path = GetSavePath(fileName);
    const Asset<Picture>* savedPicture = cache->Find(fileName);
    if (!savedPicture)
        if (const auto bytes = Files::Read(path)) savedPicture = cache->Decode(fileName, *bytes);
    if (savedPicture)
    {
        show(*savedPicture);
        co_return;
    }

    const std::shared_ptr<HttpRequest> request =
        Http::Send({.method = "GET", .url = address, .headers = {}, .body = {}, .maxBytes = MaxBytes, .timeout = 30});
    while (!request->Done())
        co_await NextFrame{};
    if (request->Status() != 200) co_return;
    if (const Asset<Picture>* picture = cache->Decode(fileName, request->Text()))
    {
        Files::Write(path, request->Text());
        show(*picture);
    }
}

void PictureCache::Remove(const std::string& fileName)
{
    _pictures.erase(fileName);
    std::error_code ignored; // the file may not exist
    std::filesystem::remove(GetSavePath(fileName), ignored);
}
}
