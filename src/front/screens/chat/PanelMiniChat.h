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
    std::string Sender; // a tap on the line opens the conversation with this player; empty = taps do nothing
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

// The latest chat lines in the HUD. They fade out after a while. Touches pass through all lines except those of other
// players.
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
        bind("Row", _rowTemplate);
        bind("PopupMiniChat", _view);
    }

private:
    void Fade(float alpha);

    double _miniChatTime = 0; // when the lines fade out, by Clock::Time(); 0 = they have
    Ref<Object> _rowTemplate;
    Ref<Group> _view;
    Tween _fade;
};
}
