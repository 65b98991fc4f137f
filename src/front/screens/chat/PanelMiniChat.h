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
    std::string Text;   // rich text of the whole line
    std::string Sender; // gets the answer if the line is tapped; empty = no answer
};

class ChatCellView final : public Component, public ClickHandler
{
public:
    void SetData(const ChatData& data);
    void PointerClick(const PointerEvent&) override; // opens a private conversation
    void Widgets(auto&& bind) { bind(".", _text); }

private:
    Ref<Label> _text;
    std::string _sender;
};

// The latest chat lines in the HUD. They fade out after a while. Touches pass through them, except on lines that can be
// answered.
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

    double _miniChatTime = 0; // when the lines fade out; 0 = faded
    Ref<Object> _row;
    Ref<Group> _view;
    Tween _fading;
};
}
