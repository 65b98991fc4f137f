#include "drawing/ThemeReader.h"
#include "log/Log.h"
#include "runtime/Fields.h"
#include "text/ReadNumber.h"
#include "text/TrimAscii.h"
#include <algorithm>
#include <cstring>
#include <fmt/format.h>
#include <pugixml.hpp>
#include <set>

namespace Platform
{
namespace
{
// Removes the text before the next `separator`, and returns it without blanks around it.
std::string_view TakeUntil(std::string_view& text, char separator)
{
    const size_t length = std::min(text.find(separator), text.size());
    const std::string_view taken = text.substr(0, length);
    text.remove_prefix(std::min(length + 1, text.size()));
    return TrimAscii(taken);
}

float Number(std::string_view text)
{
    float value = 0;
    if (!ReadNumber(text, value)) throw std::runtime_error(fmt::format("\"{}\" is no number", text));
    return value;
}

// Reads four numbers, or one for all of them.
void ReadFour(const char* text, float (&four)[4])
{
    std::string_view rest = text;
    int count = 0;
    while (!rest.empty() && count < 4)
        four[count++] = Number(TakeUntil(rest, ' '));
    if (count == 1)
        std::fill(four + 1, four + 4, four[0]);
    else if (count != 4)
        throw std::runtime_error(fmt::format("\"{}\" should be one number or four", text));
}

pugi::xml_node Open(pugi::xml_document& document, std::string_view xml, const char* root)
{
    const pugi::xml_parse_result result = document.load_buffer(xml.data(), xml.size());
    if (!result) throw std::runtime_error(fmt::format("{} at character {}", result.description(), result.offset));
    return document.child(root);
}

// Sets a layer's edges on one axis: stretched between the near and far edge of the frame, or of a fixed size.
void ReadEdges(const pugi::xml_node& node, int axis, FrameLayer& layer)
{
    constexpr const char* Names[2][3] = {{"left", "right", "width"}, {"bottom", "top", "height"}};
    const pugi::xml_attribute near = node.attribute(Names[axis][0]), far = node.attribute(Names[axis][1]),
                              size = node.attribute(Names[axis][2]);
    const float inset = node.attribute("inset").as_float();
    const float low = near.as_float(inset), high = far.as_float(inset), length = size.as_float();
    layer.min[axis] = low;
    layer.max[axis] = -high;
    if (!size) return;
    float anchor = 0.5f; // centred, unless the layer keeps its distance from only one edge
    if (near && !far) anchor = 0;
    if (far && !near) anchor = 1;
    layer.anchorMin[axis] = layer.anchorMax[axis] = anchor;
    if (anchor == 0)
        layer.max[axis] = low + length;
    else if (anchor == 1)
        layer.min[axis] = -high - length;
    else
    {
        layer.min[axis] = -length / 2;
        layer.max[axis] = length / 2;
    }
}
}

Colour ThemeReader::ReadColour(std::string_view text) const
{
    const std::string_view name = TakeUntil(text, ':');
    Colour colour;
    if (name.starts_with('#'))
    {
        if (!ReadField(name, colour)) throw std::runtime_error(fmt::format("\"{}\" is no colour", name));
    }
    else if (const auto found = colours.find(std::string(name)); found != colours.end())
        colour = found->second;
    else
        throw std::runtime_error(fmt::format("no colour is called \"{}\"", name));
    if (!text.empty()) colour.a = uint8_t(Number(text) * 2.55f + 0.5f); // per cent
    return colour;
}

Gradient ThemeReader::ReadFill(std::string_view text) const
{
    constexpr float Unset = -1; // colours without a position are spread evenly
    Gradient fill;
    fill.count = 0;
    while (!text.empty())
    {
        if (fill.count == std::size(fill.colours)) throw std::runtime_error("a fill has at most four colours");
        std::string_view part = TakeUntil(text, ',');
        fill.colours[fill.count] = ReadColour(TakeUntil(part, ' '));
        fill.positions[fill.count] = part.empty() ? Unset : Number(part) / 100;
        ++fill.count;
    }
    if (fill.count == 0) throw std::runtime_error("a box needs a fill");
    for (int i = 0; i < fill.count; ++i)
        if (fill.positions[i] < 0) fill.positions[i] = fill.count > 1 ? float(i) / float(fill.count - 1) : 0;
    return fill;
}

void ThemeReader::ReadLayer(const pugi::xml_node& node, FrameStyle& frame) const
{
    FrameLayer layer;
    ReadEdges(node, 0, layer);
    ReadEdges(node, 1, layer);
    // Per cent of the height: the layer only covers the upper or the lower part of the frame.
    if (const auto upper = node.attribute("upper")) layer.anchorMin.y = 1 - upper.as_float() / 100;
    if (const auto lower = node.attribute("lower")) layer.anchorMax.y = lower.as_float() / 100;
    ReadFour(node.attribute("radius").as_string("0"), layer.radii);
    layer.fill = ReadFill(node.attribute("fill").as_string());
    layer.fill.isHorizontal = node.attribute("across").as_bool();
    layer.blur = node.attribute("soft").as_float();
    layer.rotation = node.attribute("turn").as_float();
    if (std::strcmp(node.name(), "line") == 0)
        ReadFour(node.attribute("thick").as_string("1"), layer.borders);
    else if (std::strcmp(node.name(), "box") != 0)
        throw std::runtime_error(fmt::format("<{}> is neither box nor line", node.name()));
    frame.layers.push_back(layer);
    if (const auto border = node.attribute("border"))
    {
        layer.fill = ReadFill(border.as_string());
        std::ranges::fill(layer.borders, 1.0f);
        frame.layers.push_back(layer);
    }
}

FrameStyle ThemeReader::ReadFrame(const pugi::xml_node& node) const
{
    FrameStyle frame;
    if (const auto from = node.attribute("from"))
    {
        const auto found = frames.find(from.as_string());
        if (found == frames.end())
            throw std::runtime_error(fmt::format("\"{}\" comes later or never", from.as_string()));
        frame = found->second;
    }
    if (const auto label = node.attribute("label")) frame.label = ReadColour(label.as_string());
    if (const auto shadow = node.attribute("shadow")) frame.labelShadow = ReadColour(shadow.as_string());
    if (const auto icon = node.attribute("icon"))
    {
        const auto found = tints.find(icon.as_string());
        if (found == tints.end()) throw std::runtime_error(fmt::format("no tint is called \"{}\"", icon.as_string()));
        frame.icon = found->second;
    }
    frame.labelDrop = node.attribute("drop").as_float(frame.labelDrop);
    frame.alpha = node.attribute("alpha").as_float(frame.alpha * 100) / 100;
    for (const pugi::xml_node& layer : node.children())
        ReadLayer(layer, frame);
    return frame;
}

TextStyle ThemeReader::ReadTextStyle(const pugi::xml_node& node) const
{
    TextStyle style;
    const std::string_view face = node.attribute("face").as_string();
    style.face = face == "title" ? Typeface::Title : Typeface::Text;
    style.bold = node.attribute("bold").as_bool();
    style.size = node.attribute("size").as_float(style.size);
    style.lineHeight = node.attribute("line").as_float(style.size * 1.3f);
    style.outlined = node.attribute("outlined").as_bool();
    if (const auto rim = node.attribute("rim")) style.rim = ReadColour(rim.as_string());
    style.colour = ReadColour(node.attribute("colour").as_string("bone"));
    return style;
}

void ThemeReader::ReadTokens(std::string_view xml)
{
    pugi::xml_document document;
    for (const pugi::xml_node& node : Open(document, xml, "tokens").children())
    {
        const std::string name = node.attribute("name").as_string(), kind = node.name();
        if (kind == "colour")
            colours[name] = ReadColour(node.attribute("value").as_string());
        else if (kind == "tint")
            tints[name] = {ReadColour(node.attribute("top").as_string()),
                           ReadColour(node.attribute("bottom").as_string())};
        else if (kind == "text")
            texts[name] = ReadTextStyle(node);
        else
            throw std::runtime_error(fmt::format("<{}> is neither colour, tint nor text", kind));
    }
}

void ThemeReader::ReadFrames(std::string_view xml)
{
    pugi::xml_document document;
    std::set<std::string> names;
    for (const pugi::xml_node& node : Open(document, xml, "frames").children())
        try
        {
            const std::string name = node.attribute("name").as_string();
            if (!names.insert(name).second)
                Log::Write(LogLevel::Error, fmt::format("Theme - The frame {} is there twice", name));
            frames[name] = ReadFrame(node);
        }
        catch (const std::exception& e)
        {
            throw std::runtime_error(fmt::format("frame {}: {}", node.attribute("name").as_string(), e.what()));
        }
}
}
