#include "Steps.h"
#include "machine/Files.h"
#include <map>

namespace
{
// Kinds by the end of the name; "" = XML, which says it itself.
const std::map<std::string, const char*> Kinds{
    {".xml", ""},      {".scene", ""},     {".material", ""}, {".png", "image"}, {".jpg", "image"}, {".tga", "image"},  {".wav", "sound"},
    {".ogg", "sound"}, {".flac", "sound"}, {".ttf", "font"},  {".otf", "font"},  {".glb", "model"}, {".gltf", "model"},
};
}

void CopyFiles(AssetBuild& build)
{
    for (const std::string& file : build.Take(""))
    {
        const std::filesystem::path path = build.Path(file);
        const auto kind = Kinds.find(path.extension());
        build.Add({file, kind == Kinds.end() ? "bytes" : kind->second, {path}, {}, [path] {
                       if (auto bytes = Platform::Files::Read(path)) return std::move(*bytes);
                       throw std::runtime_error("can't be read");
                   }});
    }
}
