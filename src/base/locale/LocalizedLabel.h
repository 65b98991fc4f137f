#pragma once
#include "locale/Languages.h"
#include "ui/InputField.h"

namespace GameMain
{
// Components for widgets whose text in the layout file is a key. They show the text of that key:
//
//     <Label Text="GAMEOPTION_TITLE"/><LocalizedLabel Kind="Interface"/>
class LocalizedBehaviour : public Component
{
public:
    EnumLocalizeType Kind = EnumLocalizeType::Game;

    void Started() override { Localize(); }
    virtual void Localize() = 0;
    static void Fields(auto& self, auto&& field) { field("Kind", self.Kind); }
};

// Follows changes of the language. Placeholders are empty until the screen formats the key with its own arguments.
class LocalizedLabel final : public LocalizedBehaviour
{
public:
    const std::string& GetKey() const { return _key; } // the label's text at the start
    void Started() override;
    void Localize() override;

private:
    std::string _key;
};

// Translates the displayed value and the placeholder of an input field, once, when it starts.
class LocalizedTextInput final : public LocalizedBehaviour
{
public:
    void Localize() override;
};

// Registers these components for layout files, at start-up.
void RegisterLocalizedWidgets();
}
