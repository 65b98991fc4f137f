#include "text/Encoding.h"
#include "text/SortingKey.h"
#include <gtest/gtest.h>

using namespace Platform;

TEST(Encodings, DamagedUtf8ReadsAsReplacementCharacters)
{
    const struct
    {
        const char* text;
        std::u32string points;
    } rows[] = {
        {"aé€😀", U"aé€😀"},
        {"\x80z", U"\xFFFDz"},
        {"\xC0\xAF", U"\xFFFD\xFFFD"},                     // overlong
        {"\xED\xA0\x80", U"\xFFFD\xFFFD\xFFFD"},           // half a surrogate pair
        {"\xF4\x90\x80\x80", U"\xFFFD\xFFFD\xFFFD\xFFFD"}, // beyond the last character
        {"\xE2\x82z", U"\xFFFDz"},                         // cut off
        {"\xF0\x9F\x98", U"\xFFFD"},
    };
    for (const auto& row : rows)
    {
        EXPECT_EQ(ToCodePoints(row.text), row.points) << row.text;
        EXPECT_EQ(Length(row.text), row.points.size());
        EXPECT_EQ(RepairUtf8(row.text), FromCodePoints(row.points));
    }
}

TEST(Encodings, ByteOrderMarkSelectsFileEncoding)
{
    const std::string text = "a€😀";
    EXPECT_EQ(ReadUnicode(text), text);
    EXPECT_EQ(ReadUnicode("\xEF\xBB\xBF" + text), text);
    // UTF-16 in both byte orders, and UTF-32.
    EXPECT_EQ(ReadUnicode(std::string("\xFF\xFE"
                                      "a\0\xAC\x20\x3D\xD8\x00\xDE",
                                      10)),
              text);
    EXPECT_EQ(ReadUnicode(std::string("\xFE\xFF\0a\x20\xAC\xD8\x3D\xDE\x00", 10)), text);
    EXPECT_EQ(ReadUnicode(std::string("\xFF\xFE\0\0"
                                      "a\0\0\0\xAC\x20\0\0\x00\xF6\x01\0",
                                      16)),
              text);
}

TEST(Encodings, SubstringCountsCodePoints)
{
    EXPECT_EQ(Substring("aé€😀z", 1, 3), "é€😀");
    EXPECT_EQ(Substring("aé€", 2), "€");
    EXPECT_EQ(Substring("aé€", 3), "");
    EXPECT_EQ(Substring("aé€", 9, 9), "");
}

TEST(Encodings, SingleByteEncodingsConvert)
{
    EXPECT_EQ(FromLatin1("\x80\xE9"), "\u0080é");
    EXPECT_EQ(ToLatin1("\u0080é"), "\x80\xE9");
    EXPECT_EQ(ToLatin1("ŁóđźŠǖẹ"), "L\xF3"
                                   "dzS\xFC"
                                   "e");
    EXPECT_EQ(ToLatin1("’Ω≠😀"), "'????");
    EXPECT_EQ(ToLatin1("„Ja‚ja’“… Quoi\u202F!"), "\"Ja'ja'\". Quoi !");
    EXPECT_EQ(ToLatin1("cœur, Œuf, ٤۲"), "coeur, Oeuf, 42");
    EXPECT_EQ(LostInLatin1("What? „Łódź“… cœur Ωmega\u202F: Ω😀"), "Ω😀");
    EXPECT_EQ(FromGreek("\xA4\xC1\xDC\xFE\xB7\xBC\xBD"), "€Αάώ·Ό½");
    EXPECT_EQ(FromTurkish("\xDDstanbul \xFE\xE7"), "İstanbul şç");
    EXPECT_EQ(FromCentralEuropean("\xA3\xF3\x64\x9F \x8A\xB9"), "Łódź \u008Aą"); // 0x8A, "Š", isn't converted
}

TEST(Encodings, CaseAndWhiteSpaceCoverAllLanguages)
{
    EXPECT_EQ(Lower("TITLE ÉŞΩЖ"), "title éşωж");
    EXPECT_EQ(Upper("title éşωж"), "TITLE ÉŞΩЖ");
    EXPECT_TRUE(EqualIgnoringCase("Éa", "éA"));
    EXPECT_FALSE(EqualIgnoringCase("ab", "abc"));
    EXPECT_EQ(Trim("\u00A0\t a b \u3000\n"), "a b");
    EXPECT_EQ(Trim(" \n"), "");
    EXPECT_TRUE(IsBlank(" \u2003\t"));
    EXPECT_FALSE(IsBlank("\u200B")); // the zero-width space is no white space in Unicode
}

TEST(Encodings, SortingKeysFollowAlphabet)
{
    const std::vector<std::string> names{"Błonia", "Brama",  "Händlerwiese", "Hauptmann", "Hilda", "Şifacı",
                                         "Tobben", "Tårnet", "Άλσος",        "Βιλμ",      "Ёлка",  "Жена"};
    EXPECT_TRUE(std::ranges::is_sorted(names, {}, SortingKey));
}

TEST(Encodings, WordAtFindsWordsOfAllLanguages)
{
    const struct
    {
        const char* text;
        size_t position;
        const char* word;
    } rows[] = {
        {"one two, three", 3, "one"},
        {"one two, three", 4, "two"},
        {"one two, three", 8, ""},
        {"one two", 7, "two"},
        {"Dans l'été d’or", 7, "l'été"},
        {"Dans l'été d’or", 12, "d’or"},
        {"the smiths' forge", 5, "smiths"},
        {"e\u0301te\u0301 24", 1, "e\u0301te\u0301"},
        {"Меч, щит и ёж", 6, "щит"},
        {"سَيْف حديد", 2, "سَيْف"},
        {"HP +25", 5, "25"},
        {"", 0, ""},
    };
    for (const auto& row : rows)
    {
        const auto [first, end] = WordAt(row.text, row.position);
        EXPECT_EQ(Substring(row.text, first, end - first), row.word) << row.text << " " << row.position;
    }
}

TEST(Encodings, ShapeArabicJoinsLetters)
{
    // Seen and meem join, then lam and alef become one letter; Latin and digits stay.
    const std::string plain = "سم لا a1", shaped = "\uFEB3\uFEE2 \uFEFB a1";
    EXPECT_EQ(ShapeArabic(plain), shaped);
    EXPECT_EQ(ShapeArabic(shaped), shaped);
    EXPECT_EQ(ShapeArabic(shaped + " سم"), shaped + " \uFEB3\uFEE2");
    EXPECT_EQ(ShapeArabic("plain"), "plain");
}
