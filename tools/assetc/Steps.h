#pragma once
#include "AssetBuild.h"

// The steps that make assets, in the order of running. To add one, write its function in a file of its own, declare it
// here and add a line for it. The last step copies all files that no other step takes.
struct Step
{
    const char* name;
    const char* help;      // its sources and what it makes of them
    const char* codeFiles; // its code, as beginnings of file names in CodeDigests.h: a change makes its assets anew
    void (*run)(AssetBuild& build);
};

void CopyFonts(AssetBuild& build);
void CopyFaces(AssetBuild& build);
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
    {"fonts", "fonts/fonts.txt: fonts of the Debian packages", "CopyFonts", &CopyFonts},
    {"icons", "icons/*.txt: pictures from the icon set, one a line",
     "DrawIcons IconShapes platform/drawing/PathShape platform/drawing/PictureFile platform/drawing/ThemeReader",
     &DrawIcons},
    {"faces", "faces/*.png: faces of the player classes, drawn by scripts/draw-faces", "CopyFaces", &CopyFaces},
    {"cards", "cards/*.txt: playing cards of a colour each",
     "DrawCards IconShapes platform/drawing/PathShape platform/drawing/PictureFile", &DrawCards},
    {"flags", "flags/*.txt: flags from coloured shapes, one a line",
     "DrawFlags platform/drawing/PathShape platform/drawing/PictureFile", &DrawFlags},
    {"shaders", "shaders/*.txt: pictures that shaders read values from, one a line",
     "DrawShaderPictures platform/drawing/PictureFile", &DrawShaderPictures},
    {"tables", "tables/: the game database and the texts of each language",
     "Tables platform/tables/ base/locale/Translations", &MakeTables},
    {"models", "models/*.txt: trees, buildings and air from shapes, one a line",
     "MakeModels models/ platform/drawing/LowPoly platform/drawing/ModelWriter", &MakeModels},
    {"maps", "maps/*.txt: the scene of each map with its ground, woods and buildings, and its pictures",
     "MakeMaps maps/ models/ base/map/ platform/land/ platform/drawing/LowPoly platform/drawing/PictureFile",
     &MakeMaps},
    {"bodies", "bodies/: people, animals, what they wear and hold, their motions and races",
     "MakeBodies bodies/ models/ platform/animation/ platform/drawing/LowPoly platform/drawing/ModelWriter",
     &MakeBodies},
    {"music", "music/*.txt: music and the sounds of the screens, from scores", "MakeMusic music/", &MakeMusic},
    {"sound", "sound/*.txt: short sounds of the world, one a line", "MakeSounds music/", &MakeSounds},
    {"files", "pictures, sounds, fonts, layouts and other files as they are", "CopyFiles", &CopyFiles},
};

// Another command of the program, such as `assetc tables`.
struct Command
{
    const char* name;
    const char* help;                                   // its arguments and what it does
    int (*run)(std::span<const std::string> arguments); // returns the program's exit code
};

int ListTables(std::span<const std::string>);
int ShowRow(std::span<const std::string> arguments);
int WriteDesktop(std::span<const std::string> arguments);

inline constexpr Command Commands[] = {
    {"tables", "the tables of the game database that was made, with their numbers of rows", &ListTables},
    {"row", "TABLE ID: the rows of that number or name, such as `row ItemData 11200`", &ShowRow},
    {"desktop", "FOLDER PROGRAM: menu entry, icons and manual of an installed game, below a share folder",
     &WriteDesktop},
};
