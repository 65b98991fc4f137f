#include "animation/AnimationClip.h"
#include "assets/Template.h"
#include "drawing/Model.h"
#include "drawing/Texture.h"
#include "machine/Files.h"
#include "sound/Sound.h"
#include "testing/Fakes.h"
#include "testing/FuzzInputs.h"

using namespace Platform;
using namespace Platform::Testing;

namespace
{
template<class T> void Read(const std::string& bytes)
{
    try
    {
        AssetReader<T>::Read({.address = "damaged", .bytes = bytes});
    }
    catch (const std::runtime_error&) // the reader refuses the file
    {
    }
}
}

// A file that a disk or a download has damaged must be refused, or read as a slightly different one.
TEST(DamagedFiles, ReadersRefuseOrReadDamagedFiles)
{
    const std::string assets = Assets::FolderBesideProgram() + "/";
    const auto file = [&](const char* address) { return Files::Read(assets + address).value(); };
    const struct
    {
        std::string sample;
        void (*read)(const std::string&);
    } kinds[] = {
        {file("ui/Intro/ico_server_1.png"), Read<Texture>},
        {file("sounds/press.ogg"), Read<Sound>},
        {file("models/vignette.glb"), Read<Model>},
        {file("object/gate/body.glb"), Read<Model>}, // with bones
        {file("motions/thing/wait.clip"), Read<AnimationClip>},
        {file("UserInterface/GUI/Common/Window.xml"), Read<Template>},
    };
    CapturedLog log;
    for (const auto& kind : kinds)
    {
        FuzzInputs inputs({kind.sample}, "<>/\"=0 a");
        for (int i = FuzzInputs::Count() / 30; i > 0; --i) // fewer than usual, because the files are large
            kind.read(inputs.Next());
    }
}
