#include "assets/Template.h"
#include "locale/LocalizedLabel.h"
#include "testing/Fingers.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/PanelModal.h"
#include "ui/Widgets.h"

using namespace GameMain;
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
        Frames(5);
        return screen;
    }
    ClickAction Note(const char* word) // and whether the dialog still shows
    {
        return [this, word] { Say(word + std::string(shown && shown->ActiveInTree() ? "(open)" : "(closed)")); };
    }
    Ref<Object> canvas, shown;
};
}

TEST_F(Dialogs, ModalRunsAndCloses)
{
    const auto modal = Open<PanelModal>();
    shown = modal->Host()->Find("CommonModal");
    const auto first = shown->Find("Buttons/Button1"), second = shown->Find("Buttons/Button2");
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
    EXPECT_EQ(Seen(), "quit(open) no(closed) no(open) yes(open)");
    modal->CloseCommonModal();
    EXPECT_FALSE(modal->Host()->Active());
}
