#pragma once
#include "AssetBuild.h"

// What makes assets, in the order of running. To add one, write its function in a file of its own, declare it here and
// give it a line. What no step takes is copied by the last.
struct Step
{
    const char* name;
    const char* what;
    int version; // raise it when the same sources give another result
    void (*run)(AssetBuild& build);
};

void CopyFonts(AssetBuild& build);
void DrawCards(AssetBuild& build);
void DrawFlags(AssetBuild& build);
void DrawShaderPictures(AssetBuild& build);
void DrawIcons(AssetBuild& build);
void MakeTables(AssetBuild& build);
void MakeModels(AssetBuild& build);
void MakeMaps(AssetBuild& build);
void MakeBodies(AssetBuild& build);
void MakeMusic(AssetBuild& build);
void MakeSounds(AssetBuild& build);
void CopyFiles(AssetBuild& build);

inline constexpr Step Steps[] = {
    {"fonts", "fonts/fonts.txt: fonts of the Debian packages", 1, &CopyFonts},
    {"icons", "icons/*.txt: pictures from the icon set, one a line", 1, &DrawIcons},
    {"cards", "cards/*.txt: playing cards of a colour each", 2, &DrawCards},
    {"flags", "flags/*.txt: flags from coloured shapes, one a line", 1, &DrawFlags},
    {"shaders", "shaders/*.txt: pictures that shaders look things up in, one a line", 1, &DrawShaderPictures},
    {"tables", "tables/: the game database and the texts of each language", 4, &MakeTables},
    {"models", "models/*.txt: trees, buildings and air from shapes, one a line", 10, &MakeModels},
    {"maps", "maps/*.txt: the scene of each map with its ground, woods and buildings, and its pictures", 12, &MakeMaps},
    {"bodies", "bodies/: people, animals, what they wear and hold, their motions and races", 3, &MakeBodies},
    {"music", "music/*.txt: music and the sounds of the screens, from scores", 1, &MakeMusic},
    {"sound", "sound/*.txt: short sounds of the world, one a line", 2, &MakeSounds},
    {"files", "pictures, sounds, fonts, layouts and other files as they are", 1, &CopyFiles},
};

// What else the program does: `assetc tables`.
struct Command
{
    const char* name;
    const char* what;
    int (*run)(std::span<const std::string> arguments);
};

int ListTables(std::span<const std::string>);
int ShowRow(std::span<const std::string> arguments);
int WriteDesktop(std::span<const std::string> arguments);

inline constexpr Command Commands[] = {
    {"tables", "the tables of the game database that was made, with their numbers of rows", &ListTables},
    {"row", "TABLE ID: the rows of that number or name, such as `row ItemData 11200`", &ShowRow},
    {"desktop", "FOLDER: menu entry, icons and manual of an installed game, below a share folder", &WriteDesktop},
};
