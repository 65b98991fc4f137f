#include "actors/Actor.h"
#include "core/AssetManager.h"
#include "core/Log.h"
#include "model/GameData.h"
#include "webapi/RemoteConfig.h"

// The body of an actor.
namespace GameMain
{
namespace
{
// A body that replaces the stones during a seasonal event. The first active event counts.
struct Season
{
    bool API::RemoteSettings::* IsOn;
    const char* Address;
};
constexpr Season Seasons[] = {
    {&API::RemoteSettings::EventEaster, "RaceData/monster/ruvekstone_egg/ruvekstone_egg01.asset"},
    {&API::RemoteSettings::EventRamadan, "RaceData/monster/ruvekstone_kareem/ruvekstone_kareem.asset"},
    {&API::RemoteSettings::EventHalloween, "RaceData/monster/ruvekstone_halloween/ruvekstone_halloween.asset"},
};
constexpr uint32_t FirstStone = 8001, LastStone = 8206, FirstTree = 20032, LastTree = 20034;

std::string BodyOf(const char* address)
{
    const auto race = AssetManager::LoadAssetSync<RaceData>(address);
    return race ? race->BaseModelFileName : "";
}

std::string SeasonalBody(uint32_t race, const MobData* row)
{
    if (race < FirstStone || race > LastStone || !API::RemoteConfig::Instantiated()) return {};
    const API::RemoteGameConfig& config = API::RemoteConfig::Instance().GetCurrentServer();
    for (const Season& season : Seasons)
        if (config.*season.IsOn)
            if (std::string body = BodyOf(season.Address); !body.empty()) return body;
    if (!config.EventValentine || !row) return {};
    return BodyOf(row->Level > 60 ? "RaceData/monster/ruvekstone_valentine02/ruvekstone_valentine02.asset"
                                  : "RaceData/monster/ruvekstone_valentine01/ruvekstone_valentine01.asset");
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
    ++_weaponRequest;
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
    if (_race >= FirstTree && _race <= LastTree)
    {
        const uint32_t tree = _race - FirstTree + 1;
        RegisterModel(PART_MAIN, fmt::format("tree/christmastree{}.tree", tree));
        AttachEffect(fmt::format("effect/etc/christmas_tree/tree_{}s.mse", tree));
        return;
    }
    if (const std::string body = SeasonalBody(_race, MobData::GetEntityByKeyKey_Id(int32_t(_race))); !body.empty())
    {
        RegisterModel(PART_MAIN, body);
        return;
    }
    const Shape* shape = _raceData->FindShape(shapeId);
    RegisterModel(PART_MAIN,
                  shape && !shape->ModelFileName.empty() ? shape->ModelFileName : _raceData->BaseModelFileName);
    if (!shape) return;
    for (const VuriZaz::Skin& skin : shape->Skins)
        SetMaterialData(skin.Part, skin.SrcFileName, skin.DstFileName, specularPower, false);
}

Routine Actor::SetShapeAsync(uint32_t shapeId, float specularPower)
{
    _shape = shapeId;
    const Asset<RaceData> race = _raceData; // keeps it alive while loading
    if (!race) co_return;
    const Shape* shape = race->FindShape(shapeId);
    Ref<Object> body;
    co_await RegisterModelAsync(PART_MAIN,
                                shape && !shape->ModelFileName.empty() ? shape->ModelFileName : race->BaseModelFileName,
                                [&body](Ref<Object> made) { body = made; });
    if (!shape) co_return;
    for (const VuriZaz::Skin& skin : shape->Skins)
        if (body) co_await SetMaterialDataAsync(skin.Part, skin.SrcFileName, skin.DstFileName, specularPower, false);
}
}
