#include "runtime/Component.h"
#include "runtime/Guard.h"
#include "runtime/Object.h"
#include "runtime/Steps.h"
#include <cstdlib>
#include <cxxabi.h>

namespace Platform
{
std::string Detail::ReadableTypeName(std::string_view function)
{
    constexpr std::string_view Before = "T = ", Separator = "::";
    const size_t start = function.find(Before) + Before.size();
    std::string name(function.substr(start, function.rfind(']') - start));
    size_t position = 0;
    while ((position = name.find(Separator, position)) != std::string::npos)
        name.replace(position, Separator.size(), ".");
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
    UpdateActive();
}

void Component::FindWidgets()
{
    if (!std::exchange(_hasWidgets, true)) _type->findWidgets(*this);
}

void Component::RunCreated()
{
    if (_createdNumber || !IsAlive(Id())) return;
    if (!_object->ActiveInTree())
        return; // hidden, perhaps by another hook: Created runs when it is shown for the first time
    FindWidgets();
    static uint32_t lastNumber = 0;
    _createdNumber = ++lastNumber;
    Guard(_type->name(), [this] { Created(); });
}

void Component::UpdateActive()
{
    const bool active = _enabled && _createdNumber && _object->ActiveInTree();
    if (active == _active || !IsAlive(Id())) return;
    _active = active;
    for (StepList& list : Steps::_lists)
        list.SetRunning(*this, active);
    if (active && !_started && _type->started) Steps::_toStart.push_back(*this);
    if (active)
        Guard(_type->name(), [this] { Activated(); });
    else
        Guard(_type->name(), [this] { Deactivated(); });
}
}
