#include "Steps.h"
#include "drawing/Model.h"
#include "machine/Files.h"
#include <fmt/format.h>
#include <fstream>
#include <map>

namespace
{
const std::map<std::string, const char*> Kinds{
    {".png", "image"},  {".jpg", "image"}, {".jpeg", "image"}, {".tga", "image"}, {".wav", "sound"},  {".ogg", "sound"},
    {".flac", "sound"}, {".ttf", "font"},  {".otf", "font"},   {".glb", "model"}, {".gltf", "model"},
};

// Returns the kind for a file's extension. XML files may have any extension, and tell their kind themselves.
std::string KindOf(const std::filesystem::path& file)
{
    const auto kind = Kinds.find(file.extension());
    if (kind != Kinds.end()) return kind->second;
    return std::ifstream(file).peek() == '<' ? "" : "bytes";
}

// Adds the animations of a model: "wolf.glb" gives "wolf/run.clip".
void AddClips(AssetBuild& build, const std::string& file)
{
    const std::filesystem::path path = build.Path(file);
    const auto readClips = [path] { return Platform::ReadClips(Platform::Files::Read(path).value_or("")); };
    const std::string folder = file.substr(0, file.rfind('.'));
    for (const Platform::ModelClip& clip : readClips())
        build.Add({.address = fmt::format("{}/{}.clip", folder, clip.name),
                   .kind = "clip",
                   .sources = {path},
                   .recipe = clip.name,
                   .make = [readClips, name = clip.name] {
                       const std::vector<Platform::ModelClip> clips = readClips();
                       return std::ranges::find(clips, name, &Platform::ModelClip::name)->clip.Write();
                   }});
}
}

// Copies all files that no other step has taken.
void CopyFiles(AssetBuild& build)
{
    for (const std::string& file : build.Take(""))
    {
        const std::filesystem::path path = build.Path(file);
        if (KindOf(path) == "model") AddClips(build, file);
        build.Add({.address = file, .kind = KindOf(path), .sources = {path}, .make = [path] {
                       if (auto bytes = Platform::Files::Read(path)) return std::move(*bytes);
                       throw std::runtime_error("can't be read");
                   }});
    }
}
