#include "actors/RaceManager.h"
#include "actors/ActorModel.h"
#include "core/AssetManager.h"
#include "data/MobTables.h"
#include "model/GameData.h"

namespace GameMain
{
static std::string AddressOf(uint32_t race) // empty for an unknown race
{
    const MetaData::RaceList* row = MetaData::RaceList::GetEntityByKeyKey_Id(int32_t(race));
    return row ? fmt::format("RaceData/{}.asset", row->Path) : "";
}

RaceManager::RaceManager()
{
    AssetManager::Released.Add(*this, [this] {
        ReleaseAll();
        ActorModel::ReleaseMaterials();
    });
}

Asset<RaceData> RaceManager::Get(uint32_t race)
{
    if (const auto known = _raceData.find(race); known != _raceData.end()) return known->second;
    auto loaded = AssetManager::LoadAssetSync<RaceData>(AddressOf(race));
    if (loaded) _raceData.emplace(race, loaded);
    return loaded;
}

Routine RaceManager::LoadAsync(uint32_t race, std::function<void(const Asset<RaceData>&)> onLoaded)
{
    const std::string address = AddressOf(race);
    if (address.empty() || _raceData.contains(race)) co_return;
    const auto loaded = co_await Assets::Load<RaceData>(address, *this, &AssetManager::RegisterHandle);
    if (!loaded) co_return;
    if (onLoaded) onLoaded(loaded);
    _raceData[race] = loaded;
}

void RaceManager::ReleaseAll()
{
    _raceData.clear();
    GameData::Instance().raceAnimationManager.Clear();
}
}
