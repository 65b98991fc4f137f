#pragma once
#include "assets/Assets.h"
#include "assets/XmlFile.h"
#include "runtime/Instantiate.h"

namespace Platform
{
// Objects described by a file, ready to be copied: <object> with its components, or <scene> with several objects. They
// live outside of all scenes and are never activated. docs/how-to.md describes the format.
class Template
{
public:
    explicit Template(const XmlFile& file); // throws std::runtime_error with the line and the reason
    ~Template();
    Ref<Object> Root() const { return *Roots().front(); }
    std::span<const std::unique_ptr<Object>> Roots() const { return _holder->Children(); }

private:
    Template();
    std::unique_ptr<Object> _holder; // parent of the objects
};

template<> struct AssetReader<Template>
{
    static constexpr std::string_view Kind = "template";
    static std::unique_ptr<XmlFile> Read(AssetFile file);
    static std::unique_ptr<Template> Make(XmlFile& file) { return std::make_unique<Template>(file); }
};

// Adds an attribute of <object> that another module reads. `read` returns false if the text is malformed. Call it at
// start-up.
void AddObjectAttribute(std::string_view name, bool (*read)(std::string_view text, Object& object));

// Copies the template's objects. Returns null without a template. runtime/Instantiate.h explains `keepLocal`.
inline Ref<Object> Instantiate(const Asset<Template>& original, Ref<Object> parent = {}, bool keepLocal = true)
{
    return original ? Instantiate(original->Root(), parent, keepLocal) : Ref<Object>();
}

// Creates a screen from its file, which decides whether it is shown at once. The class names the file, without
// extension: static constexpr auto Template = "UserInterface/GUI/PopupShop/Shop". Returns null, with an error in the
// log, on failure.
template<class T> Ref<T> OpenScreen(Ref<Object> parent)
{
    Ref<T> screen;
    const auto object =
        Instantiate(Assets::LoadNow<Template>(std::string(T::Template) + std::string(TemplateExtension)), parent);
    Bind(object, ".", screen);
    return screen;
}

// Loads the template first, without delaying a frame. The result is null if that fails or the parent was destroyed
// meanwhile.
Task<Ref<Object>> Instantiate(std::string address, Ref<Object> parent = {});
}
