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

void OpenGameData()
{
    static GameData data;
    if (!GameData::Instantiated()) GameData::Create(data); // a page that plays has taken its own along
    if (LocalizationManager::Instantiated()) return;
    Preferences::UseMemory();
    MetaData::RegisterTables();
    const auto database = Assets::LoadNow<std::string>(MetaData::DatabaseAddress);
    if (const auto refused = database ? TableDatabase::Load(*database) : "there is no game database") VuriZaz::Log::Error(*refused);
    static GameEventUIToUI events;
    GameEventUIToUI::Create(events);
    static LocalizationManager texts;
    LocalizationManager::Create(texts);
    RegisterLocalizedWidgets();
}
