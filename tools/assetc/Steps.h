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
void DrawIcons(AssetBuild& build);
void CopyFiles(AssetBuild& build);

inline constexpr Step Steps[] = {
    {"fonts", "fonts/fonts.txt: fonts of the Debian packages", 1, &CopyFonts},
    {"icons", "icons/*.txt: pictures from the icon set, one a line", 1, &DrawIcons},
    {"files", "pictures, sounds, fonts, layouts and other files as they are", 1, &CopyFiles},
};
