#include "ui/slots/SlotFace.h"
#include "assets/Assets.h"
#include "core/Enumerations.h"
#include "runtime/Clock.h"
#include <cmath>

namespace GameMain
{
namespace
{
struct Sign
{
    SlotFlag flag;
    const char *frame, *icon;
};
constexpr Sign Signs[] = {{SlotBetter, "sign.better", "icons/better.png"},
                          {SlotUnusable, "sign.unwearable", "icons/ban.png"},
                          {SlotNew, "sign.new", "icons/gem.png"},
                          {SlotForSale, "sign.sell", "icons/two-coins.png"},
                          {SlotDisabled, "sign.locked", "icons/padlock.png"},
                          {SlotComplete, "sign.better", "icons/check.png"}};

struct LoadedSign
{
    const FrameStyle* frame;
    Asset<Picture> icon;
};

// Returns a sign's frame and icon, and loads them with the first call.
const LoadedSign& LoadSign(size_t index)
{
    using LoadedSigns = std::array<LoadedSign, std::size(Signs)>;
    static LoadedSigns& loadedSigns = *new LoadedSigns; // never destroyed, as assets may be gone when the process ends
    LoadedSign& sign = loadedSigns[index];
    if (!sign.icon) sign = {&Theme::Frame(Signs[index].frame), Assets::LoadNow<Picture>(Signs[index].icon)};
    return sign;
}
}

std::string_view SlotFace::State() const
{
    if (Has(SlotSelected)) return "chosen";
    if (Has(SlotUnusable)) return "unwearable";
    if (Has(SlotForSale)) return "marked";
    if (Has(SlotDisabled)) return "locked";
    return Content ? "filled" : "";
}

void SlotFace::Draw(Painter& painter)
{
    if (_isCovered) return;
    _frame.Select("slot", State());
    _frame.Draw(painter, Area());
    if (Content)
        DrawContent(painter);
    else if (Shape)
    {
        constexpr float HalfSize = 18;
        const Rect area{Area().Centre() - HalfSize, Area().Centre() + HalfSize};
        painter.Icon(*Shape, area, Theme::Tint("ghost"), /*flat=*/true);
    }
    if (Has(SlotActive)) // pulsates
    {
        const float alpha = 0.65f + 0.35f * float(std::sin(Clock::Time() * 2.5));
        painter.Frame(Theme::Frame("slot.active"), Area(), alpha);
    }
    if (Flags) DrawSigns(painter);
}

void SlotFace::DrawContent(Painter& painter) const
{
    constexpr float Margin = 1, ClipMargin = 2;
    const Rect area = Area();
    const glm::vec2 contentSize = ContentSize.x > 0 ? ContentSize : area.Size();
    const glm::vec2 maxSize = contentSize - 2 * Margin, pictureSize = Content->PixelSize();
    const glm::vec2 halfSize = pictureSize * std::min(maxSize.x / pictureSize.x, maxSize.y / pictureSize.y) * 0.5f;
    const bool isTallerThanSlot = contentSize.y > area.Size().y;
    glm::vec2 centre = area.Centre();
    if (isTallerThanSlot) centre.y = area.max.y - contentSize.y * 0.5f + ContentOffset;
    const Rect pictureArea{centre - halfSize, centre + halfSize};
    if (isTallerThanSlot) painter.PushClip({area.min + ClipMargin, area.max - ClipMargin});
    if (Has(SlotNotFound))
    {
        Platform::Tint grey = Theme::Tint("mist");
        grey.top.a = grey.bottom.a = 89; // 35 %
        painter.Icon(*Content, pictureArea, grey, /*flat=*/true);
    }
    else
    {
        Colour tint = Tint;
        if (Has(SlotDisabled))
        {
            tint = tint * DisabledTint;
            tint.a = 102; // 40 %
        }
        painter.Image(*Content, pictureArea, tint);
    }
    if (isTallerThanSlot) painter.PopClip();
}

void SlotFace::DrawSigns(Painter& painter) const
{
    constexpr float Margin = 4, Size = 22, IconSize = 15;
    constexpr float Distance = 18; // from one sign to the next: they overlap a little, so that three fit
    glm::vec2 corner{Area().min.x + Margin, Area().max.y - Margin};
    for (size_t i = 0; i < std::size(Signs); ++i)
    {
        if (!Has(Signs[i].flag)) continue;
        const LoadedSign& sign = LoadSign(i);
        const Rect signArea{{corner.x, corner.y - Size}, {corner.x + Size, corner.y}};
        const Rect iconArea{signArea.Centre() - IconSize / 2, signArea.Centre() + IconSize / 2};
        painter.Frame(*sign.frame, signArea);
        if (sign.icon) painter.Icon(*sign.icon, iconArea, sign.frame->icon, /*flat=*/true);
        corner.x += Distance;
    }
}

void SlotFace::Resize(glm::vec2 size)
{
    const glm::vec2 corner{GetRectangle().OffsetMin().x, GetRectangle().OffsetMax().y};
    GetRectangle().SetOffsets({corner.x, corner.y - size.y}, {corner.x + size.x, corner.y});
    ContentSize = size;
}

std::string SkillGradeText(int32_t grade, int32_t level)
{
    if (level < 1) return "";
    switch (grade)
    {
    case SKILL_NORMAL: return fmt::to_string(level);
    case SKILL_MASTER: return fmt::format("M{}", level);
    case SKILL_GRAND_MASTER: return fmt::format("G{}", level);
    case SKILL_PERFECT_MASTER: return "P";
    default: return "";
    }
}
}
