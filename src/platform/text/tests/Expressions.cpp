#include "text/Expression.h"
#include <cmath>
#include <gmock/gmock.h>

using namespace Platform;

namespace
{
// Evaluates a formula with k = 0.5 and lv = 7.
double Evaluate(std::string_view text)
{
    Expression formula(text);
    formula.Bind("K", 0.5);
    formula.Bind("lv", 7);
    return formula.Evaluate();
}
}

TEST(Expressions, FormulasGiveExpectedValues)
{
    const struct
    {
        const char* text;
        double value;
    } rows[] = {
        {"1 + 2 * 3 - 4 / 8", 6.5},
        {"-2 ^ 2", -4},
        {"2 ^ 3 ^ 2", 512},
        {"2 ^ -1", 0.5},
        {"7 % 4 + -7 % 4", 0},
        {"100000000000000000000 % 3", 1},
        {"999999999999999998 % 333333333333333333 = 333333333333333332", 1},
        {"-1 % 0.0000000000007 * 10000000000000 = -3", 1},
        {"0.0000000000000000001 % 100000000000000000000 = 0.0000000000000000001", 1},
        {"10 - 4 - 3", 3},
        {"(1 + 2) * .5", 1.5},
        {"0.1 + 0.2 = 0.3", 1},
        {"floor(2.3 * 100)", 230},
        {"1 / 3 * 3", 1},
        {"2 / 3", 0.666667},
        {"100 / (1 + lv / 30)", 81.081081},
        {"0.0000005 + 1", 1},
        {"0.0000015 + 1", 1.000002},
        {"1 <> 2 && 3 >= 3 || 1 / 0", 1},
        {"1 != 1 || false", 0},
        {"1 == true", 1},
        {"null = 0", 0}, // compares texts: "" and "0"
        {"null + 2", 2},
        {"'a' & 1.50 = \"a1.5\"", 1},
        {"1 & 2 + 3", 15},
        {"IF(lv > 5, 10, 1 / 0)", 10},
        {"case(lv < 5, 1, lv < 10, 2, 3)", 2},
        {"CASE(0, 1, 4)", 4},
        {"Switch(LV, 6, 60, 7, 70, 0)", 70},
        {"switch('x', 'y', 1) + 0", 0},
        {"min(3, 1, 2) + max(4)", 5},
        {"abs(-1.5) + ceil(1.1) + trunc(-1.9)", 2.5},
        {"round(2.5) + round(3.5)", 6},
        {"sqrt(2)", 1.414214},
        {"pow(1.1, 2)", 1.21},
        {"9 ^ k", 3},
        {"exp(1) - e", 0},
        {"log(e ^ 2)", 2},
        {"pi", 3.141593},
        {"200 * k + (lv * 0.03 + 2) * 3", 106.63},
        {"123456789012 * 100000", 12345678901200000},
        {"1 / 100000000 * 100000000", 1},
    };
    for (const auto& row : rows)
    {
        EXPECT_DOUBLE_EQ(Evaluate(row.text), row.value) << row.text;
    }
}

TEST(Expressions, VariablesKeepTheirSpelling)
{
    Expression formula("SkillPoint * 2 + iq + skillpoint + PI + max(iq, Ünit_1)");
    EXPECT_THAT(formula.Variables(), testing::ElementsAre("SkillPoint", "iq", "skillpoint", "Ünit_1"));
    formula.Bind("SkillPoint", 100);
    formula.Bind("IQ", 0);
    formula.Bind("skillpoint", 1); // replaces the 100
    formula.Bind("ünit_1", 0.3f);
    formula.Bind("other", 5);
    EXPECT_DOUBLE_EQ(formula.Evaluate(), 6.441593); // 1 * 2 + 0 + 1 + pi + 0.3
}

TEST(Expressions, InvalidFormulasThrow)
{
    for (const char* invalid :
         {"", "1 +", "(1", "1)", "1 2", "foo(1)", "abs(1, 2)", "if(1, 2)", "'a", "1.2.3", "$", "1 = = 1"})
    {
        EXPECT_THROW(Expression{invalid}, std::invalid_argument) << invalid;
        // The cache of parsed formulas must not accept it now.
        EXPECT_THROW(Expression{invalid}, std::invalid_argument) << invalid << ": second attempt";
    }
    // Deep nesting must not use up the stack.
    EXPECT_THROW(Expression(std::string(100'000, '(')), std::invalid_argument);
    EXPECT_THROW(Expression(std::string(100'000, '-')), std::invalid_argument);
    for (const char* text : {"x", "1 / 0", "1 % 0", "'a' + 1", "10 ^ 28", "10 ^ 999", "sqrt(-1)", "log(0)"})
    {
        EXPECT_THROW(Evaluate(text), std::domain_error) << text << " has no value";
    }
}
