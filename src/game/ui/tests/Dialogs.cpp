#include "assets/Template.h"
#include "core/GameTypes.h"
#include "locale/LocalizedLabel.h"
#include "machine/Device.h"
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
        dialogObject = screen->Host();
        return screen;
    }
    // Returns an action that records the name, and whether the dialog is still visible: "yes(closed)".
    ClickAction RecordClick(const std::string& name)
    {
        return [this, name] { RecordEvent(name + (dialogObject->ActiveInTree() ? "(open)" : "(closed)")); };
    }
    void Press(std::string_view path) { dialogObject->Find(path)->Get<Button>()->Click(); }
    std::string TextAt(std::string_view path) { return dialogObject->Find(path)->Get<Label>()->Text(); }
    Ref<Object> canvas, dialogObject; // the latter is the dialog opened last
};
}

TEST_F(Dialogs, ModalRunsActionAndCloses)
{
    const auto modal = Open<PanelModal>();
    const auto first = dialogObject->Find("CommonModal/Buttons/Button1"),
               second = dialogObject->Find("CommonModal/Buttons/Button2");
    EXPECT_FALSE(dialogObject->ActiveInTree());

    modal->Choice("Quit?", RecordClick("quit"), "OK");
    Frames(5);
    EXPECT_FALSE(second->Active());
    Tap(first);
    EXPECT_FALSE(dialogObject->ActiveInTree());

    modal->Choice("Quit?", RecordClick("yes"), "OK", RecordClick("no"), "CANCEL", /*autoClose=*/true);
    Frames(5);
    Tap(second);
    modal->Choice("Quit?", RecordClick("yes"), "OK", RecordClick("no"), "CANCEL", /*autoClose=*/false);
    Frames(5);
    Tap(second);
    Tap(first);
    EXPECT_EQ(TakeEvents(), "quit(open) no(closed) no(open) yes(open)");

    modal->Choice("No way on", [] { Device::Quit(); }, "OK", /*endsGame=*/true);
    PressKey(Key::Back);
    EXPECT_TRUE(dialogObject->ActiveInTree()) << "Back should never end the game";
    modal->Choice("Quit?", RecordClick("yes"), "OK", RecordClick("no"), "CANCEL", /*autoClose=*/true);
    PressKey(Key::Back);
    EXPECT_EQ(TakeEvents(), "no(closed)");
    std::string reason; // of a block, as long as a server can send it
    while (reason.size() < 250)
        reason += "cheating, ";
    modal->Choice("This account is blocked.\n\nReason: " + reason + "\nTime left: 1d", "OK");
    EXPECT_FALSE(dialogObject->Find("CommonModal/TextMessage")->Get<Label>()->IsCut());
    modal->Choice(std::string(250, '\n'), "OK");
    EXPECT_GT(Rectangle::Of(*first)->Corners()[0].y, 0) << "the button should stay on the screen";
    modal->HideAllButtons();
    EXPECT_FALSE(first->Active() || second->Active());
    modal->CloseCommonModal();
    EXPECT_FALSE(dialogObject->Active());
}

TEST_F(Dialogs, MenuHidesBeforeActionRuns)
{
    API::RemoteConfig config;
    API::RemoteConfig::Create(config).Global.IsCollectionEnabled = true;
    const auto menu = Open<PanelMenu>();
    menu->SetListenerGuild(RecordClick("old"));
    menu->SetListenerGuild(RecordClick("guild"));
    menu->SetListenerAutoPotion(RecordClick("potions"));
    dialogObject->SetActive(true);
    const auto entry = [&](const char* name) { return dialogObject->Find("Window/Entries")->Find(name)->Active(); };
    EXPECT_FALSE(entry("ButtonMall")); // IsMallEnabled is false by default
    EXPECT_TRUE(entry("ButtonMallStorage") && entry("ButtonCollection"));
    Press("Window/Entries/ButtonAutoPotion"); // the only entry that leaves the menu open
    Press("Window/Entries/ButtonGuild");
    EXPECT_EQ(TakeEvents(), "potions(open) guild(closed)");
}

