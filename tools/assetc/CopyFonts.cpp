#include "Steps.h"
#include "machine/Files.h"

// Copies fonts of installed Debian packages. Each line is a path below the folder of fonts.
void CopyFonts(AssetBuild& build)
{
    const std::filesystem::path folder = "/usr/share/fonts/truetype";
    for (const std::string& line : build.TakeLines("fonts"))
    {
        const std::filesystem::path path = folder / line;
        if (!std::filesystem::exists(path)) throw std::runtime_error(path.native() + " is missing: run scripts/setup");
        build.Add({.address = "fonts/" + path.filename().native(), .kind = "font", .sources = {path}, .make = [path] {
                       return Platform::Files::Read(path).value();
                   }});
    }
}
