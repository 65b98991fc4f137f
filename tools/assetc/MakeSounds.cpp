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
        int number = 0;
        for (std::string line; std::getline(lines, line);)
        {
            ++number;
            if (line.empty() || line[0] == '#') continue;
            const size_t colon = line.find(':');
            if (colon == std::string::npos)
                throw std::runtime_error(fmt::format("{}:{}: no colon behind the name", file, number));
            build.Add({fmt::format("sound/{}.ogg", line.substr(0, colon)),
                       "sound",
                       {},
                       line,
                       [layers = line.substr(colon + 1)] { return Platform::WriteSound(MakeNoise(layers)); }});
        }
    }
}
