#pragma once
#include "Curve.h"
#include "Seasons.h"
#include "models/ModelBuilder.h"

// The text of a map, which describes one feature or object in each line. assets/maps/README.md explains the words.
// Positions and lengths are in units, angles in radians. Positions on the map are x to the east and y to the south. In
// the scene, x points west and z south: that is why x changes its sign between the two, as in ToScene().
struct MapText
{
    struct Hill
    {
        glm::vec2 position;
        float radius, height;
        float topRadius;
        float roughness; // height of the crags on its sides
    };
    struct Ridge
    {
        Curve path;
        float height, width, roughness;
    };
    struct Flat // level ground, a circle or a rectangle
    {
        glm::vec2 position;
        glm::vec2 halfSize; // for a circle, x and y are its radius
        float turn;
        float edge; // width of the slope around it
        float height;
        bool isRound;
        bool hasHeight; // otherwise it is as high as the ground at its position
    };
    struct River
    {
        Curve path;
        float width, depth;
        float startLevel, endLevel; // heights of the water
        float valley;               // width of the slope at each side
    };
    struct Lake
    {
        Area area;
        float level, depth;
        float valley; // width of the slope around it
    };
    struct Road
    {
        Curve path;
        float width;
        std::string material; // "earth", "stone" or "grass"
    };
    struct Cover // an area with plants, other objects or a colour of its own
    {
        Area area;
        ShapeDescription description; // the whole line; its shape is one of CoverKinds

        bool Is(std::string_view kind) const { return description.shape == kind; }
    };
    struct Prop
    {
        ShapeDescription description; // the line without what the members below replace
        glm::vec2 position;
        float turn = 0; // clockwise on the atlas
        float size = 1;
        float aboveGround = 0;
        bool isOnRoad = false; // moves to the middle of the nearest road and turns with it
        bool blocksNothing = false;
        float lengthInRow = 0; // of a fence or dry wall in a row; 0 for all other props, also town walls
        int lineNumber = 0;
    };
    struct Place // a named one
    {
        std::string name;
        glm::vec2 position;
        float radius;
        int level; // of the monsters there
        int lineNumber;
    };

    const glm::ivec2 size;
    const Season* season = &Seasons[0];
    std::string weather; // as attributes of the scene's Weather
    float seed = 1;
    float height = 20, rolling = 4;             // of the plain, and how much it rolls
    float borderHeight = 80, borderWidth = 400; // of the mountains around the map
    std::vector<Hill> hills;
    std::vector<Ridge> ridges;
    std::vector<Flat> flats;
    std::vector<River> rivers;
    std::vector<Lake> lakes;
    std::vector<Road> roads;
    std::vector<Cover> covers;
    std::vector<Prop> props;
    std::vector<Area> safeAreas; // nobody fights there
    std::vector<Place> places;

    MapText(const std::string& text, glm::ivec2 size); // throws for mistakes, with their line

private:
    void Read(const ShapeDescription& line, int lineNumber);
    void ReadGround(const ShapeDescription& line);
    void AddRow(const ShapeDescription& line, int lineNumber);
    void AddProp(ShapeDescription line, glm::vec2 position, int lineNumber);
};
