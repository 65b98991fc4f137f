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
constexpr size_t Longest = 255;
constexpr glm::vec2 Margin{17, 10}; // around a text in its bubble
constexpr float MostText = 386;     // largest width of a text
}

void WhisperChatCellView::SetData(const WhisperChatData& data)
{
    _text->SetText(data.Text);
    _bubble->SetSize(data.TextSize + 2.0f * Margin);
}

void WhisperChat::Created()
{
    for (const Ref<Object>& original : {_myTextPrefab, _otherTextPrefab, _spacerPrefab})
        original->SetActive(false);
    MessageEvents::Instance().EventReceiveWhisper.Add(
        *this, [this](EnumWhisperType, const std::string& from, const std::string& message) {
            ReceiveWhisper(from, message);
        });
    SetClicks(*_buttonBack, *this, {[this] { Back(); }});
    SetClicks(*_buttonSend, *this, {[this] {
        Send();
        _input->Focus();
    }});
    _input->Limit = int(Longest);
    _input->Changed.Add(*this, [this](const std::string& text) { _buttonSend->Interactable = !IsBlank(text); });
    _input->Submitted.Add(*this, [this](const std::string&) { _buttonSend->Click(); });
    _scroller->SetDelegate(Ref<WhisperChat>(*this));
}

// ---- rows

void WhisperChat::LoadWhisper(const std::string& characterName)
{
    _begun[_person] = _input->Value();
    _data.clear();
    _person = characterName;
    _input->Set(_begun[_person]);
    _buttonSend->Interactable = !IsBlank(_input->Value());
    if (_person.empty()) return _scroller->Reload();
    _textName->SetText(GameChat::RemoveRichText(_person));
    _data.emplace_back();
    const GameChat::Conversation whisper = GameChat::Instance().GetWhisper(_person);
    for (const auto& line : whisper->Chats)
        AddNewRow(line.IsSelf ? CellType::MyText : CellType::OtherText, line.Message);
    ResetSpacer();
}

void WhisperChat::AddNewRow(CellType type, const std::string& text)
{
    static TextLayout layout;
    layout.Set(text, Theme::TextStyle("text"), {.width = MostText});
    const glm::vec2 size = glm::max(glm::ceil(layout.Size()), glm::vec2(12, 26));
    _data.push_back({.Type = type, .Text = text, .TextSize = size, .CellSize = size.y + 2 * Margin.y});
}

void WhisperChat::AddWhisper(bool isSelf, const std::string& message)
{
    constexpr float Coming = 0.5f; // seconds
    const float before = _scroller->Position();
    AddNewRow(isSelf ? CellType::MyText : CellType::OtherText, message);
    _scroller->Reload();
    _scroller->SetPosition(before);
    _scroller->JumpTo(int(_data.size()) - 1, 1, 1, true, Ease::InOut, Coming, *this, [this] { ResetSpacer(); });
}

float WhisperChat::TotalSize() const
{
    float total = _scroller->Padding.x + _scroller->Padding.y;
    for (size_t i = 1; i < _data.size(); ++i)
        total += _data[i].CellSize + _scroller->Spacing;
    return total;
}

void WhisperChat::ResetSpacer()
{
    if (_data.empty()) return;
    _data[0].CellSize = std::max(0.0f, _scroller->ViewportSize() - TotalSize());
    _scroller->Reload(1);
}

Ref<ScrollerCell> WhisperChat::CellView(Scroller& scroller, int index)
{
    const WhisperChatData& data = _data[size_t(index)];
    const auto cell = scroller.TakeCell(data.Type == CellType::Spacer   ? _spacerPrefab
                                        : data.Type == CellType::MyText ? _myTextPrefab
                                                                        : _otherTextPrefab);
    cell->Host()->Name = index ? "Cell " + std::to_string(index) : "Spacer";
    if (auto* line = dynamic_cast<WhisperChatCellView*>(cell.Get())) line->SetData(data);
    return cell;
}

// ---- sending and receiving

void WhisperChat::Send()
{
    const std::string text = _input->Value();
    _input->Set({});
    if (_person.empty() || IsBlank(text) || Length(text) > Longest) return;
    GameRequests::Instance().SendWhisperPacket(_person, text);
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, GamePlayer::Instance().GetName(), _person, text);
    AddWhisper(true, GameChat::RemoveRichText(text));
}

void WhisperChat::ReceiveWhisper(const std::string& from, const std::string& message)
{
    if (!_person.empty() && from == _person && !message.empty()) AddWhisper(false, message);
}
}
