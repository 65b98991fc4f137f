#pragma once
#include "drawing/LowPoly.h"
#include "drawing/Model.h"
#include <map>
#include <string>
#include <vector>

// One line of a model's description: a shape, its numbers, and more by name: `tower 13 38 height=17 roof=#2D4056`.
struct ShapeDescription
{
    std::string shape;
    std::vector<float> numbers;
    std::map<std::string, std::string> named;

    explicit ShapeDescription(const std::string& text); // throws for mistakes
    float At(size_t i) const;                           // throws if there is no such number
    bool Has(const std::string& name) const { return named.contains(name); }
    float Number(const std::string& name, float otherwise) const;
    Platform::Colour Colour(const std::string& name, uint32_t otherwise) const;
};

// Builds a model. Shapes go into the part that was begun last, each into the mesh of its matter.
class ModelBuilder
{
public:
    // Lit; lit with a bright edge; unlit; transparent; adds light.
    enum Matter { Stone, Alive, Glow, Air, Light, Matters };

    ModelBuilder() { Begin("Model", {0, 0, 0}, -1); }
    Platform::LowPoly& operator[](Matter matter) { return _meshes[matter]; }
    // Begins a part. The positions of its shapes are still relative to the model's foot.
    int Begin(std::string name, glm::vec3 pivot, int above = 0, Platform::Swing swing = {});
    Platform::Model Take();

    float (*Ground)(float x, float z) = [](float, float) { return 0.0f; }; // how high it is
    float Roll();                                                          // 0 to 1, the same in every build
    float Roll(float low, float high) { return low + (high - low) * Roll(); }

private:
    void End();
    Platform::LowPoly _meshes[Matters];
    Platform::Model _model;
    std::vector<glm::vec3> _pivots;
    uint32_t _seed = 7;
};

float Hash(float x, float y);
float Noise(float x, float y); // 0 to 1, smooth
float Hills(float x, float y); // the same with finer ones on top

// The shapes, each in the file of its kind.
void AddPine(ModelBuilder& sketch, const ShapeDescription& line);
void AddPines(ModelBuilder& sketch, const ShapeDescription& line);
void AddRock(ModelBuilder& sketch, const ShapeDescription& line);
void AddHill(ModelBuilder& sketch, const ShapeDescription& line);
void AddCourt(ModelBuilder& sketch, const ShapeDescription& line);
void AddTower(ModelBuilder& sketch, const ShapeDescription& line);
void AddWall(ModelBuilder& sketch, const ShapeDescription& line);
void AddPillar(ModelBuilder& sketch, const ShapeDescription& line);
void AddFire(ModelBuilder& sketch, const ShapeDescription& line);
void AddStars(ModelBuilder& sketch, const ShapeDescription& line);
void AddRidge(ModelBuilder& sketch, const ShapeDescription& line);
void AddSea(ModelBuilder& sketch, const ShapeDescription& line);
void AddWood(ModelBuilder& sketch, const ShapeDescription& line);
void AddVignette(ModelBuilder& sketch, const ShapeDescription& line);
void AddRavens(ModelBuilder& sketch, const ShapeDescription& line);
void AddBeam(ModelBuilder& sketch, const ShapeDescription& line);
void AddMist(ModelBuilder& sketch, const ShapeDescription& line);
void AddBlob(ModelBuilder& sketch, const ShapeDescription& line);
void AddFloat(ModelBuilder& sketch, const ShapeDescription& line);
void AddFloor(ModelBuilder& sketch, const ShapeDescription& line);
void AddThread(ModelBuilder& sketch, const ShapeDescription& line);
