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
    if (!LocalizationManager::Instantiated())
    {
        Preferences::UseMemory();
        MetaData::RegisterTables();
        const auto database = Assets::LoadNow<std::string>(MetaData::DatabaseAddress);
        if (const auto error = database ? TableDatabase::Load(*database) : "there is no game database")
            VuriZaz::Log::Error(*error);
        RegisterLocalizedWidgets();
    }
    // The first two may be missing again: a page with models of its own removes them when it closes.
    CreateShared<GameEventUIToUI, GameData, LocalizationManager>();
}
