#include "Steps.h"
#include "machine/Files.h"
#include "models/LandShapes.h"
#include <fmt/format.h>
#include <sstream>

using namespace Platform;

namespace
{
// `part drift=8`: the following shapes move together, 8 units to both sides. period: seconds
void BeginPart(ModelBuilder& model, const ShapeDescription& description)
{
    const float distance = description.Number("drift", 0);
    model.BeginPart(
        description.shape, {0, 0, 0},
        {.Move = {distance, distance * 0.05f, 0}, .Period = distance > 0 ? description.Number("period", 40) : 0});
}

// `dice 12`: skips 12 random numbers. Another number changes the arrangement of the following shapes.
void SkipRandom(ModelBuilder& model, const ShapeDescription& description)
{
    for (int i = 0; i < int(description.At(0)); ++i)
        model.Random();
}

const std::map<std::string, void (*)(ModelBuilder&, const ShapeDescription&)> BackgroundShapes{
    // by the first word of their line
    {"pine", &AddPine},   {"pines", &AddPines},   {"rock", &AddRock},         {"hill", &AddHill},
    {"court", &AddCourt}, {"tower", &AddTower},   {"wall", &AddWall},         {"pillar", &AddPillar},
    {"fire", &AddFire},   {"stars", &AddStars},   {"ridge", &AddRidge},       {"sea", &AddSea},
    {"beam", &AddBeam},   {"wood", &AddWood},     {"vignette", &AddVignette}, {"ravens", &AddRavens},
    {"part", &BeginPart}, {"dice", &SkipRandom},  {"mist", &AddMist},         {"blob", &AddBlob},
    {"float", &AddFloat}, {"thread", &AddThread}, {"floor", &AddFloor},
};

std::string BuildModel(const std::filesystem::path& path)
{
    std::istringstream lines(Files::Read(path).value_or(""));
    ModelBuilder model;
    int lineNumber = 0;
    for (std::string text; std::getline(lines, text);)
    {
        ++lineNumber;
        if (text.empty() || text.starts_with("# ")) continue;
        try
        {
            const ShapeDescription line(text);
            const auto& shapes = BackgroundShapes.contains(line.shape) ? BackgroundShapes : LandShapes;
            const auto shape = shapes.find(line.shape);
            if (shape == shapes.end()) throw std::runtime_error(fmt::format("no shape is called \"{}\"", line.shape));
            shape->second(model, line);
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("line {}: {}", lineNumber, failure.what()));
        }
    }
    return WriteModel(model.Take());
}
}

void MakeModels(AssetBuild& build)
{
    for (const std::string& file : build.Take("models"))
    {
        const std::filesystem::path path = build.Path(file);
        Product model{.address = file, .kind = "model", .sources = {path}};
        if (path.extension() == ".txt")
        {
            model.address = std::filesystem::path(file).replace_extension(".glb");
            model.make = [path] { return BuildModel(path); };
        }
        else
            model.make = [path] { return Files::Read(path).value(); }; // made with a modelling program
        build.Add(std::move(model));
    }
}
