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
constexpr int Side = 240;  // of a picture, in pixels
constexpr int Samples = 3; // drawn pixels per pixel of the picture, along each side
constexpr int DrawnSide = Side * Samples;
constexpr float CornerRadius = 0.16f; // share of the side; as round as the frames around faces

constexpr struct // by race ID
{
    const char* name;
    uint32_t armor; // item ID; worn on the picture of the face
} Races[] = {{"warrior_m", 12029}, {"assassin_w", 12039}, {"sura_m", 12019},
             {"shaman_w", 12049},  {"warrior_w", 12029},  {"assassin_m", 12039},
             {"sura_w", 12019},    {"shaman_m", 12049},   {"wolfman_m", 21010}};

// Moves the camera in front of a bone, at the given height above it. A smaller field of view (degrees) makes the body
// larger in the picture.
void AimCamera(const Ref<Camera>& camera, const Actor& actor, const char* bone, float heightOffset, float fieldOfView)
{
    const Ref<Object>& eye = camera->Host();
    if (const Ref<Object> target = actor.FindBoneTransform(PART_MAIN, bone))
        eye->SetPosition({target->Position().x, target->Position().y + heightOffset, eye->Position().z});
    camera->FieldOfView = fieldOfView;
}

void AimAtFace(const Ref<Camera>& camera, const Actor& actor, bool isWolfman)
{
    AimCamera(camera, actor, "Bip01 Head", isWolfman ? 0.1f : 0.06f, isWolfman ? 9.6f : 8.4f);
}

void AimAtClothes(const Ref<Camera>& camera, const Actor& actor) // from the neck down to the knees
{
    AimCamera(camera, actor, "Bip01 Pelvis", 0.16f, 19);
}

std::vector<Colour> Draw(const Ref<Camera>& camera, Colour background)
{
    camera->Background = background;
    Frame::Run(0);
    return Surface::Pixels();
}

// Returns the opacity of a pixel: 1 within the round corners, 0 outside, and between them at their edge.
float CornerOpacity(int x, int y)
{
    constexpr float Radius = CornerRadius * float(Side);
    const glm::vec2 fromCentre = glm::abs(glm::vec2(x, y) + 0.5f - float(Side) / 2);
    const glm::vec2 fromCorner = glm::max(fromCentre - (float(Side) / 2 - Radius), 0.0f); // from the centre of its arc
    return glm::clamp(Radius - glm::length(fromCorner) + 0.5f, 0.0f, 1.0f);
}

// Cuts out a body that was drawn on black and on white. Pixels that are equal in both pictures are opaque, and those
// that show the background are transparent.
std::shared_ptr<Texture> CutOut(const std::vector<Colour>& onBlack, const std::vector<Colour>& onWhite)
{
    const float backgroundDifference = float(onWhite.at(0).g - onBlack.at(0).g);
    std::vector<Colour> pixels;
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x)
        {
            glm::vec3 colourSum(0);
            float opacitySum = 0;
            for (int i = 0; i < Samples * Samples; ++i)
            {
                const size_t index = size_t((y * Samples + i / Samples) * DrawnSide + x * Samples + i % Samples);
                const Colour sample = onBlack.at(index); // already multiplied by its opacity
                colourSum += glm::vec3(sample.r, sample.g, sample.b);
                opacitySum += 1 - float(onWhite.at(index).g - sample.g) / backgroundDifference;
            }
            const glm::vec3 colour = glm::min(colourSum / std::max(opacitySum, 0.01f), 255.0f);
            const float alpha = glm::clamp(opacitySum / (Samples * Samples), 0.0f, 1.0f) * CornerOpacity(x, y);
            pixels.emplace_back(uint8_t(colour.r), uint8_t(colour.g), uint8_t(colour.b),
                                uint8_t(std::lround(alpha * 255)));
        }
    return std::make_shared<Texture>(Side, Side, std::move(pixels));
}
}

// Draws the face of each race of players, and the two sets of clothes that a new character can choose from.
// "faces FOLDER" saves them there.
void BuildFaces(Ref<Object> page)
{
    OpenGameData();
    const std::string folder = PageArguments; // to save the pictures in; "" = none
    const glm::ivec2 screenSize = Surface::Size();
    World::SmoothEdges = true;
    Surface::Resize(DrawnSide, DrawnSide);
    const Ref<Object> stage = Object::Create("Stage", page);
    const Ref<Backdrop> backdrop = stage->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>("Backdrop/Face.xml"));
    const Ref<Camera> camera = backdrop->World()->Find("Eye")->Get<Camera>();
    const Ref<ActorView> figure = backdrop->World()->Find("Figure")->Get<ActorView>();
    std::vector<std::shared_ptr<Texture>> faces;
    const auto addPicture = [&](const std::string& name) {
        const std::vector<Colour> onBlack = Draw(camera, Colour(0, 0, 0));
        faces.push_back(CutOut(onBlack, Draw(camera, Colour(255, 255, 255))));
        if (!folder.empty()) Files::Write(fmt::format("{}/{}.png", folder, name), EncodePicture(*faces.back()));
    };
    const auto dress = [&](const Outfit& outfit) {
        figure->SetOutfit(outfit);
        for (int i = 0; i < 5; ++i)
            Frame::Run(0.02); // until the body has its pose
    };
    for (uint32_t race = 0; race < std::size(Races); ++race)
    {
        const bool isWolfman = race == MAIN_RACE_WOLFMAN_M;
        dress({.Race = race, .Armor = Races[race].armor, .Hair = 0}); // the default hair
        AimAtFace(camera, *figure->GetActor(), isWolfman);
        addPicture(Races[race].name);
        if (isWolfman) continue; // players can't create one
        for (uint32_t clothes = 0; clothes < 2; ++clothes)
        {
            // The hair hardly matters: these pictures begin at the neck.
            dress({.Race = race, .Armor = clothes, .Hair = 1});
            AimAtClothes(camera, *figure->GetActor());
            addPicture(fmt::format("{}_{}", Races[race].name, clothes));
        }
    }
    Destroy(stage);
    Surface::Resize(screenSize.x, screenSize.y);
    for (size_t i = 0; i < faces.size(); ++i)
    {
        const Ref<Object> face = Object::Create("Face", page);
        Rectangle::GetOrAdd(*face).Read(fmt::format("top left {} {} 240x240", 20 + i % 7 * 250, 20 + i / 7 * 250));
        face->Add<Image>()->SetTexture(faces[i]);
    }
}
