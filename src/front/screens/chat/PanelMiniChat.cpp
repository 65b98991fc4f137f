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
constexpr size_t MostRows = 4;
constexpr double Stay = 5;
constexpr float Fading = 0.5f; // seconds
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

void PanelMiniChat::Initialize() { _miniChatTime = Clock::Time() + Stay; }

void PanelMiniChat::OnEnabled()
{
    _row->SetActive(false);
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
    if (view->ChildCount() >= MostRows)
    {
        row = view->Child(0);
        row->SetActive(false);
        row->MoveLast();
    }
    else
        row = Instantiate(_row, view);

    const bool isSpeech = UI::Chat::IsSpeech(chatLine.Type);
    // Keeps the colours of other lines.
    const std::string name = isSpeech ? GameChat::RemoveRichText(chatLine.Username) : chatLine.Username;
    const std::string text = IsBlank(name) ? chatLine.Text : "<b>" + name + "</b> : " + chatLine.Text;
    row->SetActive(true);
    row->Get<ChatCellView>()->SetData(
        {UI::Chat::Coloured(chatLine.Type, text), isSpeech ? Trim(GameChat::RemoveRichText2(chatLine.Username)) : ""});
    view->SetActive(true);
    if (_miniChatTime == 0) Fade(1);
    _miniChatTime = Clock::Time() + Stay;
}

void PanelMiniChat::OnUpdate(float)
{
    if (_miniChatTime == 0 || Clock::Time() <= _miniChatTime) return;
    Fade(0);
    _miniChatTime = 0;
}

void PanelMiniChat::Fade(float alpha)
{
    _fading.Kill();
    _view->BlocksPointer = alpha > 0;
    _fading = TweenAlpha(_view, alpha, Fading);
}
}
