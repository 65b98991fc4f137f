#include "model/GameData.h"
#include "Pages.h"
#include "assets/Assets.h"
#include "core/Log.h"
#include "data/Tables.h"
#include "locale/LocalizationManager.h"
#include "locale/LocalizedLabel.h"
#include "machine/Preferences.h"
#include "model/GameEventUIToUI.h"
#include "tables/TableDatabase.h"

using namespace GameMain;

static void KeepGameData() // pages that play take theirs along
{
    static GameData data;
    if (!GameData::Instantiated()) GameData::Create(data);
}

void OpenGameData()
{
    if (LocalizationManager::Instantiated()) return KeepGameData();
    Preferences::UseMemory();
    MetaData::RegisterTables();
    const auto database = Assets::LoadNow<std::string>(MetaData::DatabaseAddress);
    if (const auto refused = database ? TableDatabase::Load(*database) : "there is no game database") VuriZaz::Log::Error(*refused);
    static GameEventUIToUI events;
    GameEventUIToUI::Create(events);
    KeepGameData();
    static LocalizationManager texts;
    LocalizationManager::Create(texts);
    RegisterLocalizedWidgets();
}