TEST_F(Dialogs, QuestionsBreakLinesAndHideBlankCancelButton)
{
    const auto question = Open<UIQuestionDialog>();
    dialogObject->SetActive(true);
    question->SetQuestionDialog("Build", "A tower?\\nIt is\nhigh.", "OK", "  ");
    EXPECT_EQ(TextAt("Dialog/Content"), "A tower?<br>It is\nhigh.");
    EXPECT_FALSE(dialogObject->Find("Dialog/Buttons/ButtonCancel")->Active());
    question->SetButtonEvent(RecordClick("ok"), {});
    Press("Dialog/Buttons/ButtonOk");
    EXPECT_EQ(TakeEvents(), "ok(open)");
}

TEST_F(Dialogs, RequestsAreShownOneAfterTheOther)
{
    const auto dialog = Open<PopupDialogInfo>();
    const auto sendRequest = [&](const char* request) {
        dialog->ShowRequest("", request,
                            [request](bool isWanted) { RecordEvent(fmt::format("{}:{}", request, isWanted)); });
    };
    const auto answer = [&](const char* button) { // returns the message that it answers
        const std::string message = TextAt("Dialog/Message");
        Press(fmt::format("Dialog/Buttons/Button{}", button));
        return message;
    };
    for (const char* request : {"Selka: party", "Selka: party", "Brakka: party", "Selka: friends", "Brakka: party"})
        sendRequest(request); // repeated ones are ignored
    dialog->ShowDialog("", "Travel?", "OK", nullptr, "", nullptr);
    EXPECT_EQ(answer("Ok"), "Travel?");
    EXPECT_EQ(answer("Ok"), "Selka: party");
    sendRequest("Selka: party"); // this was answered, so it is a new request
    EXPECT_EQ(answer("Cancel"), "Brakka: party");
    EXPECT_EQ(answer("Ok"), "Selka: friends");
    EXPECT_EQ(answer("Ok"), "Selka: party");
    EXPECT_FALSE(dialogObject->Active());
    EXPECT_EQ(TakeEvents(), "Selka: party:true Brakka: party:false Selka: friends:true Selka: party:true");
}

TEST_F(Dialogs, SecondTapDoesNotAnswerNextMessage)
{
    const auto dialog = Open<PopupDialogInfo>();
    const Ref<Object> ok = dialogObject->Find("Dialog/Buttons/ButtonOk");
    dialog->ShowDialog("", "Buy it?", "OK", RecordClick("buy"), "CANCEL", nullptr);
    Frames(5);
    Tap(ok);
    dialog->ShowDialog("", "You have too little gold.", "OK", RecordClick("read"), "",
                       nullptr); // by the server's answer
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
    EXPECT_FALSE(dialogObject->Active());
    EXPECT_EQ(dialogObject->Get<Canvas>()->SortingOrder, 30); // above all screens
    UIDialog::Instance().Show("Title", "Message", "ACCEPT", RecordClick("confirmed"));
    Press("Dialog/ButtonOk");
    dialog->ShowLocalized("ERROR", "DISCONNECTED_MESSAGE", "OK");
    EXPECT_TRUE(dialogObject->Active());
    Press("Dialog/ButtonOk");
    EXPECT_FALSE(dialogObject->Active());
    EXPECT_EQ(TakeEvents(), "confirmed(open)");
}

