#include "assets/Template.h"
#include "scenes/Components.h"
#include "testing/Testing.h"
#include "ui/Canvas.h"

using namespace GameMain;
using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct Screens : SceneTest
{
};
}

// Finds renamed widgets and misspelt paths before a player does.
TEST_F(Screens, LayoutsHaveAllWidgets)
{
    RegisterGameComponents();
    ASSERT_TRUE(Assets::Init());
    const Ref<Object> canvas = Object::Create("Canvas");
    canvas->Add<Canvas>();
    canvas->SetActive(false);
    log.Take();
    for (const ComponentType* screen : ComponentTypes())
    {
        if (screen->layout.empty()) continue;
        const std::string address = std::string(screen->layout) + std::string(TemplateExtension);
        const Ref<Object> root = Instantiate(Assets::LoadNow<Template>(address), canvas);
        ASSERT_TRUE(root) << screen->name() << " has no " << address;
        EXPECT_TRUE(std::ranges::any_of(root->Components(),
                                        [&](const auto& component) { return &component->Type() == screen; }))
            << address << " has no " << screen->name() << " on its root";
        EXPECT_THAT(log.Take(), testing::IsEmpty()) << address;
    }
}
