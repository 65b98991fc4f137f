#pragma once
#include "assets/Assets.h"
#include "assets/XmlFile.h"
#include "runtime/Instantiate.h"

namespace Platform
{
// Objects described by a file, ready to be copied: <object> with its components, or <scene> with several objects. They
// live outside of all scenes and never wake. The notation stands in docs/how-to.md.
class Template
{
public:
    explicit Template(const XmlFile& file); // throws what is wrong, with the line
    ~Template();
    Ref<Object> Root() const { return *Roots().front(); }
    std::span<const std::unique_ptr<Object>> Roots() const { return _holder->Children(); }

private:
    Template();
    std::unique_ptr<Object> _holder;
};

template<> struct AssetReader<Template>
{
    static constexpr std::string_view Kind = "template";
    static std::unique_ptr<XmlFile> Read(AssetFile file);
    static std::unique_ptr<Template> Make(XmlFile& file) { return std::make_unique<Template>(file); }
};

// Attributes of <object> that other rooms read: true when the text was understood. For start-up.
void AddObjectAttribute(std::string_view name, bool (*read)(std::string_view text, Object& object));

inline Ref<Object> Instantiate(const Asset<Template>& original, Ref<Object> parent = {}, bool keepLocal = true)
{ return original ? Instantiate(original->Root(), parent, keepLocal) : Ref<Object>(); }

// A screen from its file, hidden until its object is shown if the file says so. The class names the file, without extension:
// static constexpr auto Template = "UserInterface/GUI/PopupShop/Shop". None, with an error line, when it can't be had.
template<class T> Ref<T> OpenScreen(Ref<Object> parent)
{
    Ref<T> screen;
    const auto object = Instantiate(Assets::LoadNow<Template>(std::string(T::Template) + std::string(TemplateExtension)), parent);
    Bind(object, ".", screen);
    return screen;
}

// Loads it first, without a pause. None when that fails or the parent has died meanwhile.
Task<Ref<Object>> Instantiate(std::string address, Ref<Object> parent = {});
}
