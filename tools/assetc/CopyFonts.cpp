#include "Steps.h"
#include "machine/Files.h"
#include <sstream>

void CopyFonts(AssetBuild& build)
{
    const std::filesystem::path folder = "/usr/share/fonts/truetype";
    for (const std::string& list : build.Take("fonts"))
    {
        std::istringstream lines(Platform::Files::Read(build.Path(list)).value_or(""));
        for (std::string line; std::getline(lines, line);)
        {
            if (line.empty() || line[0] == '#') continue;
            const std::filesystem::path path = folder / line;
            if (!std::filesystem::exists(path)) throw std::runtime_error(path.native() + " is missing: run scripts/setup");
            build.Add({"fonts/" + path.filename().native(), "font", {path}, {}, [path] { return Platform::Files::Read(path).value(); }});
        }
    }
}
