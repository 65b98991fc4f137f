#include "assets/Template.h"
#include "core/GameTypes.h"
#include "locale/LocalizedLabel.h"
#include "testing/Fingers.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/EventSystem.h"
#include "ui/PanelMenu.h"
#include "ui/PanelModal.h"
#include "ui/PopupGuildDialogs.h"
#include "ui/UIDialog.h"
#include "ui/UIQuestionDialog.h"
#include "ui/Widgets.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::UI::Dialogs;
using namespace Platform::Testing;

namespace
{
struct Dialogs : SceneTest
{
    void SetUp() override
    {
        RegisterWidgets();
        RegisterLocalizedWidgets();
        RegisterDialogs();
        ASSERT_TRUE(Assets::Init());
        canvas = Object::Create("Canvas");
        canvas->Add<Canvas>();
        Canvas::SetScreen(Canvas::Reference);
    }
    template<class T> Ref<T> Open()
    {
        const Ref<T> screen = OpenScreen<T>(canvas);
        shown = screen->Host();
        return screen;
    }
    // Records the word, and whether the dialog is still visible.
    ClickAction Note(const std::string& word)
    {
        return [this, word] { RecordEvent(word + (shown->ActiveInTree() ? "(open)" : "(closed)")); };
    }
    void Press(std::string_view path) { shown->Find(path)->Get<Button>()->Click(); }
    std::string TextAt(std::string_view path) { return shown->Find(path)->Get<Label>()->Text(); }
    Ref<Object> canvas, shown;
};
}

TEST_F(Dialogs, ModalRunsActionAndCloses)
{
    const auto modal = Open<PanelModal>();
    const auto first = shown->Find("CommonModal/Buttons/Button1"), second = shown->Find("CommonModal/Buttons/Button2");
    EXPECT_FALSE(shown->ActiveInTree());

    modal->Choice("Quit?", Note("quit"), "OK");
    Frames(5);
    EXPECT_FALSE(second->Active());
    Tap(first);
    EXPECT_FALSE(shown->ActiveInTree());

    modal->Choice("Quit?", Note("yes"), "OK", Note("no"), "CANCEL", true);
    Frames(5);
    Tap(second);
    modal->Choice("Quit?", Note("yes"), "OK", Note("no"), "CANCEL", false);
    Frames(5);
    Tap(second);
    Tap(first);
    EXPECT_EQ(TakeEvents(), "quit(open) no(closed) no(open) yes(open)");

    modal->Choice("No way on", &Device::Quit, "OK");
    PressKey(Key::Back);
    EXPECT_TRUE(shown->ActiveInTree()) << "Back should never end the game";
    modal->Choice("Quit?", Note("yes"), "OK", Note("no"), "CANCEL", true);
    PressKey(Key::Back);
    EXPECT_EQ(TakeEvents(), "no(closed)");
    modal->HideAllButtons();
    EXPECT_FALSE(first->Active() || second->Active());
    modal->CloseCommonModal();
    EXPECT_FALSE(shown->Active());
}

TEST_F(Dialogs, MenuHidesBeforeActionRuns)
{
    API::RemoteConfig config;
    API::RemoteConfig::Create(config).Global.IsCollectionEnabled = true;
    const auto menu = Open<PanelMenu>();
    menu->SetListenerGuild(Note("old"));
    menu->SetListenerGuild(Note("guild"));
    menu->SetListenerAutoPotion(Note("potions"));
    shown->SetActive(true);
    const auto entry = [&](const char* name) { return shown->Find("Window/Entries")->Find(name)->Active(); };
    EXPECT_FALSE(entry("ButtonMall"));
    EXPECT_TRUE(entry("ButtonMallStorage") && entry("ButtonCollection"));
    Press("Window/Entries/ButtonAutoPotion");
    Press("Window/Entries/ButtonGuild");
    EXPECT_EQ(TakeEvents(), "potions(open) guild(closed)");
}

TEST_F(Dialogs, QuestionsBreakLinesAndHideBlankCancelButton)
{
    const auto question = Open<UIQuestionDialog>();
    shown->SetActive(true);
    question->SetQuestionDialog("Build", "A tower?\\nIt is\nhigh.", "OK", "  ");
    EXPECT_EQ(TextAt("Dialog/Content"), "A tower?<br>It is\nhigh.");
    EXPECT_FALSE(shown->Find("Dialog/Buttons/ButtonCancel")->Active());
    question->SetButtonEvent(Note("ok"), {});
    Press("Dialog/Buttons/ButtonOk");
    EXPECT_EQ(TakeEvents(), "ok(open)");
}

