#include "actors/Actor.h"
#include "core/AssetManager.h"
#include "core/Log.h"
#include "model/GameData.h"
#include "webapi/RemoteConfig.h"

// The race and body of an actor.
namespace GameMain
{
namespace
{
constexpr uint32_t FirstStone = 8001, LastStone = 8206;
constexpr uint32_t FirstChristmasTree = 20032, LastChristmasTree = 20034;

// During a seasonal event, stones have the body of another race. The first active event counts.
struct SeasonalStone
{
    bool API::RemoteSettings::* IsEventActive;
    const char* RaceAddress;
};
constexpr SeasonalStone SeasonalStones[] = {
    {&API::RemoteSettings::EventEaster, "RaceData/monster/ruvekstone_egg/ruvekstone_egg01.asset"},
    {&API::RemoteSettings::EventRamadan, "RaceData/monster/ruvekstone_kareem/ruvekstone_kareem.asset"},
    {&API::RemoteSettings::EventHalloween, "RaceData/monster/ruvekstone_halloween/ruvekstone_halloween.asset"},
};

std::string LoadBodyAddress(const char* raceAddress) // empty without such a race
{
    const auto race = AssetManager::LoadAssetSync<RaceData>(raceAddress);
    return race ? race->BaseModelFileName : "";
}

std::string FindSeasonalBody(uint32_t race, const MobData* row) // empty without one
{
    constexpr int32_t MaxLevelOfSmallHeart = 60;
    if (race < FirstStone || race > LastStone || !API::RemoteConfig::Instantiated()) return {};
    const API::RemoteGameConfig& config = API::RemoteConfig::Instance().GetCurrentServer();
    for (const SeasonalStone& stone : SeasonalStones)
    {
        if (!(config.*stone.IsEventActive)) continue;
        if (std::string body = LoadBodyAddress(stone.RaceAddress); !body.empty()) return body;
    }
    if (!config.EventValentine || !row) return {};
    return LoadBodyAddress(row->Level > MaxLevelOfSmallHeart
                               ? "RaceData/monster/ruvekstone_valentine02/ruvekstone_valentine02.asset"
                               : "RaceData/monster/ruvekstone_valentine01/ruvekstone_valentine01.asset");
}

const std::string& BodyAddress(const RaceData& race, const Shape* shape)
{
    return shape && !shape->ModelFileName.empty() ? shape->ModelFileName : race.BaseModelFileName;
}
}

bool Actor::SetRace(uint32_t race)
{
    _race = race;
    _raceData = GameData::Instance().raceManager.Get(race);
    if (!_raceData)
    {
        Log::Error("Race data not found: {}", race);
        return false;
    }
    ++_weaponRequest; // cancels weapons that are being loaded
    ReserveModel(IsPC() ? PART_MAX_NUM : 1);
    return true;
}

Routine Actor::SetRaceAsync(uint32_t race)
{
    _race = race;
    co_await GameData::Instance().raceManager.LoadAsync(race, {});
    SetRace(race);
}

void Actor::SetShape(uint32_t shapeId, float specularPower)
{
    _shape = shapeId;
    _raceData = GameData::Instance().raceManager.Get(_race);
    if (!_raceData) return;
    if (_race >= FirstChristmasTree && _race <= LastChristmasTree)
    {
        const uint32_t tree = _race - FirstChristmasTree + 1;
        RegisterModel(PART_MAIN, fmt::format("tree/christmastree{}.tree", tree));
        AttachEffect(fmt::format("effect/etc/christmas_tree/tree_{}s.mse", tree));
        return;
    }
    const std::string seasonalBody = FindSeasonalBody(_race, MobData::GetEntityByKeyKey_Id(int32_t(_race)));
    if (!seasonalBody.empty())
    {
        RegisterModel(PART_MAIN, seasonalBody);
        return;
    }
    const Shape* shape = _raceData->FindShape(shapeId);
    RegisterModel(PART_MAIN, BodyAddress(*_raceData, shape));
    if (!shape) return;
    for (const VuriZaz::Skin& skin : shape->Skins)
        SetMaterialData(skin.Part, skin.SrcFileName, skin.DstFileName, specularPower);
}

// Doesn't know the special bodies of Christmas trees and seasonal stones: only SetShape() does.
Routine Actor::SetShapeAsync(uint32_t shapeId, float specularPower)
{
    _shape = shapeId;
    const Asset<RaceData> race = _raceData; // keeps it alive while loading
    if (!race) co_return;
    const Shape* shape = race->FindShape(shapeId);
    Ref<Object> body;
    co_await RegisterModelAsync(PART_MAIN, BodyAddress(*race, shape), [&body](Ref<Object> model) { body = model; });
    if (!shape) co_return;
    for (const VuriZaz::Skin& skin : shape->Skins)
        if (body) co_await SetMaterialDataAsync(skin.Part, skin.SrcFileName, skin.DstFileName, specularPower);
}
}
