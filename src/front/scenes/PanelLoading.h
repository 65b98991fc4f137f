#pragma once
#include "runtime/Routine.h"
#include "scenes/LoadingBar.h"
#include "ui/Image.h"

namespace GameMain
{
// Covers the world while a map loads, with a random picture and a code to invite a friend. The caller also has to hide
// it.
class PanelLoading final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Loading/PanelLoading";

    void Created() override;
    void Activated() override;

    void Widgets(auto&& bind)
    {
        bind("Picture", _imageLoading);
        bind("Text", _textLoading);
        bind("Progress", _bar);
    }

private:
    Routine FinishWhenFull();
    Ref<Image> _imageLoading;
    Ref<Label> _textLoading;
    Ref<LoadingBar> _bar;
};
}
