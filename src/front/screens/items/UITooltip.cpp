#include "screens/items/UITooltip.h"
#include "assets/Template.h"
#include "core/UIExtensions.h"
#include "runtime/Numbers.h"
#include "ui/Canvas.h"
#include "ui/Input.h"
#include "ui/Layout.h"
#include "ui/Particles.h"
#include "ui/TweenKinds.h"

// Composing, showing and hiding a tooltip.
namespace GameMain
{
namespace
{
constexpr std::string_view LineBreak = "<br>";

// Removes blanks at the start of a line, also after its colour tag. In a line that wraps, they would only indent the
// first row.
std::string RemoveIndent(std::string_view line)
{
    const size_t textStart = line.starts_with("<color=") ? line.find('>') + 1 : 0;
    const size_t firstLetter = std::min(line.find_first_not_of(' ', textStart), line.size());
    return std::string(line.substr(0, textStart)) += line.substr(firstLetter);
}

// Replaces empty lines by lower ones, and adds one at the end.
std::string LowerEmptyLines(std::string_view text)
{
    constexpr std::string_view LowLine = "<size=9> </size>";
    std::string result;
    while (!text.empty())
    {
        const size_t lineEnd = text.find(LineBreak);
        result += lineEnd == 0 ? std::string(LowLine) : RemoveIndent(text.substr(0, lineEnd));
        result += LineBreak;
        if (lineEnd == text.npos) break;
        text.remove_prefix(lineEnd + LineBreak.size());
    }
    return result.empty() ? result : result += LowLine;
}
}

void UITooltip::Created()
{
    Initialize();
    _group->Alpha = 0;
}

void UITooltip::Initialize()
{
    _templateText->Host()->SetActive(false); // until ShowTooltip() sets the text
    _stringBuilder.clear();
    _itemData = nullptr;
    _itemId = 0;
    if (_buttonClose)
    {
        _buttonClose->Clicked.RemoveAll();
        _buttonClose->Clicked.Add(*this, [this] { HideTooltip(); });
    }
    OnHide();
}

void UITooltip::Clear()
{
    _isCollectionItem = false;
    Initialize();
    for (const auto& socket : _sockets)
        socket->Hide();
    if (_sidePanels) _sidePanels->Clear();
}

std::string UITooltip::Coloured(std::string_view text, glm::vec4 colour)
{
    const glm::vec4 bytes = glm::clamp(colour, 0.0f, 1.0f) * 255.0f;
    const auto byte = [](float value) { return RoundEven<uint8_t>(value); };
    return fmt::format("<color=#{:02X}{:02X}{:02X}{:02X}>{}</color>", byte(bytes.r), byte(bytes.g), byte(bytes.b),
                       byte(bytes.a), text);
}

void UITooltip::CreateText(std::string_view text, glm::vec4 colour)
{
    if (IsBlank(text)) return;
    const bool isUnset = glm::dot(colour, colour) < 1e-10f;
    if (isUnset) colour = NORMAL_COLOR;
    _stringBuilder += Coloured(text, colour) + "<br>";
}

void UITooltip::AppendDescription(std::string_view text, glm::vec4 colour)
{
    if (IsBlank(text)) return;
    AppendSpace();
    CreateText(text, colour);
}

void UITooltip::SetTitle(std::string_view text, glm::vec4 colour)
{
    if (_appendItemName) CreateText(text, colour);
    _itemName = text;
    _titleColour = colour;
}

void UITooltip::ShowTooltip()
{
    std::string_view text = _stringBuilder;
    while (!_appendItemName && text.starts_with(LineBreak))
        text.remove_prefix(LineBreak.size()); // below a header, the text needs no empty line at the top
    _templateText->SetText(LowerEmptyLines(text));
    _templateText->Host()->SetActive(true);
    const bool isItem = _itemId != 0;
    if (_headerName)
    {
        SetText(*_headerName, _itemName, _titleColour);
        _headerName->Host()->SetActive(!_itemName.empty());
    }
    if (_headerIcon)
    {
        _headerIcon->Host()->SetActive(isItem);
        // An icon whose pivot is its top edge grows downwards with a tall item. Others scroll the picture.
        const bool canGrow = _headerIcon->GetRectTransform().Pivot().y == 1;
        _headerIcon->SetAnimation(!canGrow);
        _headerIcon->SetItem(_itemId, 0, false);
    }
    if (Rectangle* content = Rectangle::Of(*Host()->Parent())) Layout::UpdateNow(*content);
    OnShow();
    _group->Alpha = 1;
}

void UITooltip::HideTooltip()
{
    _group->Alpha = 0;
    if (OnClose) OnClose();
    OnHide();
}

void UITooltip::HidePanel()
{
    if (!GetPanel()->Active()) return;
    HideTooltip();
    SetPanelActive(false);
}

void UITooltip::PlayRefineEffect()
{
    const Ref<Object> effect = GetPanel()->Find("Content/ImageRefineEffect");
    const Ref<Particles> particles = effect ? effect->Get<Particles>() : Ref<Particles>();
    if (!particles) return;
    _tweenRefine.Kill();
    effect->MoveLast();
    _templateText->SetAlpha(0);
    particles->Play();
    _tweenRefine = Sequence().Append(TweenAlpha(Ref<Graphic>(*_templateText), 1, 3)).Then(*this, [particles] {
        particles->Stop();
    });
    _tweenRefine.Play();
}

static void MoveBesidePointer(Rectangle& panel)
{
    constexpr float Gap = 48, ScreenMargin = 12; // canvas units
    const Rectangle& screen = *Rectangle::Of(*panel.Host()->Parent());
    const glm::vec2 halfScreen = screen.Size() / 2.0f, halfPanel = panel.Size() / 2.0f;
    const glm::vec2 pointer = screen.ScreenToLocal(Input::PointerPosition());
    const float towardsMiddle = pointer.x > 0 ? -1 : 1;
    const float maxY = halfScreen.y - halfPanel.y - ScreenMargin;
    panel.SetPosition({pointer.x + towardsMiddle * (halfPanel.x + Gap), glm::clamp(pointer.y, -maxY, maxY)});
}

UITooltip& UITooltip::Shared()
{
    static Ref<UITooltip> shared;
    if (shared) return *shared;
    constexpr int AboveWindows = 1000;
    const Ref<Object> canvas = Object::Create("SharedTooltip");
    canvas->Add<Canvas>()->SortingOrder = AboveWindows;
    canvas->Add<Group>()->BlocksPointer = false;
    const Ref<Object> popup = Object::Create("Popup", canvas);
    Rectangle::GetOrAdd(*popup).Read("fill");
    const Ref<Object> panel = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/TooltipPanel.xml"), popup);
    panel->SetActive(true); // creates its widgets
    shared = panel->FindInChildren<UITooltip>(true);
    panel->SetActive(false);
    shared->OnClose = [panel] { panel->SetActive(false); };
    shared->OnShow.Add(*panel, [panel] {
        panel->SetActive(true);
        MoveBesidePointer(*Rectangle::Of(*panel));
    });
    return *shared;
}

void UITooltip::ScrollToTop()
{
    if (const Ref<ScrollArea> area = Host()->FindInParents<ScrollArea>()) area->SetPosition({0, 1});
}
}
