#include "data/SkillData.h"
#include "data/Tables.h"
#include "data/TextTables.h"
#include "locale/LocalizedLabel.h"
#include "locale/TR.h"
#include "locale/ToUpperLocalized.h"
#include "tables/TableText.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"

using namespace Platform::Testing;

namespace GameMain
{
namespace
{
// A small game database with texts in English, partly also in Russian and Arabic.
struct Texts : testing::Test
{
    Texts()
    {
        MetaData::RegisterTables();
        const CompiledTables compiled = CompileTables({{"LocaleGame", R"(name,en,ru,ae
SECOND,s,с,
MINUTE,m,м,
HOUR,h,ч,
DAY,d,д,
GAIN,%s has %d gold (%.2f%%),"%s: %d золота, %.2f%%",لدى %s ذهب
QUOTE,"Say """"{0}""""",,
BROKEN,{0} {9} {x} } {,,
BLANK," ",,
)"},
                                                       {"LocaleInterface", "name,en\nCLOSE,Close\n"},
                                                       {"LocaleItem", "name,en\n12345,Raven Cloak\n"},
                                                       {"LocaleMob", "name,en\n101,Stray Dog\n"},
                                                       {"LocaleSkill", "name,en\n1_NAME1,Threefold Cut\n"},
                                                       {"LocaleQuest", R"(name,en
GREETING,Go[ENTER]now
OUTER,({0})
MSG,{0} and {1}
INNER,in
A,[{0}|{1}]
)"},
                                                       {"LocaleSystem", "name,en\n42,Bag full\n"},
                                                       {"SkillData", "Id\n1\n"}});
        EXPECT_THAT(compiled.errors, testing::IsEmpty());
        EXPECT_EQ(TableDatabase::Load(compiled.database), std::nullopt);
        for (const auto& [code, texts] : compiled.languages)
            files.Add(MetaData::TextsAddress(code), "bytes", texts);
        files.Use();
        log.Take(); // Load() can't find the texts of a language that other fixtures have left
    }
    ~Texts() override
    {
        TableDatabase::Unload();
        TableDatabase::SetLocaleLoader({});
        LanguageChange = []() -> Delegate<>* { return nullptr; };
        TakeEvents();
    }

