#include "Steps.h"
#include "machine/Files.h"
#include "music/Noises.h"
#include <fmt/format.h>
#include <sstream>

// Short sounds of the world, a line each: see assets/sound/sounds.txt.
void MakeSounds(AssetBuild& build)
{
    for (const std::string& file : build.Take("sound"))
    {
        const std::filesystem::path path = build.Path(file);
        std::istringstream lines(Platform::Files::Read(path).value_or(""));
        int lineNumber = 0;
        for (std::string line; std::getline(lines, line);)
        {
            ++lineNumber;
            if (line.empty() || line[0] == '#') continue;
            const size_t colon = line.find(':');
            if (colon == std::string::npos)
                throw std::runtime_error(fmt::format("{}:{}: no colon behind the name", file, lineNumber));
            build.Add({.address = fmt::format("sound/{}.ogg", line.substr(0, colon)),
                       .kind = "sound",
                       .recipe = line,
                       .make = [layers = line.substr(colon + 1)] { return Platform::WriteSound(MakeNoise(layers)); }});
        }
    }
}
