#include "scenes/ScenePreLoad.h"
#include "app/MainApplication.h"
#include "assets/Scenes.h"
#include "entities/CommonEffects.h"
#include "machine/Device.h"
#include "screens/items/UITooltip.h"
#include "ui/Group.h"

namespace GameMain
{
void ScenePreLoad::Started()
{
    _textVersion->SetText("Version: " + Device::Version());
    _bar->Begin();
    if (MainApplication::Instance().HasFailed())
        return _dialog->Fail("The game's data is damaged. Please install it again.");
    Start(*this, ShowPictures());
    UITooltip::InitializeStatic();
    Start(MainApplication::Instance(), CommonEffects::Register());
    _bar->Complete();
    Start(*this, LoadIntro());
}

Routine ScenePreLoad::LoadIntro()
{
    co_await NextFrame{};
    co_await Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Single);
}

Routine ScenePreLoad::ShowPictures()
{
    constexpr float PictureTime = 7; // seconds
    const size_t count = _pictures->ChildCount();
    const auto picture = [this, count](size_t index) {
        return _pictures->Find(fmt::format("ImageBackground{}", index % count + 1))->Get<Group>();
    };
    for (size_t i = 0; _pictures->Parent()->Active(); i = (i + 1) % count)
    {
        const Ref<Group> current = picture(i);
        picture(i + 1)->Alpha = 1; // behind the current one, which fades out
        co_await Seconds{PictureTime};
        while (current->Alpha > 0)
            current->Alpha -= co_await NextFrame{}; // the frame's time step: it fades out within a second
        current->Host()->MoveFirst();               // behind the others
        co_await NextFrame{};
    }
}
}
