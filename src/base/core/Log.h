#pragma once
#include "core/Names.h"
#include "log/Log.h"
#include <fmt/format.h>

namespace VuriZaz
{
// Name the operation: `Log::Error("GameSafeBox.SetItemData(slotIndex={}) - Strange slot index", slot)`. Any thread.
class Log
{
public:
    static constexpr std::string_view InfoPrefix = "<b><color=cyan>[Info]</color></b> ";
    static constexpr std::string_view WarningPrefix = "<b><color=yellow>[Warning]</color></b> ";
    static constexpr std::string_view ErrorPrefix = "<b><color=red>[Error]</color></b> ";

    static void Error(std::string_view text) noexcept; // as it is, braces too
    template<class First, class... Rest> static void Error(fmt::format_string<First, Rest...> text, First&& first, Rest&&... rest)
    { Error(fmt::format(text, std::forward<First>(first), std::forward<Rest>(rest)...)); }

    // Silent: they mark what is worth telling once somebody listens.
    static void Info(std::string_view, const auto&...) {}
    static void Warning(std::string_view, const auto&...) {}
};
}

namespace GameMain
{
using VuriZaz::Log; // not the machine's
}
