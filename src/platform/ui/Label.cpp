#include "ui/Label.h"
#include "drawing/Theme.h"
#include "text/Encoding.h"
#include <cmath>

namespace Platform
{
namespace
{
constexpr float Tolerance = 1; // units by which text may exceed its rectangle

// Returns whether the parent clips the text, as an input field does. Such text is scrolled instead of shortened.
bool IsClippedByParent(const Label& label)
{
    const Ref<Object> parent = label.Host()->Parent();
    return parent && std::ranges::any_of(parent->Components(),
                                         [](const auto& component) { return bool(component->TypeFlags() & ClipFlag); });
}
}

void Label::Invalidate()
{
    _changed = true;
    _measuredWidths[0] = _measuredWidths[1] = NAN;
    if (Host()) Layout::ContentChanged(*Host());
}

void Label::SetText(std::string_view text)
{
    if (text == _text) return;
    _text = text;
    Invalidate();
}

void Label::SetStyle(std::string_view name)
{
    _style = name;
    _themeStyle = nullptr;
    Invalidate();
}

void Label::SetBold(bool bold)
{
    _bold = bold;
    Invalidate();
}

void Label::SetTextPosition(TextPosition position)
{
    _position = position;
    Invalidate();
}

void Label::SetRich(bool rich)
{
    _rich = rich;
    Invalidate();
}

void Label::SetWrap(bool wrap)
{
    _wrap = wrap;
    Invalidate();
}

void Label::SetMask(char32_t mask)
{
    _mask = mask;
    Invalidate();
}

std::string Label::ShownText() const { return _mask ? FromCodePoints(std::u32string(Length(_text), _mask)) : _text; }

void Label::FieldsSet()
{
    _themeStyle = nullptr;
    if (!_colourName.empty())
    {
        const float alpha = Alpha();
        SetColour(Theme::Colour(_colourName));
        SetAlpha(alpha);
    }
    Invalidate();
}

Colour Label::ThemeColour() const { return GetTextStyle().colour; }

TextStyle Label::GetTextStyle() const
{
    TextStyle style = _themeStyle ? *_themeStyle : Theme::TextStyle(_style);
    style.bold |= _bold;
    if (_frameShadow.a) style.shadow = _frameShadow;
    return style;
}

TextBox Label::GetTextBox() const
{
    return {.width = Area().Size().x,
            .wrap = _wrap,
            .align = TextAlign(uint8_t(_position) % 3), // TextPosition has three columns in each of its three rows
            .mirrored = GetRectangle().IsMirrored(),
            .rich = _rich,
            .mask = _mask};
}

// Finds the largest size, from `smallest` on, at which the text fits. If there is none, the size stays.
template<class Fits> void Label::ShrinkUntil(Fits fits, TextStyle& style, const TextBox& box, float smallest) const
{
    if (fits()) return;
    for (const float share : {0.9f, 0.8f, 0.7f, 0.6f, 0.5f})
    {
        TextStyle smaller = style;
        smaller.size *= share;
        smaller.lineHeight *= share;
        if (smaller.size < smallest) break;
        _layout.Set(_text, smaller, box);
        if (!fits()) continue;
        style = smaller;
        return;
    }
    _layout.Set(_text, style, box);
}

// Makes text that is too wide smaller. A line that must not wrap ends in dots if that isn't enough.
void Label::FitWidth(TextStyle& style, TextBox& box) const
{
    constexpr float MinLineSize = 16;       // units
    constexpr float MinWrappedShare = 0.7f; // of the style's size
    if (box.width <= 0) return;
    if (_wrap)
    {
        const auto keepsWords = [this] { return !_layout.BreaksWord(); };
        return ShrinkUntil(keepsWords, style, box, style.size * MinWrappedShare);
    }
    if (_layout.LineCount() > 1 || IsClippedByParent(*this)) return;
    const auto isWhole = [&] { return _layout.Size().x <= box.width + Tolerance; };
    ShrinkUntil(isWhole, style, box, MinLineSize);
    if (isWhole()) return;
    box.maxLines = 1;
    _layout.Set(_text, style, box);
}

const TextLayout& Label::LayOut() const
{
    constexpr float SmallSize = 18; // units; text that is still too high then ends in dots
    const glm::vec2 size = Area().Size();
    TextBox box = GetTextBox();
    if (!_changed && size == _laidOutSize && box.mirrored == _mirrored) return _layout;
    _changed = false;
    _laidOutSize = size;
    _mirrored = box.mirrored;
    TextStyle style = GetTextStyle();
    _layout.Set(_text, style, box);
    FitWidth(style, box);
    const auto isTooHigh = [&] { return _layout.Size().y > size.y + Tolerance && _layout.LineCount() > 1; };
    if (isTooHigh() && style.size > SmallSize)
    {
        style.lineHeight *= SmallSize / style.size;
        style.size = SmallSize;
        _layout.Set(_text, style, box);
    }
    _cut = isTooHigh() || box.maxLines;
    if (!isTooHigh()) return _layout;
    box.maxLines = std::max(1, int(std::floor((size.y + Tolerance) / style.lineHeight)));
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
    const float freeHeight = area.Size().y - LayOut().Size().y;
    const float shareAbove = float(uint8_t(_position) / 3) / 2; // the rows of TextPosition: 0, 0.5 and 1
    return {area.min.x + _scroll, area.max.y - freeHeight * shareAbove};
}

void Label::ScrollToCaret(int character)
{
    const Rect area = Area();
    const float caret = TopLeft().x + LayOut().CaretBefore(character).min.x;
    const float visible = std::clamp(caret, area.min.x, area.max.x);
    // A text that has become shorter leaves no gap.
    const float maxScroll = std::max(0.0f, LayOut().Size().x - area.Size().x);
    _scroll = std::clamp(_scroll + visible - caret, -maxScroll, maxScroll);
}

Rect Label::TextArea() const
{
    const TextLayout& lines = LayOut();
    const TextAlign align = GetTextBox().align;
    const bool isAtRight = align == TextAlign::Right ? !_mirrored : _mirrored || lines.IsRightToLeft();
    const float freeWidth = std::max(0.0f, Area().Size().x - lines.Size().x);
    float left = isAtRight ? freeWidth : 0;
    if (align == TextAlign::Centre) left = freeWidth / 2;
    const glm::vec2 corner = TopLeft() + glm::vec2(left, 0);
    return {corner - glm::vec2(0, lines.Size().y), corner + glm::vec2(lines.Size().x, 0)};
}

std::string Label::LinkAt(glm::vec2 pixels) const
{
    return std::string(LayOut().LinkAt(GetRectangle().ScreenToLocal(pixels) - TopLeft()));
}

SizeRequest Label::GetSizeRequest(int axis) const
{
    static TextLayout measured; // static to keep its memory
    TextBox box = GetTextBox();
    if (axis == 0) box.width = std::numeric_limits<float>::infinity();
    const bool isCached = std::exchange(_measuredWidths[axis], box.width) == box.width;
    if (isCached) return _sizeRequests[axis];
    measured.Set(_text, GetTextStyle(), box);
    const float size = std::ceil(measured.Size()[axis]);
    const float minimum = axis == 0 ? 0 : std::min(size, GetTextStyle().lineHeight); // one line
    return _sizeRequests[axis] = {.minimum = minimum, .preferred = size, .flexible = 0};
}

void Label::Draw(Painter& painter)
{
    if (_text.empty()) return;
    if (!_themeStyle) _themeStyle = &Theme::TextStyle(_style);
    const FrameStyle* frame = painter.FrameBelow();
    const Colour shadow = frame ? frame->labelShadow : Colour(0, 0, 0, 0);
    if (shadow != _frameShadow)
    {
        _frameShadow = shadow;
        _changed = true;
    }
    const bool usesFrameColour = !HasColour() && frame && frame->label.a;
    Colour colour = usesFrameColour ? frame->label : CurrentColour();
    colour.a = 255; // the painter applies the alpha itself
    const bool isClipped = !_wrap && LayOut().Size().x > Area().Size().x;
    if (isClipped) painter.PushClip(Area());
    painter.Text(LayOut(), TopLeft(), colour);
    if (isClipped) painter.PopClip();
}
}
