#include "Pages.h"
#include "actors/ActorView.h"
#include "animation/BoneAnimator.h"
#include "assets/Template.h"
#include "drawing/Backdrop.h"
#include "drawing/Camera.h"
#include "drawing/PictureFile.h"
#include "drawing/Surface.h"
#include "drawing/World.h"
#include "machine/Files.h"
#include "runtime/Frame.h"
#include "ui/Image.h"
#include "ui/Rectangle.h"
#include <fmt/format.h>

using namespace GameMain;

namespace
{
constexpr int Side = 240, Finer = 3, Drawn = Side * Finer; // pixels
constexpr float Corner = 0.16f;                            // round, as the frames around faces are; a share of the side

constexpr struct
{
    const char* name;
    uint32_t armor;
} Heroes[] = {{"warrior_m", 12029}, {"assassin_w", 12039}, {"sura_m", 12019},
              {"shaman_w", 12049},  {"warrior_w", 12029},  {"assassin_m", 12039},
              {"sura_w", 12019},    {"shaman_m", 12049},   {"wolfman_m", 21010}};

// Moves the camera in front of the head. A smaller angle makes the head larger in the picture.
void LookAt(const Ref<Object>& eye, const Actor& actor, bool isWolf)
{
    const Ref<Object> head = actor.FindBoneTransform(PART_MAIN, "Bip01 Head");
    if (head) eye->SetPosition({head->Position().x, head->Position().y + (isWolf ? 0.1f : 0.06f), eye->Position().z});
    eye->Get<Camera>()->FieldOfView = isWolf ? 9.6f : 8.4f;
}

// Points the camera at the clothes, from the neck down to the knees.
void LookAtClothes(const Ref<Object>& eye, const Actor& actor)
{
    const Ref<Object> hips = actor.FindBoneTransform(PART_MAIN, "Bip01 Pelvis");
    if (hips) eye->SetPosition({hips->Position().x, hips->Position().y + 0.16f, eye->Position().z});
    eye->Get<Camera>()->FieldOfView = 19;
}

std::vector<Colour> Draw(const Ref<Camera>& camera, Colour ground)
{
    camera->Background = ground;
    Frame::Run(0);
    return Surface::Pixels();
}

float InCorners(int x, int y) // 0: outside
{
    const glm::vec2 from = glm::abs(glm::vec2(x, y) + 0.5f - float(Side) / 2) - float(Side) * (0.5f - Corner);
    return glm::clamp(Corner * float(Side) - glm::length(glm::max(from, 0.0f)) + 0.5f, 0.0f, 1.0f);
}

// Cuts out a figure: pixels that are equal on black and on white are opaque, and those that show the background are
// transparent.
std::shared_ptr<Texture> CutOut(const std::vector<Colour>& onBlack, const std::vector<Colour>& onWhite)
{
    const float ground = float(onWhite.at(0).g - onBlack.at(0).g);
    std::vector<Colour> pixels;
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x)
        {
            glm::vec3 light(0);
            float solid = 0;
            for (int i = 0; i < Finer * Finer; ++i)
            {
                const size_t at = size_t((y * Finer + i / Finer) * Drawn + x * Finer + i % Finer);
                const Colour dark = onBlack.at(at);
                light += glm::vec3(dark.r, dark.g, dark.b);
                solid += 1 - float(onWhite.at(at).g - dark.g) / ground;
            }
            const glm::vec3 colour = glm::min(light / std::max(solid, 0.01f), 255.0f);
            const float alpha = glm::clamp(solid / (Finer * Finer), 0.0f, 1.0f) * InCorners(x, y);
            pixels.emplace_back(uint8_t(colour.r), uint8_t(colour.g), uint8_t(colour.b),
                                uint8_t(std::lround(alpha * 255)));
        }
    return std::make_shared<Texture>(Side, Side, std::move(pixels));
}
}

// The faces of the heroes, and the two clothes that each can start with; "faces FOLDER" saves them there.
void BuildFaces(Ref<Object> page)
{
    OpenGameData();
    const std::string folder = PageArguments; // to save the pictures in; "" = none
    const glm::ivec2 screen = Surface::Size();
    World::SmoothEdges = true;
    Surface::Resize(Drawn, Drawn);
    const Ref<Object> stage = Object::Create("Stage", page);
    const Ref<Backdrop> backdrop = stage->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>("Backdrop/Face.xml"));
    const Ref<Camera> camera = backdrop->World()->Find("Eye")->Get<Camera>();
    const Ref<ActorView> figure = backdrop->World()->Find("Figure")->Get<ActorView>();
    std::vector<std::shared_ptr<Texture>> faces;
    const auto take = [&](const std::string& name) {
        const std::vector<Colour> onBlack = Draw(camera, Colour(0, 0, 0));
        faces.push_back(CutOut(onBlack, Draw(camera, Colour(255, 255, 255))));
        if (!folder.empty()) Files::Write(fmt::format("{}/{}.png", folder, name), EncodePicture(*faces.back()));
    };
    for (size_t race = 0; race < std::size(Heroes); ++race)
    {
        figure->SetOutfit({.Race = uint32_t(race), .Armor = Heroes[race].armor, .Hair = 0});
        for (int i = 0; i < 5; ++i)
            Frame::Run(0.02);
        LookAt(camera->Host(), *figure->GetActor(), race == MAIN_RACE_WOLFMAN_M);
        take(Heroes[race].name);
        // Players can't start as a wolfman.
        for (uint32_t clothes = 0; clothes < 2 && race != MAIN_RACE_WOLFMAN_M; ++clothes)
        {
            figure->SetOutfit({.Race = uint32_t(race), .Armor = clothes, .Hair = 1});
            for (int i = 0; i < 5; ++i)
                Frame::Run(0.02);
            LookAtClothes(camera->Host(), *figure->GetActor());
            take(fmt::format("{}_{}", Heroes[race].name, clothes));
        }
    }
    Destroy(stage);
    Surface::Resize(screen.x, screen.y);
    for (size_t i = 0; i < faces.size(); ++i)
    {
        const Ref<Object> place = Object::Create("Face", page);
        Rectangle::GetOrAdd(*place).Read(fmt::format("top left {} {} 240x240", 20 + i % 7 * 250, 20 + i / 7 * 250));
        place->Add<Image>()->SetTexture(faces[i]);
    }
}
