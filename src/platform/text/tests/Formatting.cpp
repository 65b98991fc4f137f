#include "text/Format.h"
#include <cmath>
#include <gtest/gtest.h>

using namespace Platform;
using namespace std::chrono;

namespace
{
// Central European time in the first half of 2026, with its change to summer time.
struct CentralEuropeanClock : ClockSource
{
    Tick LocalOffset(UtcTime at) const override { return at < sys_days(2026y / March / 29) + 1h ? 1h : 2h; }
};

// Returns the local date and the fraction of its second, in units of 100 ns.
std::string ReadDate(std::string_view text)
{
    const auto date = ParseIso(text);
    return date ? Format("{0:yyyy-MM-dd HH:mm:ss} {1}", *date, (*date - floor<seconds>(*date)).count()) : "none";
}
}

TEST(Formatting, FormatWritesNumbers)
{
    const struct
    {
        const char* format;
        FormatArg value;
        const char* text;
    } rows[] = {
        {"", 12.0f, "12"},
        {"", 0.1f, "0.1"},
        {"", 1e20, "100000000000000000000"},
        {"F2", 1.005, "1.01"}, // as written, not as stored
        {"F2", -0.004, "0.00"},
        {"F0", 2.5, "3"},
        {"F1", 9.95f, "10.0"},
        {"F1", -0.25, "-0.3"},
        {"n1", 1234567.89, "1,234,567.9"},
        {"N0", 999.5, "1,000"},
        {"N", -1234, "-1,234.00"},
        {"D2", 5, "05"},
        {"D2", -5, "-05"},
        {"0", 0.4, "0"},
        {"00", 7, "07"},
        {"0.0", 3, "3.0"},
        {"00.00", 3.14159, "03.14"},
        {"#,##0", 1234567, "1,234,567"},
        {"#,##0", 0, "0"},
        {"#,##0", uint64_t(UINT64_MAX), "18,446,744,073,709,551,615"},
        {"0.##", 1.5, "1.5"},
        {"F2", "text", "text"},
        {"F2", NAN, "NaN"},
        {"unknown", 5, "5"},
    };
    for (const auto& row : rows)
    {
        EXPECT_EQ(Format("{0:" + std::string(row.format) + "}", row.value), row.text) << row.format;
    }
}

TEST(Formatting, FormatWritesDates)
{
    const LocalTime date = local_days(2026y / January / 2) + 3h + 4min + 5s;
    EXPECT_EQ(Format("{0:dd/MM/yyyy HH:mm:ss} {0:HH.mm, d-M-yy}", date), "02/01/2026 03:04:05 03.04, 2-1-26");
}

TEST(Formatting, UnfilledPlaceholdersStayAsWritten)
{
    EXPECT_EQ(Format("{1} and {0}, {0}", "a", 2), "2 and a, a");
    EXPECT_EQ(Format("{{0}} {0", 1), "{0} {0");
    EXPECT_EQ(Format("{1} {x} {} {-1} {99999999999999999999} } {", 1), "{1} {x} {} {-1} {99999999999999999999} } {");
    EXPECT_EQ(Format("{0}"), "{0}");
    EXPECT_EQ(Format("{0}", "{0}"), "{0}");
}

TEST(Formatting, ParseIsoReadsDates)
{
    CentralEuropeanClock clock;
    Clock::Use(clock);
    const char* const rows[][2] = {
        {"2026-01-02T03:04:05", "2026-01-02 03:04:05 0"},
        {"2026-01-02 03:04", "2026-01-02 03:04:00 0"},
        {"2026-01-02", "2026-01-02 00:00:00 0"},
        {"2026-01-02T03:04:05.1234567Z", "2026-01-02 04:04:05 1234567"},
        {"2026-07-01T00:30:00+05:30", "2026-06-30 21:00:00 0"},
        {"2026-07-01T23:30:00.5-0100", "2026-07-02 02:30:00 5000000"},
        {"2026-02-29", "none"},
        {"2026-01-02T24:00:00", "none"},
        {"2026-01-02T03:04:05x", "none"},
        {"2026-1-2", "none"},
        {"2026-01-02T", "none"},
        {"", "none"},
    };
    for (const auto& [text, date] : rows)
    {
        EXPECT_EQ(ReadDate(text), date) << text;
    }
    Clock::UseMachine();
}
