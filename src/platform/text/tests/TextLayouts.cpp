#include "drawing/Painter.h"
#include "testing/Testing.h"
#include "text/Encoding.h"
#include "text/TextLayout.h"
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <random>
#include <set>

namespace Platform
{
namespace
{
TextLayout CreateLayout(std::string_view text, TextBox box = {})
{
    TextLayout layout;
    layout.Set(text, {}, box);
    return layout;
}
}

TEST(TextLayouts, LinesBreakInsideWordsOnlyIfTheyMust)
{
    const float word = CreateLayout("hello").Size().x;
    EXPECT_GT(word, 40);
    EXPECT_EQ(CreateLayout("").Size(), glm::vec2(0, 26)) << "one line";
    EXPECT_EQ(CreateLayout("a\n\nb").Size().y, 3 * 26);
    EXPECT_EQ(CreateLayout("hello hello hello", {.width = word * 2.5f}).LineCount(), 2);
    EXPECT_LE(CreateLayout("hello hello hello", {.width = word * 2.5f}).Size().x, word * 2.5f);
    EXPECT_EQ(CreateLayout("hello hello", {.width = word + 1}).Size().x, word) << "spaces at a line's end don't count";
    EXPECT_EQ(CreateLayout("hellohello", {.width = word + 1}).LineCount(), 2);
    EXPECT_EQ(CreateLayout("hello", {.width = 1}).LineCount(), 5);
    EXPECT_EQ(CreateLayout("hello hello", {.width = word, .wrap = false}).LineCount(), 1);
    EXPECT_EQ(CreateLayout("<size=40>x</size>\nx").Size().y, 2 * 26 + 26) << "twice the size needs twice the height";
    const float fiveWords = CreateLayout("hello hello hello hello hello").Size().x;
    EXPECT_LT(CreateLayout("hello hello hello hello hello a", {.width = fiveWords + 1}).Size().x, fiveWords)
        << "the first line leaves a word for the last one, so that \"a\" isn't alone";
}

TEST(TextLayouts, TooLongTextEndsInEllipsis)
{
    const float word = CreateLayout("hello").Size().x;
    const TextLayout truncated = CreateLayout("hello hello hello hello", {.width = word * 2.5f, .maxLines = 1});
    EXPECT_EQ(truncated.LineCount(), 1);
    EXPECT_LE(truncated.Size().x, word * 2.5f);
    EXPECT_LT(truncated.CharCount(), 14); // two and a half words; the whole text has 23
    EXPECT_EQ(CreateLayout("hello", {.width = word, .maxLines = 1}).CharCount(), 5);
    // The accent is a character of its own.
    EXPECT_EQ(CreateLayout("cafe\u0301\nb", {.width = 500, .maxLines = 1}).CharCount(), 6)
        << "the ellipsis should follow the whole first line";
}

TEST(TextLayouts, ArabicJoinsAndRunsRightToLeft)
{
    // Three equal letters: first, middle and last form.
    const TextLayout layout = CreateLayout("\u0628\u0628\u0628 12", {.width = 500});
    EXPECT_TRUE(layout.IsRightToLeft());
    EXPECT_EQ(layout.CaretBefore(0).min.x, 500);
    EXPECT_LT(layout.CaretBefore(2).min.x, layout.CaretBefore(1).min.x);
    std::vector<uint32_t> forms;
    for (const TextLayout::Glyph& glyph : layout.Glyphs())
        if (glyph.character < 3) forms.push_back(glyph.glyph);
    ASSERT_GE(forms.size(), 3u);
    EXPECT_NE(forms.front(), forms.back());
    EXPECT_LT(layout.CaretBefore(4).min.x, layout.CaretBefore(5).min.x) << "numbers read from left to right";
    const TextLayout brackets = CreateLayout("\u0628 x 20 (64)", {.width = 500});
    EXPECT_LT(brackets.CaretBefore(7).min.x, brackets.CaretBefore(10).min.x) << "brackets stay around their number";
    for (const std::string number : {"+4", "-15%", "(+10%)", "5%"})
    {
        const TextLayout signs = CreateLayout("\u0628 " + number, {.width = 500});
        const int bracket = number[0] == '('; // 1 = the number is one character further inside
        for (int i = 3 + bracket; i < signs.CharCount() - bracket; ++i)
            EXPECT_LT(signs.CaretBefore(i - 1).min.x, signs.CaretBefore(i).min.x) << number << " keeps its signs";
    }
}

TEST(TextLayouts, CaretFollowsTypedSpace)
{
    const TextLayout latin = CreateLayout("hello "), arabic = CreateLayout("\u0628\u0628 ", {.width = 500});
    EXPECT_GT(latin.CaretBefore(6).min.x, latin.CaretBefore(5).min.x);
    EXPECT_LT(arabic.CaretBefore(3).min.x, arabic.CaretBefore(2).min.x);
    EXPECT_LT(arabic.CaretBefore(2).min.x, arabic.CaretBefore(1).min.x);
    EXPECT_EQ(latin.Size(), CreateLayout("hello").Size());
}

TEST(TextLayouts, PressesFindLinksAndCaretPositions)
{
    const TextLayout layout = CreateLayout("go to <link=town>Ravenmoor</link> now");
    const float from = layout.CaretBefore(6).min.x, to = layout.CaretBefore(15).min.x;
    EXPECT_EQ(layout.LinkAt({from + 1, -10}), "town");
    EXPECT_EQ(layout.LinkAt({to + 1, -10}), "");
    EXPECT_EQ(layout.LinkAt({from + 1, -30}), ""); // below the only line
    EXPECT_EQ(layout.CaretIndexAt({from + 1, -10}), 6);
    EXPECT_EQ(layout.CaretIndexAt({9999, -10}), layout.CharCount());
    // The last word reads against its line's direction.
    const TextLayout arabic = CreateLayout("12 \u0628 hello"), latin = CreateLayout("hello \u0628\u0628");
    EXPECT_EQ(arabic.CaretIndexAt({-9999, -10}), arabic.CharCount());
    EXPECT_EQ(arabic.CaretIndexAt({9999, -10}), 0);
    EXPECT_EQ(latin.CaretIndexAt({9999, -10}), latin.CharCount());
}

TEST(TextLayouts, OnlySelectedCharactersAreDrawn)
{
    TextLayout layout = CreateLayout("abcdef");
    Painter painter;
    painter.Begin({100, 100});
    const auto countDrawn = [&] {
        painter.Begin({100, 100});
        painter.Text(layout, {0, 50});
        return painter.Vertices().size() / 4;
    };
    EXPECT_EQ(countDrawn(), 6u);
    layout.SetChars(1, 2);
    EXPECT_EQ(countDrawn(), 2u);
    layout.SetChars(0, 0);
    EXPECT_EQ(countDrawn(), 0u);
}

// Tags, special characters and invalid bytes in random order. The sanitizers find faults.
TEST(TextLayouts, AnyTextIsSafe)
{
    constexpr std::string_view Pieces[] = {"<",      ">",          "</",       "<color=",
                                           "<size=", "<link=x>",   "</link>",  "<b>",
                                           "</b>",   "<br>",       "\\n",      "\n",
                                           "&lt;",   "#ff0000>",   "red>",     "99999999999>",
                                           "-3>",    " ",          "word",     "\u0628\u0644\u0627",
                                           "\u05D0", "\u0301",     "\u200F",   "\u202E",
                                           "\u2066", "\xFF",       "\xE2\x82", "12.5",
                                           "\u03C9", "\U0001F600", "\uFFFD",   "(",
                                           ")",      "-"};
    std::mt19937 random(11);
    TextLayout layout;
    for (int i = 0; i < 3000; ++i)
    {
        std::string text;
        for (int k = int(random() % 40); k > 0; --k)
            text += Pieces[random() % std::size(Pieces)];
        layout.Set(text, {},
                   {.width = float(random() % 200),
                    .align = TextAlign(random() % 3),
                    .maxLines = int(random() % 4),
                    .rich = random() % 8 != 0});
        ASSERT_TRUE(std::isfinite(layout.Size().x)) << text;
        for (int c = 0; c <= layout.CharCount(); ++c)
            ASSERT_TRUE(std::isfinite(layout.CaretBefore(c).min.x)) << text;
        layout.CaretIndexAt({float(random() % 200), -float(random() % 100)});
        layout.LinkAt({float(random() % 200), -float(random() % 100)});
    }
}

TEST(TextLayouts, ZoomingTextUsesFewGlyphSizes)
{
    const TextLayout text = CreateLayout("W");
    std::set<int> sizes; // of its letter in the atlas
    float narrowest = 1e9f, widest = 0;
    for (int i = 0; i < 300; ++i)
    {
        Painter painter;
        painter.Begin({1280, 720});
        painter.SetTransform(glm::scale(glm::mat4(1), glm::vec3(1.5f - float(i) / 220, 1.5f - float(i) / 220, 1)), 1,
                             1.5f);
        painter.Text(text, {100, 100});
        const PaintVertex *low = &painter.Vertices()[0], *high = &painter.Vertices()[3];
        sizes.insert(high->at[0] - low->at[0]);
        widest = std::max(widest, high->position.x - low->position.x);
        narrowest = std::min(narrowest, high->position.x - low->position.x);
    }
    EXPECT_LE(sizes.size(), 8u); // from scale 1.5 to 0.14 in steps of the square root of 2
    EXPECT_GT(widest, 9 * narrowest);
}

TEST(TextLayouts, FontsHaveLettersOfAllLanguages)
{
    for (const std::string text :
         {"العربية: هل تريد حقًا إسقاط الجرعة؟ ٠١٢٣ پ گ ، ؛", "Příliš žluťoučký kůň úpěl ďábelské ódy",
          "„Zwölf Boxkämpfer“ jagen Viktor über die Straße – ẞ €", "Høj bly gom vandt fræk sexquiz på wc Å",
          "It's 100 % “done” … №7", "¿El pingüino Wenceslao? ¡Año, corazón!", "Dès Noël où un zéphyr haï, œuvre «çà»",
          "Ξεσκεπάζω την ψυχοφθόρα βδελυγμία ΰ ΐ Ώ ·", "Árvíztűrő tükörfúrógép ŐŰ",
          "Pranzo d'acqua fa volti sghembi, perché È", "Één ĳsberg, coöperatie",
          "Pchnąć w tę łódź jeża lub ośm skrzyń fig Ż", "À noite, vovô Kowalsky vê o ímã cair no pé do pinguim õ",
          "Muzicologă în bej, când țară și ștrengar Ș Ț ş ţ", "Съешь же ещё этих мягких французских булок, да Ё",
          "Pijamalı hasta yağız şoföre çabucak güvendi İ ı Ğ"})
        for (const Typeface face : {Typeface::Text, Typeface::Title})
        {
            TextLayout layout;
            // Letters as typed, and joined as localized texts have them.
            layout.Set(text + ShapeArabic(text), {.face = face});
            for (const TextLayout::Glyph& glyph : layout.Glyphs())
                EXPECT_NE(glyph.glyph, 0u) << text << " at " << glyph.character;
        }
}
}
