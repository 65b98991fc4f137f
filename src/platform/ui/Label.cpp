#include "ui/Label.h"
#include "drawing/Theme.h"
#include "text/Encoding.h"
#include <cmath>

namespace Platform
{
namespace
{
// Returns whether the parent clips the text, as an input field does. Such text is scrolled instead of shortened.
bool IsClippedByParent(const Label& label)
{
    const Ref<Object> parent = label.Host()->Parent();
    return parent && std::ranges::any_of(parent->Components(),
                                         [](const auto& component) { return bool(component->Mark() & ClipMark); });
}
}

void Label::Change()
{
    _changed = true;
    _needAt[0] = _needAt[1] = NAN;
    if (Host()) Layout::ContentChanged(*Host());
}

void Label::SetText(std::string_view text)
{
    if (text == _text) return;
    _text = text;
    Change();
}

void Label::SetStyle(std::string_view name)
{
    _style = name;
    _theme = nullptr;
    Change();
}

void Label::SetBold(bool bold)
{
    _bold = bold;
    Change();
}

void Label::SetTextPosition(TextPosition place)
{
    _place = place;
    Change();
}

void Label::SetRich(bool rich)
{
    _rich = rich;
    Change();
}

void Label::SetWrap(bool wrap)
{
    _wrap = wrap;
    Change();
}

void Label::SetMask(char32_t mask)
{
    _mask = mask;
    Change();
}

std::string Label::ShownText() const { return _mask ? FromCodePoints(std::u32string(Length(_text), _mask)) : _text; }

void Label::FieldsSet()
{
    _theme = nullptr;
    if (!_colourName.empty())
    {
        const float alpha = Alpha();
        SetColour(Theme::Colour(_colourName));
        SetAlpha(alpha);
    }
    Change();
}

Colour Label::ThemeColour() const { return StyleNow().colour; }

TextStyle Label::StyleNow() const
{
    TextStyle style = _theme ? *_theme : Theme::TextStyle(_style);
    style.bold |= _bold;
    if (_shadow.a) style.shadow = _shadow;
    return style;
}

TextBox Label::BoxNow() const
{
    const TextAlign align = TextAlign(uint8_t(_place) % 3);
    return {.width = Area().Size().x,
            .wrap = _wrap,
            .align = align,
            .mirrored = GetRectangle().IsMirrored(),
            .rich = _rich,
            .mask = _mask};
}

// Finds the largest size at which the text fits. If there is none, the size stays.
template<class Fits> void Label::Shrink(TextStyle& style, const TextBox& box, float smallest, Fits fits) const
{
    if (fits()) return;
    for (const float share : {0.9f, 0.8f, 0.7f, 0.6f, 0.5f})
    {
        TextStyle smaller = style;
        smaller.size *= share;
        smaller.lineHeight *= share;
        if (smaller.size < smallest) break;
        _layout.Set(_text, smaller, box);
        if (fits()) return void(style = smaller);
    }
    _layout.Set(_text, style, box);
}

// Makes text that is too wide smaller. A line that must not wrap ends in dots if that isn't enough.
void Label::FitWidth(TextStyle& style, TextBox& box) const
{
    constexpr float Readable = 16;
    if (box.width <= 0) return;
    if (_wrap) return Shrink(style, box, style.size * 0.7f, [this] { return !_layout.BreaksWord(); });
    if (_layout.LineCount() > 1 || IsClippedByParent(*this)) return;
    const auto isWhole = [&] { return _layout.Size().x <= box.width + 1; };
    Shrink(style, box, Readable, isWhole);
    if (isWhole()) return;
    box.maxLines = 1;
    _layout.Set(_text, style, box);
}

const TextLayout& Label::LayOut() const
{
    const glm::vec2 room = Area().Size();
    TextBox box = BoxNow();
    if (!_changed && room == _room && box.mirrored == _mirrored) return _layout;
    _changed = false;
    _room = room;
    _mirrored = box.mirrored;
    TextStyle style = StyleNow();
    _layout.Set(_text, style, box);
    FitWidth(style, box);
    const auto isTooMuch = [&] { return _layout.Size().y > room.y + 1 && _layout.LineCount() > 1; };
    if (isTooMuch() && style.size > 18)
    {
        style.lineHeight *= 18 / style.size;
        style.size = 18;
        _layout.Set(_text, style, box);
    }
    _cut = isTooMuch() || box.maxLines;
    if (!isTooMuch()) return _layout;
    box.maxLines = std::max(1, int(std::floor((room.y + 1) / style.lineHeight)));
    _layout.Set(_text, style, box);
    return _layout;
}

void Label::SetChars(int first, int count)
{
    LayOut();
    _layout.SetChars(first, count);
}

glm::vec2 Label::TopLeft() const
{
    const Rect area = Area();
    const float free = area.Size().y - LayOut().Size().y;
    return {area.min.x + _scroll, area.max.y - free * (float(uint8_t(_place) / 3) / 2)};
}

void Label::ShowCaret(int character)
{
    const Rect area = Area();
    const float at = TopLeft().x + LayOut().CaretBefore(character).min.x;
    // a text that has become shorter leaves no gap.
    const float hidden = std::max(0.0f, LayOut().Size().x - area.Size().x);
    _scroll = std::clamp(_scroll + std::clamp(at, area.min.x, area.max.x) - at, -hidden, hidden);
}

Rect Label::TextArea() const
{
    const TextLayout& lines = LayOut();
    const TextAlign align = BoxNow().align;
    const bool atRight = align == TextAlign::Right ? !_mirrored : _mirrored || lines.IsRightToLeft();
    const float free = std::max(0.0f, Area().Size().x - lines.Size().x), share = align == TextAlign::Centre ? 0.5f
                                                                                 : atRight                  ? 1
                                                                                                            : 0;
    const glm::vec2 corner = TopLeft() + glm::vec2(free * share, 0);
    return {corner - glm::vec2(0, lines.Size().y), corner + glm::vec2(lines.Size().x, 0)};
}

std::string Label::LinkAt(glm::vec2 pixels) const
{
    return std::string(LayOut().LinkAt(GetRectangle().ScreenToLocal(pixels) - TopLeft()));
}

LayoutNeed Label::Need(int axis) const
{
    static TextLayout measured;
    TextBox box = BoxNow();
    if (axis == 0) box.width = std::numeric_limits<float>::infinity();
    if (std::exchange(_needAt[axis], box.width) == box.width) return _needs[axis];
    measured.Set(_text, StyleNow(), box);
    const float size = std::ceil(measured.Size()[axis]);
    return _needs[axis] = {axis == 0 ? 0 : std::min(size, StyleNow().lineHeight), size, 0};
}

void Label::Draw(Painter& painter)
{
    if (_text.empty()) return;
    if (!_theme) _theme = &Theme::TextStyle(_style);
    const FrameStyle* ground = painter.FrameBelow();
    if (const Colour shadow = ground ? ground->labelShadow : Colour(0, 0, 0, 0); shadow != _shadow)
    {
        _shadow = shadow;
        _changed = true;
    }
    const bool fromGround = !HasColour() && ground && ground->label.a;
    Colour colour = fromGround ? ground->label : CurrentColour();
    colour.a = 255; // the painter applies the alpha itself
    const bool runsOut = !_wrap && LayOut().Size().x > Area().Size().x;
    if (runsOut) painter.PushClip(Area());
    painter.Text(LayOut(), TopLeft(), colour);
    if (runsOut) painter.PopClip();
}
}
