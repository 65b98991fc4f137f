#include "Steps.h"
#include "machine/Files.h"

void CopyFonts(AssetBuild& build)
{
    const std::filesystem::path folder = "/usr/share/fonts/truetype";
    for (const std::string& line : build.TakeLines("fonts"))
    {
        const std::filesystem::path path = folder / line;
        if (!std::filesystem::exists(path)) throw std::runtime_error(path.native() + " is missing: run scripts/setup");
        build.Add({"fonts/" + path.filename().native(), "font", {path}, {}, [path] {
                       return Platform::Files::Read(path).value();
                   }});
    }
}
