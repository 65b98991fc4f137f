#pragma once
#include "assets/Asset.h"
#include "drawing/Picture.h"
#include "runtime/Routine.h"
#include <functional>
#include <map>

namespace GameMain
{
// Pictures from the web by file name: in memory for the life of the program, and in a folder for the next one.
class PictureCache
{
public:
    using Show = std::function<void(const Asset<Picture>&)>;

    // Shows it at once if it is known, else later, or never if it can't be had.
    static Routine Fetch(std::shared_ptr<PictureCache> cache, std::string address, std::string fileName, Show show);
    const Asset<Picture>* Find(const std::string& fileName) const;
    void Remove(const std::string& fileName);

private:
    static std::string GetSavePath(const std::string& fileName);
    const Asset<Picture>* Keep(const std::string& fileName, std::string_view bytes);
    std::map<std::string, Asset<Picture>> _pictures;
};
}
