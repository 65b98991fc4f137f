#include "Steps.h"
#include "machine/Files.h"
#include "music/Synth.h"

void MakeMusic(AssetBuild& build)
{
    for (const std::string& file : build.Take("music"))
    {
        const std::filesystem::path path = build.Path(file);
        const std::string text = Platform::Files::Read(path).value_or("");
        build.Add({.address = Score(text).file, .kind = "sound", .sources = {path}, .make = [text] {
                       return Platform::WriteSound(Play(Score(text)));
                   }});
    }
}
