#pragma once
#include "core/UpdateManager.h"
#include "model/GameChat.h"
#include "ui/Group.h"
#include "ui/Label.h"
#include "ui/PointerEvents.h"
#include "ui/Tween.h"

namespace GameMain
{
struct ChatData
{
    std::string Text;   // rich text, all of the line
    std::string Sender; // whom a tap answers; empty: nobody
};

class ChatCellView final : public Component, public ClickHandler
{
public:
    void SetData(const ChatData& data);
    void PointerClick(const PointerEvent&) override; // asks for a private talk
    void Widgets(auto&& bind) { bind(".", _text); }

private:
    Ref<Label> _text;
    std::string _sender;
};

// The last lines on the playing view. They fade when nobody says more; fingers go through them, except on a line that can be answered.
class PanelMiniChat final : public UpdateableBehaviour
{
public:
    static constexpr auto Template = "UserInterface/GUI/Chat/PanelMiniChat";

    void OnChattingMessageReceived(const ChatLine& chatLine, bool isSilent);
    void OnUpdate(float deltaTime) override;
    void Initialize() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void Widgets(auto&& bind)
    {
        bind("Row", _row);
        bind("PopupMiniChat", _view);
    }

private:
    void Fade(float alpha);

    double _miniChatTime = 0; // when they fade; 0: they have
    Ref<Object> _row;
    Ref<Group> _view;
    Tween _fading;
};
}
