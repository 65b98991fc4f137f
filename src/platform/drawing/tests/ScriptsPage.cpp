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

    static constexpr float Height = 720;
    static Rect Area(float x, float y, float w, float h) { return {{x, Height - y - h}, {x + w, Height - y}}; }
    void Frame(const char* name, float x, float y, float w, float h) const
    {
        painter.Frame(Theme::Frame(name), Area(x, y, w, h));
    }
    void Text(const std::string& text, const TextStyle& style, float x, float y, float w, float h,
              TextAlign align = TextAlign::Left) const
    {
        TextLayout layout;
        layout.Set(text, style, {.width = w, .align = align});
        painter.Text(layout, {x, Height - y - (h - layout.Size().y) / 2}, style.colour);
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
    } dialogs[] = {
        {28, 28, "Gegenstand fallen lassen",
         "Möchtest du <b><color=#F4DFA9>Roter Heiltrank</color></b> wirklich hier auf den Boden fallen lassen?",
         "Abbrechen", "Fallen lassen"},
        {652, 28, "Απόρριψη αντικειμένου",
         "Θέλεις πραγματικά να πετάξεις το <b><color=#F4DFA9>Κόκκινο φίλτρο</color></b>;", "Ακύρωση", "Εντάξει"},
        {28, 376, "Выбросить предмет", "Вы действительно хотите выбросить <b><color=#F4DFA9>Красное зелье</color></b>?",
         "Отмена", "Хорошо"},
        {652, 376, "إسقاط العنصر", "هل تريد حقًا إسقاط <b><color=#F4DFA9>الجرعة الحمراء</color></b>؟", "إلغاء",
         "موافق"}};
    for (const auto& dialog : dialogs)
    {
        const bool isArabic = &dialog == &dialogs[3]; // reads from right to left, so everything changes sides
        constexpr float Width = 600;
        const auto x = [&](float left, float width) { return dialog.x + (isArabic ? Width - left - width : left); };
        p.Frame("window", dialog.x, dialog.y, Width, 316);
        p.Text(dialog.title, Theme::TextStyle("title"), dialog.x, dialog.y + 2, Width, 68, TextAlign::Centre);
        p.Frame("vane", dialog.x + 26, dialog.y + 63, 548, 12);
        p.Frame("slot.filled", x(38, 64), dialog.y + 130, 64, 64);
        painter.Icon(potion, Page::Area(x(47, 46), dialog.y + 139, 46, 46), Theme::Tint("ruby"));
        p.Text("48", Theme::TextStyle("count"), x(38, 58), dialog.y + 171, 58, 20, TextAlign::Right);
        p.Text(dialog.question, Theme::TextStyle("question"), x(122, 440), dialog.y + 94, 440, 136);
        p.Button(dialog.no, "button", x(38, 254), dialog.y + 230);
        p.Button(dialog.yes, "button.primary", x(308, 254), dialog.y + 230);
    }
}
}
