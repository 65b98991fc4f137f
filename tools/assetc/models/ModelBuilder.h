#pragma once
#include "drawing/LowPoly.h"
#include "drawing/Model.h"
#include <map>
#include <string>
#include <vector>

// A line of a model's description: a shape, its numbers, and values by name, as in `tower 13 38 windows=2`.
struct ShapeDescription
{
    std::string shape;
    std::vector<float> numbers;
    std::map<std::string, std::string> named; // words without "=" have an empty value

    explicit ShapeDescription(const std::string& text); // throws for mistakes
    float At(size_t i) const;                           // throws if there is no such number
    bool Has(const std::string& name) const { return named.contains(name); }
    float Number(const std::string& name, float defaultValue) const;
    Platform::Colour Colour(const std::string& name, uint32_t defaultValue) const; // written as #RRGGBB
};

// Random numbers that are the same in every build, by the generator of Park and Miller.
constexpr uint32_t RandomModulus = 2147483647; // 2^31 - 1
constexpr uint32_t NextRandom(uint32_t seed) { return uint32_t(uint64_t(seed) * 16807 % RandomModulus); }

// Builds a model of parts. New shapes go into the part that was begun last, into one mesh for each surface.
class ModelBuilder
{
public:
    enum Surface {
        Lit,
        Unlit,
        Transparent, // and unlit
        Additive,    // adds its colour, as light, to what is behind it
        SurfaceCount
    };

    ModelBuilder() { BeginPart("Model", {0, 0, 0}); }
    Platform::LowPoly& operator[](Surface surface) { return _meshes[surface]; }
    // Begins a part that moves around `pivot`. The positions of its shapes are still relative to the model's origin.
    void BeginPart(std::string name, glm::vec3 pivot, Platform::Swing swing = {});
    void BeginStaticPart() { BeginPart("More", {0, 0, 0}); } // for further shapes after a special part
    Platform::Model Take();

    float (*GroundHeight)(float x, float z) = [](float, float) { return 0.0f; };
    float Random(); // 0 to 1
    float Random(float low, float high) { return low + (high - low) * Random(); }

private:
    void EndPart();
    Platform::LowPoly _meshes[SurfaceCount];
    Platform::Model _model;
    std::vector<glm::vec3> _pivots; // of the parts
    uint32_t _seed = 7;
};

// Patterns for uneven surfaces, 0 to 1
float Hash(float x, float y);  // another value at each position
float Noise(float x, float y); // smooth, with bumps of about one unit
float Hills(float x, float y); // as Noise(), with smaller bumps on the large ones

// The shapes of backgrounds and small objects. Their descriptions are explained at the functions' definitions.
void AddPine(ModelBuilder& model, const ShapeDescription& description);
void AddPines(ModelBuilder& model, const ShapeDescription& description);
void AddRock(ModelBuilder& model, const ShapeDescription& description);
void AddHill(ModelBuilder& model, const ShapeDescription& description);
void AddCourt(ModelBuilder& model, const ShapeDescription& description);
void AddTower(ModelBuilder& model, const ShapeDescription& description);
void AddWall(ModelBuilder& model, const ShapeDescription& description);
void AddPillar(ModelBuilder& model, const ShapeDescription& description);
void AddFire(ModelBuilder& model, const ShapeDescription& description);
void AddStars(ModelBuilder& model, const ShapeDescription& description);
void AddRidge(ModelBuilder& model, const ShapeDescription& description);
void AddSea(ModelBuilder& model, const ShapeDescription& description);
void AddWood(ModelBuilder& model, const ShapeDescription& description);
void AddVignette(ModelBuilder& model, const ShapeDescription& description);
void AddRavens(ModelBuilder& model, const ShapeDescription& description);
void AddBeam(ModelBuilder& model, const ShapeDescription& description);
void AddMist(ModelBuilder& model, const ShapeDescription& description);
void AddBlob(ModelBuilder& model, const ShapeDescription& description);
void AddFloat(ModelBuilder& model, const ShapeDescription& description);
void AddFloor(ModelBuilder& model, const ShapeDescription& description);
void AddThread(ModelBuilder& model, const ShapeDescription& description);
