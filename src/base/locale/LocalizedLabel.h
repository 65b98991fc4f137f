#pragma once
#include "locale/Languages.h"
#include "ui/InputField.h"

namespace GameMain
{
// They stand beside a widget whose text in the layout file is a key, and show the text of that key:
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

// Follows each change of the language. Placeholders show nothing until the screen formats the key with arguments of its own.
class LocalizedLabel final : public LocalizedBehaviour
{
public:
    const std::string& GetKey() const { return _key; } // the label's text at the start
    void Started() override;
    void Localize() override;

private:
    std::string _key;
};

// For an input field: its value, as it is shown, and its placeholder. Speaks the language of its start.
class LocalizedTextInput final : public LocalizedBehaviour
{
public:
    void Localize() override;
};

// Makes them known to layout files. For start-up.
void RegisterLocalizedWidgets();
}
