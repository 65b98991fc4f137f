#pragma once
#include "assets/Assets.h"
#include "data/Tables.h"
#include "tables/TableDatabase.h"
#include "ui/Widgets.h"
#include "world/MapManager.h"

namespace GameMain
{
// Loads the game's own assets and tables.
inline void LoadGameContent()
{
    MetaData::RegisterTables();
    RegisterWidgets();
    Assets::Init();
    static const Asset<std::string> database = Assets::LoadNow<std::string>(MetaData::DatabaseAddress);
    if (database) TableDatabase::Load(*database);
}

struct FlatMap final : MapManager // without borders and obstacles
{
    FlatMap() { Create(*this); }
    Task<> Warp(int32_t, int32_t) override { co_return; }
    bool IsMapReady() const override { return true; }
    float GetHeight(float, float) const override { return 0; }
    float GetTerrainHeight(float, float) const override { return 0; }
    bool IsAttrOn(float, float, AttrFlags) const override { return false; }
};
}
