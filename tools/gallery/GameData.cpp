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

// A page with models of its own takes these along when it goes.
static void OpenModels()
{
    static GameEventUIToUI events;
    if (!GameEventUIToUI::Instantiated()) GameEventUIToUI::Create(events);
    static GameData data;
    if (!GameData::Instantiated()) GameData::Create(data);
}

void OpenGameData()
{
    if (LocalizationManager::Instantiated()) return OpenModels();
    Preferences::UseMemory();
    MetaData::RegisterTables();
    const auto database = Assets::LoadNow<std::string>(MetaData::DatabaseAddress);
    if (const auto refused = database ? TableDatabase::Load(*database) : "there is no game database") VuriZaz::Log::Error(*refused);
    OpenModels();
    static LocalizationManager texts;
    LocalizationManager::Create(texts);
    RegisterLocalizedWidgets();
}
