#pragma once
#include "assets/Asset.h"
#include "drawing/Picture.h"
#include "runtime/Routine.h"
#include <functional>
#include <map>

namespace GameMain
{
// Pictures from the web by file name, kept in memory until the program ends and in a folder for the next start.
class PictureCache
{
public:
    using Show = std::function<void(const Asset<Picture>&)>;

    // Calls `show` at once if the picture is in the cache, otherwise after the download. Never calls it on failure.
    static Routine Fetch(std::shared_ptr<PictureCache> cache, std::string address, std::string fileName, Show show);
    const Asset<Picture>* Find(const std::string& fileName) const;
    void Remove(const std::string& fileName); // also deletes its file

private:
    static std::string GetSavePath(const std::string& fileName);
    const Asset<Picture>* Decode(const std::string& fileName, std::string_view bytes); // null = no usable picture
    std::map<std::string, Asset<Picture>> _pictures;
};
}
