#include "Steps.h"
#include "machine/Files.h"
#include <fstream>
#include <map>

namespace
{
const std::map<std::string, const char*> Kinds{
    {".png", "image"},  {".jpg", "image"}, {".jpeg", "image"}, {".tga", "image"}, {".wav", "sound"},  {".ogg", "sound"},
    {".flac", "sound"}, {".ttf", "font"},  {".otf", "font"},   {".glb", "model"}, {".gltf", "model"},
};

// By the end of its name; XML, which may end in anything, says it itself.
std::string KindOf(const std::filesystem::path& file)
{
    const auto kind = Kinds.find(file.extension());
    if (kind != Kinds.end()) return kind->second;
    return std::ifstream(file).peek() == '<' ? "" : "bytes";
}
}

void CopyFiles(AssetBuild& build)
{
    for (const std::string& file : build.Take(""))
    {
        const std::filesystem::path path = build.Path(file);
        build.Add({file, KindOf(path), {path}, {}, [path] {
                       if (auto bytes = Platform::Files::Read(path)) return std::move(*bytes);
                       throw std::runtime_error("can't be read");
                   }});
    }
}
