// Roofs of buildings.
#include "BuildingBuilder.h"

using namespace Platform;

// The shape of a roof's two slopes.
class BuildingBuilder::RoofSurface
{
public:
    RoofSurface(glm::vec3 eaves, const RoofShape& shape, bool isFar)
        : HalfLength(shape.length / 2 + shape.gableOverhang), _eaves(eaves), _shape(shape),
          _sag(isFar ? 0 : 0.035f * shape.length)
    {
    }

    // Returns a point on the slope towards z (side 1) or -z (side -1). `along` goes from 0 at -x to 1 at x, `up` from 0
    // at the eaves to 1 at the ridge, which sags in its middle. `lift` is the height above the slope.
    glm::vec3 At(float side, float along, float up, float lift) const
    {
        const float steepness = _shape.height / _shape.halfWidth;
        const float sag = _sag * (1 - std::pow(2 * along - 1, 2.0f)) * up;
        const bool isHidden = _shape.endsInRoof && along == 0;
        const float x = isHidden ? -_shape.length / 2 : (along * 2 - 1) * (HalfLength + 0.12f * up);
        const float y = -_shape.overhang * steepness + (_shape.height + _shape.overhang * steepness) * up - sag + lift;
        return _eaves + glm::vec3(x, y, side * (_shape.halfWidth + _shape.overhang) * (1 - up));
    }
    glm::vec3 Inside() const { return _eaves - glm::vec3(0, 3, 0); }

    const float HalfLength; // with its overhang

private:
    const glm::vec3 _eaves;
    const RoofShape& _shape;
    const float _sag;
};

void BuildingBuilder::Roof(glm::vec3 eaves, const RoofShape& shape)
{
    const RoofSurface surface(eaves, shape, isFar);
    const float variant = random(0, 9);
    for (const float side : {-1.0f, 1.0f})
    {
        AddTiles(surface, shape, side, variant);
        if (isFar) continue;
        AddRoofUnderside(surface, shape, side);
        AddGableBoards(surface, shape, side);
    }
    if (!isFar) AddRidge(surface, shape);
}

// Adds tiles in rows from the eaves up. Each row lies on the one below, and its lower edge is visible.
void BuildingBuilder::AddTiles(const RoofSurface& surface, const RoofShape& shape, float side, float variant)
{
    const int columns = isFar ? 1 : shape.columns, rows = isFar ? 1 : shape.rows;
    for (int row = 0; row < rows; ++row)
        for (int i = 0; i < columns; ++i)
        {
            const float left = float(i) / float(columns), right = float(i + 1) / float(columns),
                        low = float(row) / float(rows), high = float(row + 1) / float(rows);
            const auto lift = [&](int corner) {
                return 0.17f + 0.06f * Hash(float(corner) + variant, float(row) + side);
            };
            const glm::vec3 lowLeft = surface.At(side, left, low, lift(i)),
                            lowRight = surface.At(side, right, low, lift(i + 1));
            const Colour tint = Varied(Mix(Darker(style.roof, 0.12f), style.roof, high), 0.14f);
            mesh.Quad(lowLeft, lowRight, surface.At(side, right, high, 0.1f), surface.At(side, left, high, 0.1f), tint,
                      Darker(tint, 0.14f), surface.Inside());
            if (isFar) continue;
            const float below = row > 0 ? 0.08f : 0;
            mesh.Quad(lowLeft, lowRight, surface.At(side, right, low, below), surface.At(side, left, low, below),
                      Darker(tint, 0.35f), surface.At(side, left, low + 0.1f, 0));
        }
}

// Adds the lower side where it is visible: below the overhangs, or everywhere.
void BuildingBuilder::AddRoofUnderside(const RoofSurface& surface, const RoofShape& shape, float side)
{
    const Colour wood = Darker(style.wood, 0.1f);
    mesh.NormalOffset = LightFromGround;
    if (shape.isOpen)
        mesh.Quad(surface.At(side, 0, 0, 0), surface.At(side, 1, 0, 0), surface.At(side, 1, 1, 0),
                  surface.At(side, 0, 1, 0), wood, surface.At(side, 0.5f, 0.5f, 9));
    else
    {
        mesh.Quad(surface.At(side, 0, 0, 0), surface.At(side, 1, 0, 0), surface.At(side, 1, 0.25f, -0.05f),
                  surface.At(side, 0, 0.25f, -0.05f), wood, surface.At(side, 0.5f, 0.1f, 9));
        const float width = (shape.gableOverhang + 0.35f) / (2 * surface.HalfLength);
        for (const float start : {0.0f, 1.0f - width})
            if (start > 0 || !shape.endsInRoof)
                mesh.Quad(surface.At(side, start, 0.2f, 0), surface.At(side, start + width, 0.2f, 0),
                          surface.At(side, start + width, 1, 0), surface.At(side, start, 1, 0), wood,
                          surface.At(side, start, 0.5f, 9));
    }
    mesh.NormalOffset = LightOnWalls;
}

void BuildingBuilder::AddGableBoards(const RoofSurface& surface, const RoofShape& shape, float side)
{
    for (const float end : {0.0f, 1.0f})
    {
        if (end == 0 && shape.endsInRoof) continue;
        const glm::vec3 outward(end > 0 ? 0.03f : -0.03f, 0, 0);
        Beam(mesh, surface.At(side, end, -0.03f, 0.06f) + outward, surface.At(side, end, 1.05f, 0.1f) + outward,
             {0.12f, 0.3f}, style.wood);
    }
}

// Adds the tiles on the ridge, whose feet lie in the upper row of tiles.
void BuildingBuilder::AddRidge(const RoofSurface& surface, const RoofShape& shape)
{
    const float foot = 1 - 0.2f / (shape.halfWidth + shape.overhang);
    for (int i = 0; i < shape.columns; ++i)
    {
        const float left = float(i) / float(shape.columns), right = float(i + 1) / float(shape.columns);
        for (const float side : {-1.0f, 1.0f})
            mesh.Quad(surface.At(side, left, foot, 0.06f), surface.At(side, right, foot, 0.06f),
                      surface.At(side, right, 1, 0.24f), surface.At(side, left, 1, 0.24f), Darker(style.roof, 0.25f),
                      Darker(style.roof, 0.08f), surface.Inside());
    }
}
