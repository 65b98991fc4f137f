#include "scenes/EmpireSelectPanel.h"
#include "core/TextureManager.h"
#include "locale/TR.h"

namespace GameMain
{
namespace
{
constexpr struct
{
    const char* flag;               // address of the picture
    const char *name, *description; // keys of texts
    const char* land;               // address of the picture
} Empires[] = {{"ui/Common/Empire/empire_a.png", "EMPIRE_A", "EMPIREDESC_A", "ui/Loading/bg2.jpeg"},
               {"ui/Common/Empire/empire_b.png", "EMPIRE_B", "EMPIREDESC_B", "ui/Loading/bg10.jpeg"},
               {"ui/Common/Empire/empire_c.png", "EMPIRE_C", "EMPIREDESC_C", "ui/Loading/bg5.jpeg"}};

Asset<Picture> Find(const char* address) { return TextureManager::Instance().GetOrCreateSprite(address); }
}

void ShowEmpire(EnumEmpire empire, Image& flag, Label& name)
{
    if (empire < EMPIRE_A || empire > EMPIRE_C) return;
    flag.SetPicture(Find(Empires[empire - EMPIRE_A].flag));
    name.SetText(TR::LocalizeGame(Empires[empire - EMPIRE_A].name));
}

void EmpireSelectPanel::InitializeEmpireSelectUI()
{
    for (size_t i = 0; i < std::size(_empires); ++i)
    {
        const Ref<Toggle> toggle = _empires[i];
        toggle->Changed.RemoveAll();
        toggle->Changed.Add(*this, [this, toggle, empire = EnumEmpire(EMPIRE_A + i)](bool on) {
            toggle->Host()->Find("Checkmark")->SetActive(on);
            if (on) OnEmpireSelected(empire);
        });
    }
    for (const Ref<Toggle>& toggle : _empires)
        toggle->Set(false); // so that the next line raises Changed in any case
    _empires[0]->Set(true);
}

void EmpireSelectPanel::Open(EnumEmpire empire)
{
    if (empire >= EMPIRE_A && empire <= EMPIRE_C) _empires[empire - EMPIRE_A]->Set(true);
    OnEmpireSelected(Chosen()); // the language may have changed
    Host()->SetActive(true);
}

EnumEmpire EmpireSelectPanel::Chosen() const
{
    for (size_t i = 0; i < std::size(_empires); ++i)
        if (_empires[i]->On()) return EnumEmpire(EMPIRE_A + i);
    return EMPIRE_NONE;
}

void EmpireSelectPanel::OnEmpireSelected(EnumEmpire empire)
{
    if (empire == EMPIRE_NONE) return;
    ShowEmpire(empire, *_flag, *_name);
    _description->SetText(TR::LocalizeGame(Empires[empire - EMPIRE_A].description));
    _land->SetPicture(Find(Empires[empire - EMPIRE_A].land));
}
}
