#include "filelib/TextFileLoader.h"
#include "filelib/TextLexer.h"
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <random>

using namespace VuriZaz;
using namespace VuriZaz::TextScript;

namespace
{
// Returns a tree as text: [1, 'text'] for arrays, <...> for lists, {Key: ..., Key: ...} for groups.
std::string Print(const Value& value)
{
    if (value.Type() == ValueType::Constant) return fmt::format("{}", *value.ConstantValue());
    if (value.Type() == ValueType::String) return "'" + *value.StringValue() + "'";
    std::string text;
    const auto add = [&text](const std::string& part) { text += (text.empty() ? "" : ", ") + part; };
    if (const Dictionary* group = value.DictionaryValue())
    {
        for (const auto& [key, inner] : *group)
            add(key + ": " + Print(inner));
        return "{" + text + "}";
    }
    for (const Value& inner : *value.ArrayValue())
        add(Print(inner));
    return value.Type() == ValueType::List ? "<" + text + ">" : "[" + text + "]";
}

// Returns the tree of a script as text, or the error.
std::string Read(std::string_view script)
{
    try
    {
        return Print(Parse(script));
    }
    catch (const LexerException& fault)
    {
        return std::string("lexer: ") + fault.what();
    }
    catch (const ParserException& fault)
    {
        return std::string("parser: ") + fault.what();
    }
}
}

// Lines with "ScriptType" are ignored. A comment goes from "#" to "#--#" or the end of the line, and digits with a "d"
// after them are a text.
TEST(TextScripts, ParserBuildsTree)
{
    const std::string script = R"(  ScriptType   MotionEventData
  Duration 1.25      #seconds #--#
  MotionFile "idle_01.msa"
  FrameCount 0030d
  Group Event00
  {
      Kind 2
      Position 10 -20 35.5
  }
  Group Event00
  {
      Kind 3
  }
  List Steps
  {
      0.0 "step.wav"
      0.5 "swing.wav"
  }
)";
    const std::string tree =
        "{Duration: [1.25], MotionFile: ['idle_01.msa'], FrameCount: ['0030'], "
        "Event00: [{Kind: [2], Position: [10, -20, 35.5]}, {Kind: [3]}], Steps: <[0, 'step.wav'], [0.5, 'swing.wav']>}";
    EXPECT_EQ(Read(script), tree);

    const Value root = Parse(script);
    const Dictionary& keys = *root.DictionaryValue();
    EXPECT_EQ(*keys.Find("motionfile")->StringValue(), "idle_01.msa");
    EXPECT_EQ(keys.Find("Duration")->ConstantValue(), 1.25f);
    EXPECT_EQ(keys.Find("Duration")->StringValue(), nullptr);
    EXPECT_FALSE(keys.Find("Event00")->ArrayValue()->front().DictionaryValue()->Find("Position")->ConstantValue());
    EXPECT_EQ(keys.Find("Position"), nullptr);
}

