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
// Removes the blank at the start of a list's lines, which would only push their first word aside.
std::string WithoutBlank(std::string_view line)
{
    const size_t colour = line.starts_with("<color=") ? line.find('>') + 1 : 0;
    const size_t first = std::min(line.find_first_not_of(' ', colour), line.size());
    return std::string(line.substr(0, colour)) += line.substr(first);
}

// Adds half a line between paragraphs and at the end.
std::string WithGaps(std::string_view text)
{
    constexpr std::string_view Break = "<br>", Gap = "<size=9> </size>";
    std::string all;
    while (!text.empty())
    {
        const size_t end = text.find(Break);
        all += end == 0 ? std::string(Gap) : WithoutBlank(text.substr(0, end));
        all += Break;
        text.remove_prefix(std::min(text.size(), end == text.npos ? end : end + Break.size()));
    }
    return all.empty() ? all : all += Gap;
}
}

void UITooltip::Created()
{
    Initialize();
    _group->Alpha = 0;
}

void UITooltip::Initialize()
{
    _templateText->Host()->SetActive(false);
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
    if (glm::dot(colour, colour) < 1e-10f) colour = NORMAL_COLOR;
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
    while (!_appendItemName && text.starts_with("<br>"))
        text.remove_prefix(4); // the header leaves enough space
    _templateText->SetText(WithGaps(text));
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
        // An icon that hangs by its top has room for a tall item.
        _headerIcon->SetAnimation(_headerIcon->GetRectTransform().Pivot().y != 1);
        _headerIcon->SetItem(_itemId, 0, false);
    }
    if (Rectangle* content = Rectangle::Of(*Host()->Parent())) Layout::Now(*content);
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

UITooltip& UITooltip::Shared()
{
    static Ref<UITooltip> shared;
    if (shared) return *shared;
    constexpr int AboveWindows = 1000;
    const Ref<Object> canvas = Object::Create("SharedTooltip");
    canvas->Add<Canvas>()->SortingOrder = AboveWindows;
    canvas->Add<Group>()->BlocksPointer = false;
    const Ref<Object> popup = Object::Create("Popup", canvas); // covers everything else
    Rectangle::On(*popup).Read("fill");
    const Ref<Object> panel = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/TooltipPanel.xml"), popup);
    panel->SetActive(true);
    shared = panel->Find(PathBelow(".").substr(2))->Get<UITooltip>();
    panel->SetActive(false);
    shared->OnClose = [panel] { panel->SetActive(false); };
    shared->OnShow.Add(*panel, [panel] {
        panel->SetActive(true);
        Rectangle& place = *Rectangle::Of(*panel);
        constexpr float Gap = 48, Edge = 12;
        const glm::vec2 room = Rectangle::Of(*panel->Parent())->Size(), half = place.Size() / 2.0f;
        const glm::vec2 pointer = Rectangle::Of(*panel->Parent())->ScreenToLocal(Input::PointerPosition());
        const float side = pointer.x > 0 ? -1 : 1; // towards the middle of the screen
        place.SetPosition({pointer.x + side * (half.x + Gap),
                           glm::clamp(pointer.y, half.y + Edge - room.y / 2, room.y / 2 - half.y - Edge)});
    });
    return *shared;
}

void UITooltip::ScrollToTop()
{
    if (const Ref<ScrollArea> area = Host()->InParents<ScrollArea>()) area->SetPosition({0, 1});
}
}
