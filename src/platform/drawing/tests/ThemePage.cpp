#include "drawing/tests/ThemePage.h"
#include "assets/OwnFile.h"
#include "drawing/PictureFile.h"
#include <map>

namespace Platform::Testing
{
void Page::Icon(const std::string& name, const Tint& tint, float x, float y, float side, bool flat) const
{
    static std::map<std::string, Picture> read;
    Picture& picture = read[name];
    if (!picture.texture) picture = Picture::Whole(ReadPicture(*LoadOwnFile("icons/" + name + ".png")));
    painter.Icon(picture, At(x, y, side, side), tint, flat);
}

namespace
{
void Caption(const Page& p, const char* text, float x, float y, float w) { p.Text(text, "tiny", x, y, w, 20, TextAlign::Centre, "mist"); }
void Head(const Page& p, const char* text, float x, float y) { p.Text(text, "tiny.strong", x, y, 400, 20, TextAlign::Left, "brass.light"); }

float Sign(const Page& p, const char* text, const char* frame, float x, float middle, float high, float side)
{
    TextLayout layout;
    layout.Set(text, Theme::TextStyle("tiny.strong"));
    const float w = std::max(24.0f, layout.Size().x + side * 2);
    p.Frame(frame, x, middle - high / 2, w, high);
    p.painter.Text(layout, {x + (w - layout.Size().x) / 2, p.size.y - middle + 10}, Theme::Frame(frame).label);
    return w;
}

void Buttons(const Page& p)
{
    Head(p, "Buttons", 20, 12);
    const struct
    {
        const char *text, *frame, *caption;
    } rows[] = {{"Trade", "button", "normal"},           {"Trade", "button.pressed", "pressed"},          {"Trade", "button.disabled", "disabled"},
                {"Accept", "button.primary", "primary"}, {"Accept", "button.primary.pressed", "pressed"}, {"Delete", "button.danger", "danger"}};
    for (int i = 0; i < 6; ++i)
    {
        const float x = 20 + 136.0f * float(i % 3), y = 36 + 86.0f * float(i / 3);
        p.Button(rows[i].text, rows[i].frame, x, y, 124);
        Caption(p, rows[i].caption, x, y + 56, 124);
    }
    Head(p, "Toggle", 20, 220);
    const char* toggles[] = {"toggle", "toggle.chosen", "toggle.chosen.disabled"};
    const char* captions[] = {"off", "on", "disabled"};
    for (int i = 0; i < 3; ++i)
    {
        const float x = 23 + 122.0f * float(i);
        p.Frame(toggles[i], x, 250, 84, 44);
        p.Icon(i ? "check" : "minus", Theme::Frame(toggles[i]).icon, x + (i ? 14 : 49), 262, 20, true);
        Caption(p, captions[i], x - 3, 300, 90);
    }
}

void Tabs(const Page& p)
{
    Head(p, "Tabs", 20, 332);
    const struct
    {
        const char *text, *frame, *icon, *caption;
        float x, w;
    } rows[] = {{"Worn", "tab.chosen", "chest-armor", "chosen", 20, 126},
                {"Quests", "tab", "scroll-unfurled", "normal", 154, 134},
                {"Guild", "tab.disabled", "knight-banner", "disabled", 296, 126}};
    for (const auto& row : rows)
    {
        p.Frame(row.frame, row.x, 356, row.w, 56);
        const FrameStyle& frame = Theme::Frame(row.frame);
        TextLayout text;
        text.Set(row.text, Theme::TextStyle("strong"));
        const float x = row.x + (row.w - text.Size().x - 36) / 2;
        p.Icon(row.icon, frame.icon, x, 371, 26);
        p.painter.Text(text, {x + 36, p.size.y - 371}, frame.label);
        Caption(p, row.caption, row.x, 412, row.w);
    }
    Head(p, "Slider, scroll bar", 20, 444);
    const auto slider = [&](float x, float w, float share, const char* rail, const char* fill, const char* knob) {
        p.Frame(rail, x, 468, w, 56);
        p.Frame(fill, x, 468, w * share, 56);
        p.Frame(knob, x + w * share - 18, 478, 36, 36);
    };
    slider(20, 160, 0.62f, "slider", "slider.fill", "slider.knob");
    slider(204, 130, 0.3f, "slider.disabled", "slider.fill.disabled", "slider.knob.disabled");
    Caption(p, "normal", 20, 524, 160);
    Caption(p, "disabled", 204, 524, 130);
    p.Frame("scroll", 368, 468, 8, 76);
    p.Frame("scroll.knob", 368, 476, 8, 30);
}

void SmallThings(const Page& p)
{
    Head(p, "Badges, load, affects, quick slots", 20, 566);
    float x = 20;
    const auto sign = [&](const char* text, const char* frame, float high, float side) { x += Sign(p, text, frame, x, 612, high, side) + 10; };
    sign("3", "badge", 24, 9);
    sign("99+", "badge", 24, 9);
    sign("NEW", "label.new", 26, 10);
    sign("VIP", "label.vip", 26, 10);
    sign("Lv. 62", "label.plain", 26, 10);
    const char* pips[] = {"pip.good", "pip.warn", "pip.bad"};
    for (int i = 0; i < 3; ++i)
        for (int k = 0; k < 3; ++k)
            p.Frame(k <= i ? pips[i] : "pip", 20 + 58.0f * float(i) + 15.0f * float(k), 678 - 14 - 6.0f * float(k), 11, 14 + 6.0f * float(k));
    p.Frame("affect", 194, 647, 38, 38);
    p.Icon("checked-shield", "sapphire", 199.5f, 652.5f, 27);
    p.Frame("affect.bad", 244, 647, 38, 38);
    p.Icon("poison-bottle", "emerald", 249.5f, 652.5f, 27);
    p.Icon("down", "bad", 269, 672, 16);
    p.Frame("round", 294, 636, 60, 60);
    p.Icon("sword-slice", "steel", 305, 647, 38);
    p.Frame("round", 366, 636, 60, 60);
    p.Icon("fire-dash", "brass", 377, 647, 38);
    p.Frame("round.cooling", 372, 642, 48, 48);
    TextStyle cooling = Theme::TextStyle("count");
    cooling.size = 22;
    TextLayout four;
    four.Set("4", cooling, {.width = 60, .align = TextAlign::Centre});
    p.painter.Text(four, {366, p.size.y - 653}, Theme::Colour("bone"));
}

void Inputs(const Page& p)
{
    Head(p, "Input", 452, 12);
    p.Frame("input", 452, 36, 380, 56);
    p.Text("Name", "text", 469, 36, 300, 56, TextAlign::Left, "ash");
    p.Frame("input.focused", 452, 100, 380, 56);
    p.Text("Ilve", "text", 469, 100, 300, 56);
    p.Frame("caret", 504, 115, 2, 26);
    p.Frame("input.error", 452, 164, 380, 56);
    p.Text("Il", "text", 469, 164, 300, 56);
    p.Icon("excl", "bad", 699, 180, 24);
    p.Text("Too short", "small", 715, 164, 100, 56, TextAlign::Right, "bad");
    Head(p, "Drop-down, closed and open", 452, 232);
    p.Frame("button", 452, 256, 380, 56);
    p.Text("Half", "strong", 475, 256, 300, 56, TextAlign::Left, "bone", {0, 0, 0, 153});
    p.Icon("up", "mist", 791, 275, 18, true);
    p.Frame("list", 452, 318, 380, 126);
    p.Text("Full", "strong", 478, 325, 300, 56);
    p.Frame("tab.chosen", 459, 381, 366, 56);
    p.Text("Half", "strong", 478, 381, 300, 56, TextAlign::Left, "brass.light");
    p.Icon("check", "brass", 784, 398, 22);
    Head(p, "List rows", 452, 458);
    p.Frame("row", 452, 482, 380, 64);
    p.Text("Amberfall", "text", 469, 482, 300, 64);
    Sign(p, "NEW", "label.new", 758, 514, 26, 10);
    p.Frame("row.chosen", 452, 552, 380, 64);
    p.Text("Ravenmoor", "strong", 469, 552, 300, 64, TextAlign::Left, "brass.light");
    p.Icon("check", "brass", 793, 573, 22);
    p.Frame("row.disabled", 452, 622, 380, 64);
    p.Text("Old Harbour", "text", 469, 622, 300, 64, TextAlign::Left, "ash");
    p.Icon("ban", "ash", 791, 642, 24, true);
}

void Slots(const Page& p)
{
    Head(p, "Slots", 856, 12);
    const struct
    {
        const char *frame, *icon, *tint, *sign, *signIcon, *caption;
    } rows[] = {{"slot", nullptr, "", nullptr, "", "empty"},
                {"slot.filled", "health-potion", "ruby", nullptr, "", "filled"},
                {"slot.chosen", "broadsword", "steel", nullptr, "", "selected"},
                {"slot.filled", "visored-helm", "iron", "sign.better", "better", "better"},
                {"slot.unwearable", "wizard-staff", "violet", "sign.unwearable", "ban", "not wearable"},
                {"slot.locked", "ring", "ghost", "sign.locked", "padlock", "locked"},
                {"slot.marked", "leather-boot", "leather", "sign.sell", "two-coins", "to sell"},
                {"slot.filled", "spell-book", "violet", "sign.new", "gem", "new"}};
    for (int i = 0; i < 8; ++i)
    {
        const float x = 869 + 104.0f * float(i % 4), y = 36 + 92.0f * float(i / 4);
        const auto& row = rows[i];
        p.Frame(row.frame, x, y, 64, 64);
        if (row.icon) p.Icon(row.icon, row.tint, x + 9, y + 9, 46);
        if (i == 1) p.Text("48", "count", x, y + 41, 58, 20, TextAlign::Right);
        if (row.sign)
        {
            p.Frame(row.sign, x + 4, y + 4, 22, 22);
            p.Icon(row.signIcon, Theme::Frame(row.sign).icon, x + 7.5f, y + 7.5f, 15, true);
        }
        Caption(p, row.caption, x - 13, y + 64, 90);
    }
    Head(p, "Progress", 856, 238);
    const struct
    {
        const char* kind;
        float share;
        const char* behind;
        float upTo;
        const char* text;
    } bars[] = {{"bar.hp", 74, "bar.pending", 88, "74%"},
                {"bar.hp", 46, "bar.lost", 64, "46%"},
                {"bar.sp", 58, "bar.pending", 70, "350 / 600"},
                {"bar.stamina", 91, nullptr, 0, ""},
                {"bar.experience", 36, nullptr, 0, "36%"}};
    for (int i = 0; i < 5; ++i)
    {
        const float y = 262 + 32.0f * float(i);
        p.Frame("bar", 856, y, 404, 22);
        if (bars[i].behind) p.Frame(bars[i].behind, 857, y + 1, 4.02f * bars[i].upTo, 20);
        p.Frame(bars[i].kind, 857, y + 1, 4.02f * bars[i].share, 20);
        p.Text(bars[i].text, "count", 856, y, 404, 22, TextAlign::Centre);
    }
}

void Tooltip(const Page& p)
{
    Head(p, "Tooltip", 856, 438);
    p.Frame("window.plain", 856, 462, 404, 236);
    p.Frame("slot.filled", 876, 480, 64, 64);
    p.Icon("diamond-ring", "brass", 885, 489, 46);
    TextStyle heading = Theme::TextStyle("heading");
    TextLayout title;
    title.Set("Ring of Embers", heading);
    p.painter.Text(title, {954, p.size.y - 487}, Colour::Hex(0xF8D98E));
    p.Text("Ring", "tiny", 954, 517, 200, 20, TextAlign::Left, "mist");
    p.Frame("vane", 882, 551, 352, 12);
    p.Text("Required level: 70", "small", 878, 568, 300, 24, TextAlign::Left, "bad");
    p.Text("Vitality +8", "small", 878, 592, 300, 24, TextAlign::Left, "teal");
    p.Text("<b><color=#7CCFC6>Warrior</color></b> | Assassin", "small", 878, 624, 300, 24, TextAlign::Left, "ash");
    p.Text("Not tradable | Not sellable", "small", 878, 648, 300, 24, TextAlign::Left, "ash");
}
}

void DrawThemePage(const Page& p)
{
    p.Frame("screen", 0, 0, p.size.x, p.size.y);
    Buttons(p);
    Tabs(p);
    SmallThings(p);
    Inputs(p);
    Slots(p);
    Tooltip(p);
}

void DrawScriptsPage(const Page& p)
{
    const struct
    {
        float x, y;
        const char *title, *question, *no, *yes;
    } rows[] = {{28, 28, "Gegenstand fallen lassen", "Möchtest du <b><color=#F4DFA9>Roter Heiltrank</color></b> wirklich hier auf den Boden fallen lassen?",
                 "Abbrechen", "Fallen lassen"},
                {652, 28, "Απόρριψη αντικειμένου", "Θέλεις πραγματικά να πετάξεις το <b><color=#F4DFA9>Κόκκινο φίλτρο</color></b>;", "Ακύρωση", "Εντάξει"},
                {28, 376, "Выбросить предмет", "Вы действительно хотите выбросить <b><color=#F4DFA9>Красное зелье</color></b>?", "Отмена", "Хорошо"},
                {652, 376, "إسقاط العنصر", "هل تريد حقًا إسقاط <b><color=#F4DFA9>الجرعة الحمراء</color></b>؟", "إلغاء", "موافق"}};
    for (const auto& row : rows)
    {
        const bool mirrored = row.x > 600 && row.y > 300;
        const auto x = [&](float from, float w) { return row.x + (mirrored ? 600 - from - w : from); };
        p.Frame("window", row.x, row.y, 600, 316);
        p.Text(row.title, "title", row.x, row.y + 2, 600, 68, TextAlign::Centre);
        p.Frame("vane", row.x + 26, row.y + 63, 548, 12);
        p.Frame("slot.filled", x(38, 64), row.y + 130, 64, 64);
        p.Icon("health-potion", "ruby", x(47, 46), row.y + 139, 46);
        p.Text("48", "count", x(38, 58), row.y + 171, 58, 20, TextAlign::Right);
        p.Text(row.question, "question", x(122, 440), row.y + 94, 440, 136);
        p.Button(row.no, "button", x(38, 254), row.y + 230, 254);
        p.Button(row.yes, "button.primary", x(308, 254), row.y + 230, 254);
    }
}
}