TEST_F(Dialogs, AmountsStayWithinTheirLimits)
{
    const auto dialog = Open<PopupDialogMoney>();
    dialogObject->SetActive(true);
    struct
    {
        uint64_t start;
        int64_t max;                // -1 = no limit
        const char *keys, *message; // keys: digits, B = back, X = clear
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
        EXPECT_FALSE(dialogObject->Active());
        dialogObject->SetActive(true);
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
    dialogObject->SetActive(true);
    Type("12x٣"); // the letter is ignored; the Arabic digit is a 3
    Tap(dialogObject->Find("Dialog/Pad/Button4"));
    PressKey(Key::Backspace);
    EventSystem::Current()->DropFocus();       // by a press on another dialog
    Tap(dialogObject->Find("Dialog/Message")); // players may take the amount for an input field
    Type("0");
    EXPECT_EQ(TextAt("Dialog/Message"), "1.230 / 5.000");
    PressKey(Key::Enter);
    EXPECT_EQ(TakeEvents(), "1.230");
    EXPECT_FALSE(EventSystem::Current()->Focus());

    const auto name = Open<PopupDialogPassword>();
    const auto askForName = [&] {
        name->ShowDialog(
            "Rank", "", "OK", [&] { RecordEvent(name->GetInputPassword()->Value()); }, "CANCEL",
            [] { RecordEvent("none"); });
    };
    askForName();
    Type("Herald");
    PressKey(Key::Enter);
    askForName();
    PressKey(Key::Back);
    EXPECT_EQ(TakeEvents(), "Herald none");
    EXPECT_FALSE(dialogObject->Active());
    askForName();
    Tap(dialogObject->Find("Dialog/Buttons/ButtonCancel"));
    EXPECT_EQ(TakeEvents(), "none");
    EXPECT_FALSE(EventSystem::Current()->IsTyping()) << "after a click on Cancel, keys should work at once";

    name->GetInputPassword()->SetMasked(false);
    name->ShowDialog("Rank", "", "OK", [&] { name->StayOpen(); }, "", {});
    PressKey(Key::Enter); // ignored, as the name is empty
    Type("Сотня");
    PressKey(Key::Enter);
    Type("!");
    EXPECT_EQ(name->GetInputPassword()->Value(), "Сотня!") << "after a refusal, typing should go on in the same field";

    Tap(dialogObject->Find("Dialog/Message"));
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
    EXPECT_FALSE(dialogObject->Find("Dialog/Buttons/ButtonCancel")->Active());
    password->GetInputPassword()->Set("secret");
    Press("Dialog/Buttons/ButtonOk");
    password->ShowDialog("Storage", "", "OK", {}, "", {});
    EXPECT_EQ(password->GetInputPassword()->Value(), "");
    dialogObject->SetActive(false);

    const auto change = Open<PopupDialogChangePassword>();
    change->ShowDialog("Storage", "", "OK", {}, "CANCEL", {});
    const Ref<InputField> fields[] = {change->GetInputPasswordOld(), change->GetInputPasswordNew(),
                                      change->GetInputPasswordNewConfirm()};
    for (const auto& field : fields)
        field->Set("secret");
    Press("Dialog/Buttons/ButtonCancel");
    dialogObject->SetActive(true);
    for (const auto& field : fields)
        EXPECT_EQ(field->Value(), "");
    Frames(5, 0.3); // keys are ignored for a second after the first dialog has closed
    PressKey(Key::Back);
    EXPECT_FALSE(dialogObject->Active());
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
    // An unknown type selects the first one.
    EXPECT_EQ(show(7), "0 GUILD_WAR_USE_NORMAL_MAP<br>GUILD_WAR_LIMIT_30MIN<br>GUILD_WAR_WIN_CHECK_SCORE");
    Frames(5);
    Tap(dialogObject->Find("Dialog/Types/Toggle1"));
    EXPECT_EQ(dialog->GetSelectedType(), 1);
    dialog->SetReadOnly(true);
    Tap(dialogObject->Find("Dialog/Types/Toggle2"));
    Tap(dialogObject->Find("Dialog/GuildName"));
    Type("x");
    EXPECT_EQ(dialog->GetSelectedType(), 1);
    EXPECT_EQ(dialog->GetGuildName(), "Lanternguard");
}
