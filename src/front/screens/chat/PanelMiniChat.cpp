#include "screens/chat/PanelMiniChat.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "runtime/Instantiate.h"
#include "screens/chat/ChatView.h"
#include "text/Encoding.h"
#include "ui/TweenKinds.h"

namespace GameMain
{
namespace
{
constexpr size_t MaxRows = 4;
constexpr double VisibleSeconds = 5;
constexpr float FadeSeconds = 0.5f;
}

void ChatCellView::SetData(const ChatData& data)
{
    _text->SetText(data.Text);
    _sender = data.Sender;
    _text->PointerTarget = !_sender.empty() && _sender != Trim(GamePlayer::Instance().GetName());
}

void ChatCellView::PointerClick(const PointerEvent&)
{
    if (_text->PointerTarget) MessageEvents::Instance().WhisperRequest(_sender);
}

void PanelMiniChat::Initialize() { _miniChatTime = Clock::Time() + VisibleSeconds; }

void PanelMiniChat::OnEnabled()
{
    _rowTemplate->SetActive(false);
    ChatWindowEvents::Instance().EventChattingMessageReceived.Add(
        *this, [this](const ChatLine& line, bool isSilent) { OnChattingMessageReceived(line, isSilent); });
}

void PanelMiniChat::OnDisabled()
{
    if (ChatWindowEvents::Instantiated()) ChatWindowEvents::Instance().EventChattingMessageReceived.Remove(*this);
}

void PanelMiniChat::OnChattingMessageReceived(const ChatLine& chatLine, bool isSilent)
{
    if (isSilent) return;
    const Ref<Object> view = _view->Host();
    Ref<Object> row;
    if (view->ChildCount() >= MaxRows) // the oldest row becomes the newest
    {
        row = view->Child(0);
        row->SetActive(false);
        row->MoveLast();
    }
    else
        row = Instantiate(_rowTemplate, view);

    const bool isSpeech = UI::Chat::IsSpeech(chatLine.Type);
    // Names in lines that aren't speech are coloured by their markup.
    const std::string name = isSpeech ? GameChat::RemoveRichText(chatLine.Username) : chatLine.Username;
    const std::string text = IsBlank(name) ? chatLine.Text : "<b>" + name + "</b> : " + chatLine.Text;
    row->SetActive(true);
    // The sender's name is without markup, as the server knows it; the shown one has it escaped.
    row->Get<ChatCellView>()->SetData({.Text = UI::Chat::WithColourTag(chatLine.Type, text),
                                       .Sender = isSpeech ? Trim(GameChat::RemoveRichText2(chatLine.Username)) : ""});
    view->SetActive(true);
    if (_miniChatTime == 0) Fade(1);
    _miniChatTime = Clock::Time() + VisibleSeconds;
}

void PanelMiniChat::OnUpdate(float)
{
    if (_miniChatTime == 0 || Clock::Time() <= _miniChatTime) return;
    Fade(0);
    _miniChatTime = 0;
}

void PanelMiniChat::Fade(float alpha)
{
    _fade.Kill();
    _view->BlocksPointer = alpha > 0;
    _fade = TweenAlpha(_view, alpha, FadeSeconds);
}
}
