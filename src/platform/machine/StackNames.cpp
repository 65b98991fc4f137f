#include "machine/StackNames.h"
#include <cstdlib>
#include <cxxabi.h>
#include <dwarf.h>
#include <elfutils/libdw.h>
#include <elfutils/libdwfl.h>
#include <fmt/format.h>
#include <memory>
#include <unistd.h>

namespace Platform
{
namespace
{
std::string Demangle(const char* name)
{
    const std::unique_ptr<char, decltype(&std::free)> demangled(abi::__cxa_demangle(name, nullptr, nullptr, nullptr),
                                                                &std::free);
    return demangled ? demangled.get() : name;
}

std::string FormatLine(std::string_view function, const char* file, int64_t line)
{
    if (!file) return fmt::format("  {}\n", function);
    std::string_view path(file);
    const size_t sources = path.rfind("/src/");
    if (sources != path.npos) path.remove_prefix(sources + 1); // without the folders of the build machine
    return fmt::format("  {}  ({}:{})\n", function, path, line);
}

int64_t GetNumber(Dwarf_Die& die, unsigned name)
{
    Dwarf_Attribute attribute;
    Dwarf_Word value = 0;
    dwarf_formudata(dwarf_attr(&die, name, &attribute), &value);
    return int64_t(value);
}

// Returns the compilation unit, in the debug information, of the code at an address; null if there is none. `bias` is
// the difference between addresses in memory and in the debug information.
Dwarf_Die* FindUnit(Dwfl_Module* module, Dwarf_Addr address, Dwarf_Addr& bias)
{
    Dwarf_Die* unit = nullptr;
    while (module && (unit = dwfl_module_nextcu(module, unit, &bias)) && dwarf_haspc(unit, address - bias) != 1)
    {
    }
    return unit;
}

// Returns a line for the function at an address, after one line for each function that was inlined there.
std::string FrameLines(Dwfl* process, Dwarf_Addr address)
{
    Dwfl_Module* module = dwfl_addrmodule(process, address);
    const char* symbol = module ? dwfl_module_addrname(module, address) : nullptr;
    const std::string function = symbol ? Demangle(symbol) : fmt::format("{:#x}", address);
    Dwarf_Addr bias = 0;
    Dwarf_Die* unit = FindUnit(module, address, bias);
    Dwarf_Line* sourceLine = unit ? dwarf_getsrc_die(unit, address - bias) : nullptr;
    if (!sourceLine) return FormatLine(function, nullptr, 0);

    const char* file = dwarf_linesrc(sourceLine, nullptr, nullptr);
    int number = 0;
    dwarf_lineno(sourceLine, &number);
    int64_t line = number;

    // From the innermost inlined function outwards: each says where it was called, which is the line in the next one.
    std::string text;
    Dwarf_Files* files = nullptr;
    dwarf_getsrcfiles(unit, &files, nullptr);
    Dwarf_Die* scopes = nullptr;
    const int count = dwarf_getscopes(unit, address - bias, &scopes);
    for (int i = 0; i < count; ++i)
        if (dwarf_tag(&scopes[i]) == DW_TAG_inlined_subroutine)
        {
            const char* name = dwarf_diename(&scopes[i]);
            text += FormatLine(name ? name : "?", file, line);
            file = dwarf_filesrc(files, size_t(GetNumber(scopes[i], DW_AT_call_file)), nullptr, nullptr);
            line = GetNumber(scopes[i], DW_AT_call_line);
        }
    std::free(scopes);
    return text + FormatLine(function, file, line);
}
}

std::string StackNames(std::span<void* const> frames)
{
    static constexpr Dwfl_Callbacks Callbacks = {
        .find_elf = dwfl_linux_proc_find_elf,
        .find_debuginfo = [](auto...) { return -1; }, // only debug information in the files themselves
        .section_address = nullptr,
        .debuginfo_path = nullptr};
    const std::unique_ptr<Dwfl, decltype(&dwfl_end)> process(dwfl_begin(&Callbacks), &dwfl_end);
    if (!process || dwfl_linux_proc_report(process.get(), getpid()) != 0) return "  no names\n";
    dwfl_report_end(process.get(), nullptr, nullptr);
    std::string text;
    for (size_t i = 0; i < frames.size(); ++i)
    {
        const auto address = reinterpret_cast<Dwarf_Addr>(frames[i]);
        // All but the first are return addresses: they point after the call.
        text += FrameLines(process.get(), i == 0 ? address : address - 1);
    }
    return text;
}
}
