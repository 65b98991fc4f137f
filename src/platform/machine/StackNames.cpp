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
std::string Readable(const char* name)
{
    const std::unique_ptr<char, decltype(&std::free)> demangled(abi::__cxa_demangle(name, nullptr, nullptr, nullptr),
                                                                &std::free);
    return demangled ? demangled.get() : name;
}

std::string Line(std::string_view function, const char* file, int64_t line)
{
    if (!file) return fmt::format("  {}\n", function);
    const std::string_view path(file);
    const size_t ours = path.rfind("/src/"); // without the folders of the build machine
    return fmt::format("  {}  ({}:{})\n", function, ours == path.npos ? path : path.substr(ours + 1), line);
}

int64_t Number(Dwarf_Die& die, unsigned name)
{
    Dwarf_Attribute attribute;
    Dwarf_Word value = 0;
    dwarf_formudata(dwarf_attr(&die, name, &attribute), &value);
    return int64_t(value);
}

// Returns the compilation unit, in the debug information, of the code at an address.
Dwarf_Die* UnitOf(Dwfl_Module* module, Dwarf_Addr address, Dwarf_Addr& bias)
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
    const std::string function = symbol ? Readable(symbol) : fmt::format("{:#x}", address);
    Dwarf_Addr bias = 0;
    Dwarf_Die* unit = UnitOf(module, address, bias);
    Dwarf_Line* place = unit ? dwarf_getsrc_die(unit, address - bias) : nullptr;
    if (!place) return Line(function, nullptr, 0);

    std::string text;
    const char* file = dwarf_linesrc(place, nullptr, nullptr);
    int number = 0;
    dwarf_lineno(place, &number);
    int64_t line = number;
    Dwarf_Files* files = nullptr;
    dwarf_getsrcfiles(unit, &files, nullptr);
    Dwarf_Die* scopes = nullptr;
    const int count = dwarf_getscopes(unit, address - bias, &scopes);
    for (int i = 0; i < count; ++i)
        if (dwarf_tag(&scopes[i]) == DW_TAG_inlined_subroutine)
        {
            const char* name = dwarf_diename(&scopes[i]);
            text += Line(name ? name : "?", file, line);
            file = dwarf_filesrc(files, size_t(Number(scopes[i], DW_AT_call_file)), nullptr, nullptr);
            line = Number(scopes[i], DW_AT_call_line);
        }
    std::free(scopes);
    return text + Line(function, file, line);
}
}

std::string StackNames(std::span<void* const> frames)
{
    static constexpr Dwfl_Callbacks Calls = {
        .find_elf = dwfl_linux_proc_find_elf,
        .find_debuginfo = [](auto...) { return -1; }, // only debug information in the files themselves
        .section_address = nullptr,
        .debuginfo_path = nullptr};
    const std::unique_ptr<Dwfl, decltype(&dwfl_end)> process(dwfl_begin(&Calls), &dwfl_end);
    if (!process || dwfl_linux_proc_report(process.get(), getpid()) != 0) return "  no names\n";
    dwfl_report_end(process.get(), nullptr, nullptr);
    std::string text;
    for (void* const& frame : frames) // all but the first are return addresses, behind the call
        text += FrameLines(process.get(), reinterpret_cast<Dwarf_Addr>(frame) - (&frame != frames.data()));
    return text;
}
}
