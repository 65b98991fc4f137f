#pragma once
#include "Curve.h"
#include "Seasons.h"
#include "models/Sketch.h"

// The text of a map, with one thing per line. assets/maps/README.md explains the words.
struct MapText
{
    struct Hill
    {
        glm::vec2 at;
        float radius, height, top, rough;
    };
    struct Ridge
    {
        Curve way;
        float height, wide, rough;
    };
    struct Flat
    {
        glm::vec2 at, half; // half its size, or its radius twice
        float turn, edge, height;
        bool isRound, hasHeight;
    };
    struct River
    {
        Curve way;
        float wide, deep, from, to, valley;
    };
    struct Lake
    {
        Area area;
        float level, deep, valley;
    };
    struct Road
    {
        Curve way;
        float wide;
        std::string of;
    };
    struct Cover // wood, field, heath, meadow, bare, paved, rubble, scenes, gardens
    {
        Area area;
        ShapeDescription line;
    };
    struct Prop
    {
        ShapeDescription line; // without its position
        glm::vec2 at;
        float turn = 0; // radians, clockwise on the atlas
        float size = 1, up = 0;
        bool isAlong = false, isFree = false;
        float length = 0; // as a piece of a row
        int number = 0;   // of the line in the text
    };
    struct Place
    {
        std::string name;
        glm::vec2 at;
        float radius;
        int level, number; // of the line in the text
    };

    const glm::ivec2 size; // units
    const Season* season = &Seasons[0];
    std::string weather; // as attributes of the scene's Weather
    float seed = 1, height = 20, rolling = 4, borderHeight = 80, borderWide = 400;
    std::vector<Hill> hills;
    std::vector<Ridge> ridges;
    std::vector<Flat> flats;
    std::vector<River> rivers;
    std::vector<Lake> lakes;
    std::vector<Road> roads;
    std::vector<Cover> covers;
    std::vector<Prop> props;
    std::vector<Area> safe;
    std::vector<Place> places;

    MapText(const std::string& text, glm::ivec2 size); // throws for mistakes, with their line

private:
    void Read(const ShapeDescription& line, int number);
    void AddRow(const ShapeDescription& line, int number);
    void AddProp(ShapeDescription line, glm::vec2 at, int number);
};