TEST_F(Dialogs, RequestsAreShownOneAfterTheOther)
{
    const auto dialog = Open<PopupDialogInfo>();
    const auto ask = [&](const char* who) {
        dialog->ShowRequest("", who, [who](bool isWanted) { RecordEvent(fmt::format("{}:{}", who, isWanted)); });
    };
    const auto answer = [&](const char* button) {
        const std::string asked = TextAt("Dialog/Message");
        Press(fmt::format("Dialog/Buttons/Button{}", button));
        return asked;
    };
    for (const char* who : {"Selka: party", "Selka: party", "Brakka: party", "Selka: friends", "Brakka: party"})
        ask(who);
    dialog->ShowDialog("", "Travel?", "OK", nullptr, "", nullptr);
    EXPECT_EQ(answer("Ok"), "Travel?");
    EXPECT_EQ(answer("Ok"), "Selka: party");
    ask("Selka: party"); // once more
    EXPECT_EQ(answer("Cancel"), "Brakka: party");
    EXPECT_EQ(answer("Ok"), "Selka: friends");
    EXPECT_EQ(answer("Ok"), "Selka: party");
    EXPECT_FALSE(shown->Active());
    EXPECT_EQ(TakeEvents(), "Selka: party:true Brakka: party:false Selka: friends:true Selka: party:true");
}

TEST_F(Dialogs, SecondTapDoesNotAnswerNextMessage)
{
    const auto dialog = Open<PopupDialogInfo>();
    const Ref<Object> ok = shown->Find("Dialog/Buttons/ButtonOk");
    dialog->ShowDialog("", "Buy it?", "OK", Note("buy"), "CANCEL", nullptr);
    Frames(5);
    Tap(ok);
    dialog->ShowDialog("", "You have too little gold.", "OK", Note("read"), "", nullptr); // by the server's answer
    Frames(1, 0.01);
    Tap(ok);
    EXPECT_EQ(TakeEvents(), "buy(open)");
    Frames(5);
    Tap(ok);
    EXPECT_EQ(TakeEvents(), "read(open)");
}

TEST_F(Dialogs, MessageDropsActionOfPreviousOne)
{
    const auto dialog = Open<UIDialog>();
    EXPECT_FALSE(shown->Active());
    EXPECT_EQ(shown->Get<Canvas>()->SortingOrder, 30);
    UIDialog::Instance().Show("Title", "Message", "ACCEPT", Note("confirmed"));
    Press("Dialog/ButtonOk");
    dialog->ShowLocalized("ERROR", "DISCONNECTED_MESSAGE", "OK");
    EXPECT_TRUE(shown->Active());
    Press("Dialog/ButtonOk");
    EXPECT_FALSE(shown->Active());
    EXPECT_EQ(TakeEvents(), "confirmed(open)");
}

TEST_F(Dialogs, AmountsStayWithinTheirLimits)
{
    const auto dialog = Open<PopupDialogMoney>();
    shown->SetActive(true);
    struct
    {
        uint64_t start;
        int64_t max;
        const char *keys, *message;
    } const rows[] = {
        {12, 100, "5", "100 / 100"},
        {100, 100, "B", "10 / 100"},
        {100, 100, "BB", "0 / 100"},
        {214748364, 2000000000, "8", "2.000.000.000 / 2.000.000.000"},
        {214748364, -1, "8", "214.748.364"}, // more than the server's numbers hold
        {214748364, -1, "7", "2.147.483.647"},
        {18446744073709551615u, -1, "1", "18.446.744.073.709.551.615"},
        {5, 1000, "X7", "7 / 1.000"},
        {1, 49, "20", "20 / 49"}, // the 1 was only a suggestion
        {1, 49, "15", "15 / 49"},
        {12, 1000, "5", "125 / 1.000"},
    };
    for (const auto& row : rows)
    {
        dialog->Initialize([](uint64_t amount) { RecordEvent(ToMoneyStr(amount)); }, {}, row.start, row.max);
        for (const char* key = row.keys; *key; ++key)
            Press("Dialog/Pad/Button" + (*key == 'B' ? "Back" : std::string(1, *key)));
        EXPECT_EQ(TextAt("Dialog/Message"), row.message) << row.start << " " << row.keys;
        Press("Dialog/Buttons/ButtonOk");
        EXPECT_EQ(TakeEvents(), std::string(row.message).substr(0, std::string(row.message).find(' ')));
        EXPECT_FALSE(shown->Active());
        shown->SetActive(true);
    }
    dialog->Initialize({}, {}, 900, 5000);
    dialog->ReplaceAmountOnInput();
    for (const char* key : {"1", "2"})
        Press(fmt::format("Dialog/Pad/Button{}", key));
    EXPECT_EQ(TextAt("Dialog/Message"), "12 / 5.000") << "the first digit should replace the last price";
}

