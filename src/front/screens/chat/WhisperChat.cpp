#include "screens/chat/WhisperChat.h"
#include "drawing/Theme.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "model/events/MessageEvents.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "text/TextLayout.h"
#include "ui/Clicks.h"

namespace GameMain::UI::Chat
{
namespace
{
constexpr size_t MaxMessageLength = 255;
constexpr glm::vec2 TextMargin{17, 10}; // around a text in its bubble
constexpr float MaxTextWidth = 386;
constexpr glm::vec2 MinTextSize{12, 26};
}

void WhisperChatCellView::SetData(const WhisperChatData& data)
{
    _text->SetText(data.Text);
    _bubble->SetSize(data.TextSize + 2.0f * TextMargin);
}

void WhisperChat::Created()
{
    for (const Ref<Object>& prefab : {_myTextPrefab, _otherTextPrefab, _spacerPrefab})
        prefab->SetActive(false);
    MessageEvents::Instance().EventReceiveWhisper.Add(
        *this, [this](EnumWhisperType, const std::string& from, const std::string& message) {
            ReceiveWhisper(from, message);
        });
    SetClickActions(*_buttonBack, *this, {[this] { BackPressed(); }});
    SetClickActions(*_buttonSend, *this, {[this] {
        Send();
        _input->Focus();
    }});
    _input->Limit = int(MaxMessageLength);
    _input->Changed.Add(*this, [this](const std::string& text) { _buttonSend->Interactable = !IsBlank(text); });
    _input->Submitted.Add(*this, [this](const std::string&) { _buttonSend->Click(); });
    _scroller->SetDelegate(Ref<WhisperChat>(*this));
}

// ---- rows

void WhisperChat::LoadWhisper(const std::string& characterName)
{
    _drafts[_person] = _input->Value();
    _data.clear();
    _person = characterName;
    _input->Set(_drafts[_person]);
    _buttonSend->Interactable = !IsBlank(_input->Value());
    if (_person.empty()) return _scroller->Reload();
    _textName->SetText(GameChat::RemoveRichText(_person));
    _data.emplace_back(); // the spacer
    const GameChat::Conversation whisper = GameChat::Instance().GetWhisper(_person);
    for (const auto& line : whisper->Chats)
        AddNewRow(line.IsSelf ? CellType::MyText : CellType::OtherText, line.Message);
    ResetSpacer();
}

void WhisperChat::AddNewRow(CellType type, const std::string& text)
{
    static TextLayout layout; // static to reuse its memory
    layout.Set(text, Theme::TextStyle("text"), {.width = MaxTextWidth});
    const glm::vec2 size = glm::max(glm::ceil(layout.Size()), MinTextSize);
    _data.push_back({.Type = type, .Text = text, .TextSize = size, .CellSize = size.y + 2 * TextMargin.y});
}

void WhisperChat::AddWhisper(bool isSelf, const std::string& message)
{
    constexpr float ScrollSeconds = 0.5f;
    constexpr float LowerEdge = 1; // of the view, and of the new row
    const float position = _scroller->Position();
    AddNewRow(isSelf ? CellType::MyText : CellType::OtherText, message);
    _scroller->Reload();
    _scroller->SetPosition(position);
    const int newRow = int(_data.size()) - 1;
    const bool withSpacing = true;
    _scroller->JumpTo(newRow, LowerEdge, LowerEdge, withSpacing, Ease::InOut, ScrollSeconds, *this,
                      [this] { ResetSpacer(); });
}

float WhisperChat::MessagesHeight() const
{
    float total = _scroller->Padding.x + _scroller->Padding.y;
    for (size_t i = 1; i < _data.size(); ++i)
        total += _data[i].CellSize + _scroller->Spacing;
    return total;
}

void WhisperChat::ResetSpacer()
{
    if (_data.empty()) return;
    _data[0].CellSize = std::max(0.0f, _scroller->ViewportSize() - MessagesHeight());
    constexpr float End = 1;
    _scroller->Reload(End);
}

Ref<Object> WhisperChat::PrefabOf(CellType type) const
{
    switch (type)
    {
    case CellType::MyText: return _myTextPrefab;
    case CellType::OtherText: return _otherTextPrefab;
    default: return _spacerPrefab;
    }
}

Ref<ScrollerCell> WhisperChat::CellView(Scroller& scroller, int index)
{
    const WhisperChatData& data = _data[size_t(index)];
    const auto cell = scroller.TakeCell(PrefabOf(data.Type));
    cell->Host()->Name = index ? "Cell " + std::to_string(index) : "Spacer";
    if (auto* line = dynamic_cast<WhisperChatCellView*>(cell.Get())) line->SetData(data);
    return cell;
}

// ---- sending and receiving

void WhisperChat::Send()
{
    const std::string text = _input->Value();
    _input->Set({});
    if (_person.empty() || IsBlank(text) || Length(text) > MaxMessageLength) return;
    GameRequests::Instance().SendWhisperPacket(_person, text);
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, GamePlayer::Instance().GetName(), _person, text);
    AddWhisper(true, GameChat::RemoveRichText(text));
}

void WhisperChat::ReceiveWhisper(const std::string& from, const std::string& message)
{
    if (!_person.empty() && from == _person && !message.empty()) AddWhisper(false, message);
}
}
