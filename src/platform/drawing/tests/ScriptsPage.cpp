#include "drawing/tests/ScriptsPage.h"
#include "assets/OwnFile.h"
#include "drawing/Picture.h"
#include "drawing/PictureFile.h"
#include "drawing/Theme.h"
#include "text/TextLayout.h"

namespace Platform::Testing
{
namespace
{
// Draws at positions from the upper left corner, y down.
struct Page
{
    Painter& painter;

    static Rect At(float x, float y, float w, float h) { return {{x, 720 - y - h}, {x + w, 720 - y}}; }
    void Frame(const char* name, float x, float y, float w, float h) const
    {
        painter.Frame(Theme::Frame(name), At(x, y, w, h));
    }
    void Text(const std::string& text, const TextStyle& style, float x, float y, float w, float h,
              TextAlign align = TextAlign::Left) const
    {
        TextLayout layout;
        layout.Set(text, style, {.width = w, .align = align});
        painter.Text(layout, {x, 720 - y - (h - layout.Size().y) / 2}, style.colour);
    }
    void Button(const std::string& text, const char* frame, float x, float y) const
    {
        TextStyle style = Theme::TextStyle("strong");
        style.colour = Theme::Frame(frame).label;
        style.shadow = Theme::Frame(frame).labelShadow;
        Frame(frame, x, y, 254, 56);
        Text(text, style, x, y, 254, 56, TextAlign::Centre);
    }
};
}

void DrawScriptsPage(Painter& painter)
{
    const Page p{painter};
    static const Picture potion = Picture::Whole(ReadPicture(*LoadOwnFile("icons/health-potion.png")));
    const struct
    {
        float x, y;
        const char *title, *question, *no, *yes;
    } rows[] = {{28, 28, "Gegenstand fallen lassen",
                 "Möchtest du <b><color=#F4DFA9>Roter Heiltrank</color></b> wirklich hier auf den Boden fallen lassen?",
                 "Abbrechen", "Fallen lassen"},
                {652, 28, "Απόρριψη αντικειμένου",
                 "Θέλεις πραγματικά να πετάξεις το <b><color=#F4DFA9>Κόκκινο φίλτρο</color></b>;", "Ακύρωση",
                 "Εντάξει"},
                {28, 376, "Выбросить предмет",
                 "Вы действительно хотите выбросить <b><color=#F4DFA9>Красное зелье</color></b>?", "Отмена", "Хорошо"},
                {652, 376, "إسقاط العنصر", "هل تريد حقًا إسقاط <b><color=#F4DFA9>الجرعة الحمراء</color></b>؟", "إلغاء",
                 "موافق"}};
    for (const auto& row : rows)
    {
        const bool mirrored = row.x > 600 && row.y > 300;
        const auto x = [&](float from, float w) { return row.x + (mirrored ? 600 - from - w : from); };
        p.Frame("window", row.x, row.y, 600, 316);
        p.Text(row.title, Theme::TextStyle("title"), row.x, row.y + 2, 600, 68, TextAlign::Centre);
        p.Frame("vane", row.x + 26, row.y + 63, 548, 12);
        p.Frame("slot.filled", x(38, 64), row.y + 130, 64, 64);
        painter.Icon(potion, Page::At(x(47, 46), row.y + 139, 46, 46), Theme::Tint("ruby"));
        p.Text("48", Theme::TextStyle("count"), x(38, 58), row.y + 171, 58, 20, TextAlign::Right);
        p.Text(row.question, Theme::TextStyle("question"), x(122, 440), row.y + 94, 440, 136);
        p.Button(row.no, "button", x(38, 254), row.y + 230);
        p.Button(row.yes, "button.primary", x(308, 254), row.y + 230);
    }
}
}
