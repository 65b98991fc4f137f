#include "ui/slots/SlotFace.h"
#include "assets/Assets.h"
#include "runtime/Clock.h"
#include <cmath>

namespace GameMain
{
namespace
{
struct Sign
{
    SlotLayer layer;
    const char *frame, *icon;
};
constexpr Sign Signs[] = {{SlotBetter, "sign.better", "icons/better.png"},
                          {SlotUnusable, "sign.unwearable", "icons/ban.png"},
                          {SlotNew, "sign.new", "icons/gem.png"},
                          {SlotForSale, "sign.sell", "icons/two-coins.png"},
                          {SlotDisabled, "sign.locked", "icons/padlock.png"},
                          {SlotComplete, "sign.better", "icons/check.png"}};

struct SignLook
{
    const FrameStyle* frame;
    Asset<Picture> icon;
};
const SignLook& LookOf(size_t i)
{
    static std::array<SignLook, std::size(Signs)>& looks = *new std::array<SignLook, std::size(Signs)>;
    SignLook& look = looks[i];
    if (!look.icon) look = {&Theme::Frame(Signs[i].frame), Assets::LoadNow<Picture>(Signs[i].icon)};
    return look;
}
}

std::string_view SlotFace::State() const
{
    return Has(SlotSelected)   ? "chosen"
           : Has(SlotUnusable) ? "unwearable"
           : Has(SlotForSale)  ? "marked"
           : Has(SlotDisabled) ? "locked"
           : Content           ? "filled"
                               : "";
}

void SlotFace::Draw(Painter& painter)
{
    if (!_hasGround) return;
    _look.Of("slot", State());
    _look.Draw(painter, Area());
    if (Content)
        DrawContent(painter);
    else if (Shape)
        painter.Icon(*Shape, Rect{Area().Centre() - 18.0f, Area().Centre() + 18.0f}, Theme::Tint("ghost"), true);
    if (Has(SlotActive))
        painter.Frame(Theme::Frame("slot.active"), Area(), 0.65f + 0.35f * float(std::sin(Clock::Time() * 2.5)));
    if (Layers) DrawSigns(painter);
}

void SlotFace::DrawContent(Painter& painter) const
{
    constexpr float Margin = 1;
    const Rect area = Area();
    const glm::vec2 whole = ContentSize.x > 0 ? ContentSize : area.Size(), picture = Content->PixelSize();
    const glm::vec2 room = whole - 2 * Margin;
    const glm::vec2 half = picture * std::min(room.x / picture.x, room.y / picture.y) * 0.5f;
    const bool passes = whole.y > area.Size().y;
    const glm::vec2 centre =
        passes ? glm::vec2(area.Centre().x, area.max.y - whole.y * 0.5f + ContentOffset) : area.Centre();
    const Rect place{centre - half, centre + half};
    if (passes) painter.PushClip({area.min + 2.0f, area.max - 2.0f});
    if (Has(SlotNotFound))
    {
        Platform::Tint grey = Theme::Tint("mist");
        grey.top.a = grey.bottom.a = 89; // 35 %
        painter.Icon(*Content, place, grey, true);
    }
    else
    {
        Colour tint = Tint;
        if (Has(SlotDisabled))
        {
            tint = tint * DisabledTint;
            tint.a = 102; // 40 %
        }
        painter.Image(*Content, place, tint);
    }
    if (passes) painter.PopClip();
}

void SlotFace::DrawSigns(Painter& painter) const
{
    constexpr float Size = 22, Icon = 15, Pitch = 18; // several overlap a little, so that three fit
    glm::vec2 corner{Area().min.x + 4, Area().max.y - 4};
    for (size_t i = 0; i < std::size(Signs); ++i)
    {
        if (!Has(Signs[i].layer)) continue;
        const SignLook& look = LookOf(i);
        const Rect place{{corner.x, corner.y - Size}, {corner.x + Size, corner.y}};
        painter.Frame(*look.frame, place);
        if (look.icon)
            painter.Icon(*look.icon, {place.Centre() - Icon / 2, place.Centre() + Icon / 2}, look.frame->icon, true);
        corner.x += Pitch;
    }
}

void SlotFace::Resize(glm::vec2 size)
{
    const glm::vec2 corner{GetRectangle().OffsetMin().x, GetRectangle().OffsetMax().y};
    GetRectangle().SetOffsets({corner.x, corner.y - size.y}, {corner.x + size.x, corner.y});
    ContentSize = size;
}

std::string SkillGradeText(int32_t grade, int32_t count)
{
    const std::string texts[] = {fmt::to_string(count), fmt::format("M{}", count), fmt::format("G{}", count), "P"};
    return count < 1 || grade < 0 || grade > 3 ? "" : texts[grade];
}
}