TEST(TextScripts, ParserFollowsLegacyRules)
{
    const struct
    {
        const char *script, *result;
    } rows[] = {
        {"\n \t\nScriptType x\na <<< b", "{}"}, // lines with "<<<" are ignored, too
        {"Name\u00A01 2 #note", "{Name: [1, 2]}"},
        {"Name 1 #a#--# 2", "{Name: [1, 2]}"},
        {"Name 1 #--# 2\nB 3", "{Name: [1], B: [3]}"}, // the end needs a "#" of its own
        {"Name \"a b\" \"\"", "{Name: ['a b', '']}"},
        {"Name \"a\"12d +.5 -3", "{Name: ['a', '12', 0.5, -3]}"},
        {"List L\n{\n1 2 }\nB 1", "{L: <[1, 2]>, B: [1]}"},
        {"List L\n{\n1\n#only a comment\n\n2\n}", "{L: <[1], [2]>}"},
        {"Group A\r\n{\rX 1\n}\nGroup A\n\n{\n}\nGroup A\n{\n}", "{A: [{X: [1]}, {}, {}]}"},
        {"Key\nGroup Key\n{\nB 1\n}", "{Key: [{B: [1]}]}"}, // a statement without values may become a list of groups
        {"Group A\n{\nB 1 }\nC 2", "{A: {B: [1]}, C: [2]}"},
        {"Grouping\n{\n}", "{ing: {}}"},         // keywords needn't be whole words
        {"a{b 1\n{\nC 2", "{a{b: [1], C: [2]}"}, // a brace without a header is ignored
        {"A\u00A01\nB 1e3d", "parser: a name is not expected here (Line: 2)"},
        {"A 99999999999999999999999999999999999999999 -0.00000000000000000000000000000000000000000000000001",
         "{A: [inf, -0]}"},
        {"\xEF\xBB\xBF"
         "A \"\xFF\"",
         "{A: ['\xEF\xBF\xBD']}"},

        {"\n\n}", "lexer: '}' unexpected (Line: 3)"},
        {"A 1\rB 2\r\r\nC \"x", "lexer: expected \", found eol (Line: 4)"},
        {"A 1\r\nB \"x", "lexer: expected \", found eol (Line: 2)"},
        {"Groups 1", "parser: expected {, got Constant (Line: 1)"},
        {"A 1\nGroup 5\n{\n}", "parser: expected identifier, got Constant (Line: 2)"},
        {"Group A\n{ B 1\n}", "parser: expected EOL got Identifier (Line: 1)"},
        {"5", "parser: syntax error (Line: 1)"},
        {"\"a\"", "parser: syntax error (Line: 1)"},
        {"A Group B\n{\n}", "parser: Group is not expected here (Line: 1)"},
        {"List A\n{\nList B\n{\n}\n}", "parser: List is not expected here (Line: 1)"},
        {"A 1\nGroup A\n{\n}", "parser: identifier already declared as non-group (Line: 2)"},
        {"radius 1\nRadius 2", "parser: \"Radius\" is there already (Line: 2)"},
        {"A 12.5d", "parser: a name is not expected here (Line: 1)"},
        {"A d", "parser: a name is not expected here (Line: 1)"},
        {"Group A", "parser: the file ends too early (Line: 1)"},
        {"A 1 {\n}\n#fine\n{\n}", "parser: '}' unexpected (Line: 5)"}, // the first brace closed the global group
    };
    for (const auto& [script, result] : rows)
    {
        EXPECT_EQ(Read(script), result) << script;
    }
}

TEST(TextScripts, LargeGroupsFindTheirKeys)
{
    std::string script;
    for (int i = 0; i < 1000; i++)
        script += fmt::format("Key{} {}\n", i, i);
    const Value root = Parse(script);
    for (int i = 0; i < 1000; i++)
        ASSERT_EQ(root.DictionaryValue()->Find(fmt::format("KEY{}", i))->ConstantValue(), float(i));
    EXPECT_EQ(root.DictionaryValue()->Find("Key1000"), nullptr);
    EXPECT_THROW(Parse(script + "kEY999 1"), ParserException);
}

// Random input gives either a tree or an exception.
TEST(TextScripts, ParserSurvivesRandomInput)
{
    const std::string parts[] = {"Group", "List",         "A",          "b",    "{", "}",    "\n", "\n",    " ",
                                 " ",     "\"",           "#",          "#--#", "1", "-2.5", "3d", "\"t\"", "\xE2\x80",
                                 "\\",    "Group A\n{\n", "List B\n{\n"};
    std::mt19937 random(1);
    int trees = 0;
    for (int i = 0; i < 20'000; i++)
    {
        std::string script;
        for (size_t count = random() % 30; count > 0; count--)
            script += parts[random() % std::size(parts)];
        trees += Read(script).starts_with("{");
    }
    EXPECT_GT(trees, 1000) << "many of the scripts should be valid";
    EXPECT_LT(trees, 19'000) << "and many should not";

    std::string nested;
    for (int i = 0; i < 100'000; i++)
        nested += "Group A\n{\n";
    EXPECT_TRUE(Read(nested).starts_with("parser: too many"));
}
