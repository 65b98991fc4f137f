#pragma once
#include "data/Tables.h"
#include "locale/LocalizationManager.h"
#include "tables/TableText.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"

namespace GameMain::Testing
{
using namespace Platform::Testing;

// A small game database with its texts, written as tables:
//
//     GameTables tables{{{"ItemData", "Id\n11200\n"}, {"LocaleItem", "name,en\n11200,Raven Cloak\n"}}};
//     tables.Use(); // after other files have been added with Add()
struct GameTables : TestCatalogue
{
    explicit GameTables(const std::map<std::string, std::string, std::less<>>& texts)
    {
        MetaData::RegisterTables();
        const CompiledTables compiled = CompileTables(texts);
        EXPECT_THAT(compiled.errors, testing::IsEmpty());
        TableDatabase::Load(compiled.database);
        for (const auto& [language, translations] : compiled.languages)
            Add(MetaData::TextsAddress(language), "bytes", translations);
    }
    ~GameTables()
    {
        TableDatabase::Unload();
        TableDatabase::SetLocaleLoader({});
    }
    void Use()
    {
        TestCatalogue::Use();
        Frames(1, 0); // frees the templates of the previous test
        LocalizationManager::Create(localization.emplace());
        TakeEvents(); // drops those of the start
    }

    RecordedPreferences preferences;
    std::optional<LocalizationManager> localization;
};
}
