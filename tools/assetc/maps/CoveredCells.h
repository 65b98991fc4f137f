#pragma once
#include "Land.h"
#include <map>

// The cells that a prop fills at the height of people.
class CoveredCells
{
public:
    explicit CoveredCells(Land& land) : _land(land) {}
    // Adds a part of the prop. Also marks all cells that the part is over as occupied, unless it is high above them.
    void Add(const Platform::Mesh& mesh, const glm::mat4& transform);
    // Blocks all well covered cells. Of a thinner prop, such as a post, blocks the fullest cell.
    void Block() const;
    // Blocks cells beside the prop, as people at the edge of an open cell need room for arms, clothes and maybe a
    // horse.
    void BlockBeside(const Ground& ground) const;

private:
    void Add(glm::vec3 position);
    int CountSixteenths(size_t cell) const;

    static constexpr int PerSide = 4; // a cell has 4 x 4 sixteenths
    Land& _land;
    std::map<size_t, uint16_t> _sixteenths; // a bit for each covered one, by cell
};
