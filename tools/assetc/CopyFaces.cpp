#include "Steps.h"
#include "machine/Files.h"

// Each face has two addresses: one for the character screens, and one for the playing view. The game asks for .tga, but
// gets the PNG as it is: pictures are read by their content.
void CopyFaces(AssetBuild& build)
{
    for (const std::string& file : build.Take("faces"))
    {
        const std::filesystem::path path = build.Path(file);
        for (const std::string folder : {"ui/Common/Character/Face/", "icon/face/"})
            build.Add(
                {.address = folder + path.stem().native() + ".tga", .kind = "image", .sources = {path}, .make = [path] {
                     return Platform::Files::Read(path).value();
                 }});
    }
}
