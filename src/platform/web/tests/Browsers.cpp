#include "assets/Assets.h"
#include "runtime/Instantiate.h"
#include "testing/FakeWeb.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/Widgets.h"
#include "web/WebView.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;

namespace
{
struct Browsers : SceneTest
{
    RecordedBrowser browser;
    Ref<WebView> view = Object::Create("view")->Add<WebView>();
};
}

TEST_F(Browsers, OnlyWebAddressesOpenAndQueriesStayOutOfTheLog)
{
    EXPECT_TRUE(OpenBrowser("https://corvane.example/?key=1"));
    EXPECT_FALSE(OpenBrowser("file:///etc/passwd?key=1"));
    EXPECT_EQ(TakeEvents(), "open:https://corvane.example/?key=1");
    EXPECT_THAT(log.Take(), ElementsAre("OpenBrowser - No absolute http or https address"));
}

TEST_F(Browsers, ViewShowsHostAndOpensPageOutside)
{
    view->Load("https://corvane.example@pages.example/mall?key=1");
    view->Show();
    EXPECT_EQ(view->PageHost(), "pages.example");
    view->OpenOutside();
    // "None 0.4s": the default edge and duration of Show().
    EXPECT_EQ(TakeEvents(), "load:https://corvane.example@pages.example/mall?key=1 show:None 0.4s "
                            "open:https://corvane.example@pages.example/mall?key=1");

    bool mayClose = false;
    view->CloseRequested.Add(*view, [&] { return mayClose; });
    view->RequestClose();
    EXPECT_TRUE(view->IsShown());
    mayClose = true;
    view->RequestClose();
    EXPECT_FALSE(view->IsShown());
    EXPECT_THAT(log.Take(), ElementsAre());
}

TEST_F(Browsers, FailedLoadIsReportedLater)
{
    view->LoadFailed.Add(*view, [](const std::string&) { RecordEvent("failed"); });
    view->Load("ftp://host/?key=1");
    EXPECT_EQ(TakeEvents(), "load:ftp://host/?key=1");
    view->OpenOutside();
    Frames(1);
    EXPECT_EQ(TakeEvents(), "failed");
    EXPECT_EQ(view->PageHost(), "");
    EXPECT_THAT(log.Take(), ElementsAre("WebView.Load - No absolute http or https address"));
}

TEST_F(Browsers, PageHasButtonThatOpensIt)
{
    RegisterWidgets();
    ASSERT_TRUE(Assets::Init());
    const auto shown = Object::Create("shown")->Add<WebView>();
    shown->Load("http://pages.example/terms");
    Ref<Button> open;
    Ref<Label> host;
    ASSERT_TRUE(Bind(shown->Host(), "Page/Open", open) && Bind(shown->Host(), "Page/Host", host));
    EXPECT_FALSE(open->Host()->ActiveInTree());
    shown->Show();
    EXPECT_TRUE(open->Host()->ActiveInTree());
    EXPECT_EQ(host->Text(), "pages.example");
    TakeEvents();
    open->Click();
    EXPECT_EQ(TakeEvents(), "open:http://pages.example/terms");
}