// Otherwise typed keys would control the main character.
TEST_F(Dialogs, DialogsTakeKeyboardInput)
{
    const auto amount = Open<PopupDialogMoney>();
    amount->Initialize([](uint64_t typed) { RecordEvent(ToMoneyStr(typed)); }, {}, 0, 5000);
    shown->SetActive(true);
    Type("12x٣");
    Tap(shown->Find("Dialog/Pad/Button4"));
    PressKey(Key::Backspace);
    EventSystem::Current()->DropFocus(); // by a press on another dialog
    Tap(shown->Find("Dialog/Message"));  // as if it were a field
    Type("0");
    EXPECT_EQ(TextAt("Dialog/Message"), "1.230 / 5.000");
    PressKey(Key::Enter);
    EXPECT_EQ(TakeEvents(), "1.230");
    EXPECT_FALSE(EventSystem::Current()->Focus());

    const auto name = Open<PopupDialogPassword>();
    const auto ask = [&] {
        name->ShowDialog(
            "Rank", "", "OK", [&] { RecordEvent(name->GetInputPassword()->Value()); }, "CANCEL",
            [] { RecordEvent("none"); });
    };
    ask();
    Type("Herald");
    PressKey(Key::Enter);
    ask();
    PressKey(Key::Back);
    EXPECT_EQ(TakeEvents(), "Herald none");
    EXPECT_FALSE(shown->Active());

    name->GetInputPassword()->SetMasked(false);
    name->ShowDialog("Rank", "", "OK", [&] { name->StayOpen(); }, "", {});
    PressKey(Key::Enter); // too early
    Type("Сотня");
    PressKey(Key::Enter);
    Type("!");
    EXPECT_EQ(name->GetInputPassword()->Value(), "Сотня!") << "after a refusal, typing should go on in the same field";

    Tap(shown->Find("Dialog/Message"));
    Type("?");
    const Ref<Group> all = canvas->Add<Group>();
    all->Interactable = false; // during a map change
    Type("w");
    all->Interactable = true;
    Frames(1);
    Type("!");
    EXPECT_EQ(name->GetInputPassword()->Value(), "Сотня!?!");
}

TEST_F(Dialogs, PasswordFieldsAreCleared)
{
    const auto password = Open<PopupDialogPassword>();
    password->ShowDialog("Storage", "", "OK", {}, "", {});
    EXPECT_FALSE(shown->Find("Dialog/Buttons/ButtonCancel")->Active());
    password->GetInputPassword()->Set("secret");
    Press("Dialog/Buttons/ButtonOk");
    password->ShowDialog("Storage", "", "OK", {}, "", {});
    EXPECT_EQ(password->GetInputPassword()->Value(), "");

    const auto change = Open<PopupDialogChangePassword>();
    change->ShowDialog("Storage", "", "OK", {}, "CANCEL", {});
    const Ref<InputField> fields[] = {change->GetInputPasswordOld(), change->GetInputPasswordNew(),
                                      change->GetInputPasswordNewConfirm()};
    for (const auto& field : fields)
        field->Set("secret");
    Press("Dialog/Buttons/ButtonCancel");
    shown->SetActive(true);
    for (const auto& field : fields)
        EXPECT_EQ(field->Value(), "");
}

TEST_F(Dialogs, WarDialogHasThreeTypes)
{
    const auto dialog = Open<PopupDialogGuildDeclareWar>();
    const auto show = [&](uint8_t type) {
        dialog->ShowDialog("War", "", "OK", {}, "", {}, type, [&] { dialog->SetInputValue("Lanternguard"); });
        return fmt::format("{} {}", dialog->GetSelectedType(), TextAt("Dialog/Description"));
    };
    EXPECT_EQ(show(2), "2 "
                       "GUILD_WAR_USE_BATTLE_MAP<br>GUILD_WAR_WIN_TAKE_AWAY_FLAG1<br>GUILD_WAR_WIN_TAKE_AWAY_FLAG2<br>"
                       "GUILD_WAR_REWARD_POTION");
    EXPECT_EQ(show(7), "0 GUILD_WAR_USE_NORMAL_MAP<br>GUILD_WAR_LIMIT_30MIN<br>GUILD_WAR_WIN_CHECK_SCORE");
    Frames(5);
    Tap(shown->Find("Dialog/Types/Toggle1"));
    EXPECT_EQ(dialog->GetSelectedType(), 1);
    dialog->SetReadOnly(true);
    Tap(shown->Find("Dialog/Types/Toggle2"));
    Tap(shown->Find("Dialog/GuildName"));
    Type("x");
    EXPECT_EQ(dialog->GetSelectedType(), 1);
    EXPECT_EQ(dialog->GetGuildName(), "Lanternguard");
}
