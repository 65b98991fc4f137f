#include "runtime/Component.h"
#include "runtime/Guard.h"
#include "runtime/Object.h"
#include "runtime/Steps.h"
#include <cstdlib>
#include <cxxabi.h>

namespace Platform
{
std::string Detail::ReadableTypeName(std::string_view pretty)
{
    const size_t start = pretty.find("T = ") + 4;
    std::string name(pretty.substr(start, pretty.rfind(']') - start));
    for (size_t at; (at = name.find("::")) != std::string::npos;)
        name.replace(at, 2, ".");
    return name;
}

std::string NameOf(const std::type_info& type)
{
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           &std::free);
    return name ? name.get() : type.name();
}

Ref<Object> Component::Host() const { return *_object; }

void Component::SetEnabled(bool enabled)
{
    _enabled = enabled;
    Settle();
}

void Component::FindWidgets()
{
    if (!std::exchange(_hasWidgets, true)) _type->findWidgets(*this);
}

void Component::RunCreated()
{
    if (_born || !IsAlive(Id()) || !_object->ActiveInTree())
        return; // hidden before its turn: Created runs when it is first shown
    FindWidgets();
    static uint32_t births = 0;
    _born = ++births;
    Guard(_type->name(), [this] { Created(); });
}

void Component::Settle()
{
    const bool active = _enabled && _born && _object->ActiveInTree();
    if (active == _active || !IsAlive(Id())) return;
    _active = active;
    for (StepList& list : Steps::_lists)
        list.Switch(*this, active);
    if (active && !_started && _type->started) Steps::_toStart.push_back(*this);
    if (active)
        Guard(_type->name(), [this] { Activated(); });
    else
        Guard(_type->name(), [this] { Deactivated(); });
}
}
