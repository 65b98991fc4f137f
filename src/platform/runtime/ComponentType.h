#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>

namespace Platform
{
class Component;
struct Members;
template<class T> const Members& MembersOf(); // its fields and operations, see runtime/Fields.h
template<class T>
void FindWidgets(Component& component); // sets the references that `Widgets` lists, see runtime/Fields.h

// The hooks that run in each frame: FixedUpdate, Update and LateUpdate.
enum Step : uint8_t { FixedStepHook, UpdateHook, LateUpdateHook, StepCount };

namespace Detail
{
std::string ReadableTypeName(std::string_view function); // from __PRETTY_FUNCTION__ of a template with the parameter T
}

// "GameMain.MapManager", for log lines and the names of components in templates.
template<class T> const std::string& TypeName()
{
    static const std::string name = Detail::ReadableTypeName(__PRETTY_FUNCTION__);
    return name;
}

// Readable name, such as "GameMain::MapManager"; typeid(*x) gives that of x's dynamic type.
std::string NameOf(const std::type_info& type);

// Describes a component's class to the scene. One constant per class: `TypeOf<PanelChat>`.
struct ComponentType
{
    const std::string& (*name)();         // see TypeName
    std::unique_ptr<Component> (*make)(); // null for a class without default constructor
    bool (*matches)(const Component&);    // whether the component is of this class or a derived one
    const Members& (*members)();
    void (*findWidgets)(Component&);
    std::string_view layout; // for a screen: the address of its layout file
    int order;               // see Component::Order
    bool steps[StepCount];   // whether the class overrides the hook of each step
    bool started;            // whether it overrides Started
};
}