    RecordedPreferences preferences;
    FakeDevice device;
    TestCatalogue files;
    CapturedLog log;
};

struct StoredLanguages
{
    std::optional<int> current{}, next{}; // EnumGameLanguage or invalid numbers
};

// Starts the manager, and returns its language and the changes of preferences.
std::string Start(StoredLanguages stored)
{
    for (const auto& [name, value] : {std::pair("Language", stored.current), {"LanguageNext", stored.next}})
        if (value)
            Preferences::Set(name, *value);
        else
            Preferences::Remove(name);
    TakeEvents();
    const LocalizationManager manager;
    return fmt::format("{} {}", manager.GetLanguageKey(), TakeEvents());
}
}

TEST_F(Texts, ManagerStartsInPlayersLanguage)
{
    EXPECT_EQ(Start({.current = 2, .next = 9}), "it Language=9 remove:LanguageNext");
    EXPECT_EQ(Start({.current = 0}), "ae ");
    device.language = "Catalan";
    EXPECT_EQ(Start({}), "en ");
    device.language = "Greek";
    EXPECT_EQ(Start({}), "gr ");
    device.language = "MAX"; // an enumerator, but no language
    EXPECT_EQ(Start({.current = int(EnumGameLanguage::MAX), .next = -5}), "en ");
    device.language.reset();
    EXPECT_EQ(Start({.next = 99}), "en ");
}

TEST_F(Texts, PrintfPlaceholdersAreConverted)
{
    for (const auto& [text, converted] : {std::pair("%s has %d gold (%.2f%%)", "{0} has {1} gold ({2:F2}%)"),
                                          {"%d%%", "{0}%"},
                                          {"%5d %f", "%5d {0}"},
                                          {"%12f %%s", "{0:F2} %{1}"},    // unlike in C; "1" acts as the decimal point
                                          {"%\u066B2f %d", "{0:F2} {1}"}, // with the Arabic decimal point
                                          {"{0} %s %", "{0} {0} %"},
                                          {"100% é", "100% é"}})
        EXPECT_EQ(ConvertPlaceholders(text), converted);
}

TEST_F(Texts, LookUpsAreCachedPerLanguage)
{
    EXPECT_EQ(TR::L("DAY", EnumLocalizeType::Game), "DAY") << "there are no texts without a manager";
    LocalizationManager manager;
    LocalizationManager::Create(manager);

    EXPECT_EQ(TR::LocalizeGame("GAIN"), "{0} has {1} gold ({2:F2}%)");
    EXPECT_EQ(TR::LocalizeGame("GAIN", "Ilveth", 3, 12.345f), "Ilveth has 3 gold (12.35%)");
    EXPECT_EQ(TR::LocalizeGame("QUOTE"), "Say \"{0}\"");
    EXPECT_EQ(TR::LocalizeGame("QUOTE", 1), "Say \"\"1\"\""); // only without arguments, "" becomes one quotation mark
    EXPECT_EQ(TR::LocalizeGame("BROKEN", 1), "1 {9} {x} } {");
    for (const char* key : {"BLANK", "day", "9_NAME1"})
        EXPECT_EQ(TR::LocalizeGame(key), key) << "a missing or blank text is replaced by its key";
    EXPECT_EQ(TR::LocalizeItem("12345", false), "Raven Cloak");
    EXPECT_EQ(TR::LocalizeItem("12345_DESC", true), "");
    EXPECT_EQ(TR::LocalizeItem("12345_DESC", false), "") << "the first result stays in the cache";
    EXPECT_EQ(TR::LocalizeQuest("greeting"), "Go now");
    EXPECT_EQ(MetaData::LocaleSystem::GetLocalized(uint16_t(42)), "Bag full");
    EXPECT_THAT(log.Take(), testing::IsEmpty());
    EXPECT_EQ(TR::LocalizeGame("   "), "");
    EXPECT_EQ(log.Take().size(), 1u) << "a blank key is reported";

    static Delegate<> changed;
    LanguageChange = [] { return &changed; };
    changed.Add(log, [] { RecordEvent(TR::L("DAY", EnumLocalizeType::Game)); });
    LocalizationManager::SetCurrentNext(EnumGameLanguage::Danish);
    manager.SetCurrent(EnumGameLanguage::Russian);
    EXPECT_EQ(TakeEvents(), "LanguageNext=3 Language=14 remove:LanguageNext д");
    EXPECT_EQ(TR::LocalizeItem("12345_DESC", false), "12345_DESC");
    manager.SetCurrent(EnumGameLanguage::Arabic);
    EXPECT_EQ(TR::LocalizeGame("GAIN", "ماء"), ShapeArabic("لدى ماء ذهب"));
}

TEST_F(Texts, CapitalsFollowTheLanguage)
{
    LocalizationManager manager;
    LocalizationManager::Create(manager);
    for (const auto& [language, text, capitals] : {std::tuple(EnumGameLanguage::English, "In café ή", "IN CAFÉ Ή"),
                                                   {EnumGameLanguage::Turkish, "Yeni kıyı", "YENİ KIYI"},
                                                   {EnumGameLanguage::Greek, "Νέο Ύψος, προϊόν", "ΝΕΟ ΥΨΟΣ, ΠΡΟΪΟΝ"}})
    {
        manager.SetCurrent(language);
        EXPECT_EQ(ToUpperLocalized(text), capitals);
    }
    log.Take(); // reports languages without texts
}

TEST_F(Texts, DurationsAreFormatted)
{
    LocalizationManager manager;
    LocalizationManager::Create(manager);
    for (const auto& [seconds, text] :
         {std::pair(59, "59 s"), {-1, "-1 s"}, {60, "1m"}, {3661, "1h 1m1s"}, {86400, "1d "}, {90061, "1d 1h 1m1s"}})
        EXPECT_EQ(TimeHelper::SecondToDHM(seconds), text);
}

TEST_F(Texts, ServerTokensAreReplaced)
{
    LocalizationManager manager;
    LocalizationManager::Create(manager);
    for (const auto& [text, shown] : {std::pair("Hello <{GREETING}>!", "Hello Go now!"),
                                      {"<{MSG}{s|1}{abc}>", "Threefold Cut and abc"},
                                      {"<{MSG}{[MOB|123456101]}{[MOB}>", "Stray Dog and [MOB"}, // the ID is 101
                                      {"<{OUTER}{<{INNER}>}>", "(in)"},
                                      {"<{A}{<{B}{x}>}>", "[<{B|x}>]"}, // a nested token can't have arguments
                                      {"<{OUTER}>", "({0})"},
                                      {"Go <{KEY[ENTER]", "Go <{KEY "},
                                      {"<{UITT_MSG_CLOSE}>", "Close"},
                                      {"<é{é}é> 2 > 1", "{é} 2 > 1"}, // cuts two characters at each end
                                      {"<> <x> <{OUTER}{s|}> <{OUTER}{s|7}>", "<> <x> (s|) (s|7)"},
                                      {"  ", ""}})
        EXPECT_EQ(manager.ParseLocalized(text), shown) << text;
    // Without the check, a token ends at the first ">".
    EXPECT_EQ(manager.ParseLocalized("<{A}{<{B}>}>", /*checkScope*/ false), "[<{B|{1}]}>");
    EXPECT_EQ(manager.ParseLocalized({"<{\0INNER \0}>", 12}), "INNER ");
    EXPECT_THAT(log.Take(), testing::IsEmpty());
    EXPECT_EQ(manager.ParseLocalized("<{}>"), "");
    EXPECT_EQ(log.Take().size(), 1u) << "an empty key is reported";
}

// A server text could otherwise fill the memory: an argument may be repeated many times.
TEST_F(Texts, ServerTokensCannotGrowWithoutLimit)
{
    LocalizationManager manager;
    LocalizationManager::Create(manager);
    const auto repeat = [](size_t count, const std::string& text) {
        std::string repeated;
        while (count--)
            repeated += text;
        return repeated;
    };
    const auto token = [&](size_t placeholders, const std::string& argument) {
        return "<{" + repeat(placeholders, "{0} ") + "}{" + argument + "}>";
    };
    // Texts grow to 64 KiB at most. The rest then follows as it was sent, so the result may be twice as long.
    EXPECT_LE(manager.ParseLocalized(token(8'000, std::string(33'000, 'x'))).size(), 128'000u);
    EXPECT_LE(manager.ParseLocalized(repeat(130, token(50, std::string(290, 'x')))).size(), 131'072u);
    EXPECT_EQ(manager.ParseLocalized(token(1'000, "12345678")).size(), 9'000u) << "shorter texts are complete";
}

TEST_F(Texts, LabelsShowTextsOfTheirKeys)
{
    LocalizationManager manager;
    LocalizationManager::Create(manager);
    static Delegate<> changed;
    LanguageChange = [] { return &changed; };
    const auto createLabel = [](const char* text) {
        const auto object = Object::Create("Label");
        object->Add<Label>()->SetText(text);
        object->Add<LocalizedLabel>();
        return object->Get<Label>();
    };
    const Ref<Label> hour = createLabel("  HOUR "), players = createLabel("{0} players {9}"),
                     destroyed = createLabel("DAY");
    const auto field = Object::Create("Field")->Add<InputField>();
    field->Set("MINUTE");
    field->PlaceholderLabel()->SetText("DAY");
    field->Host()->Add<LocalizedTextInput>();
    Frames(1);
    EXPECT_EQ(hour->Text(), "h");
    EXPECT_EQ(players->Text(), " players {9}") << "only the first nine placeholders are emptied";
    EXPECT_EQ(field->TextLabel()->Text(), "m");
    EXPECT_EQ(field->PlaceholderLabel()->Text(), "d");
    EXPECT_EQ(field->Value(), "MINUTE") << "only the displayed value is translated";

    hour->SetText("set by the screen");
    Destroy(destroyed->Host());
    manager.SetCurrent(EnumGameLanguage::Russian);
    EXPECT_EQ(hour->Text(), "ч");
    EXPECT_EQ(field->TextLabel()->Text(), "m") << "input fields are translated only once";
    manager.SetCurrent(EnumGameLanguage::English);
    EXPECT_EQ(hour->Text(), "h");
    EXPECT_EQ(hour->Host()->Get<LocalizedLabel>()->GetKey(), "HOUR");
    for (Scene* scene : Scene::All())
        scene->DestroyRoots();
    Frames(1);
}
}
