#pragma once
#include "core/Namespaces.h"
#include "log/Log.h"
#include <fmt/format.h>

namespace VuriZaz
{
// Messages name the operation: `Log::Error("GameSafeBox.SetItemData(slotIndex={}) - Strange slot index", slot)`. Any
// thread.
class Log
{
public:
    static constexpr std::string_view InfoPrefix = "<b><color=cyan>[Info]</color></b> ";
    static constexpr std::string_view WarningPrefix = "<b><color=yellow>[Warning]</color></b> ";
    static constexpr std::string_view ErrorPrefix = "<b><color=red>[Error]</color></b> ";

    static void Error(std::string_view text) noexcept; // written unchanged, even braces
    template<class First, class... Rest>
    static void Error(fmt::format_string<First, Rest...> text, First&& first, Rest&&... rest)
    {
        Error(fmt::format(text, std::forward<First>(first), std::forward<Rest>(rest)...));
    }

    // These write nothing. They mark messages that may be worth logging one day.
    static void Info(std::string_view, const auto&...) {}
    static void Warning(std::string_view, const auto&...) {}
};
}

namespace GameMain
{
using VuriZaz::Log; // instead of Platform::Log
}
