#include "Pages.h"
#include "ui/Label.h"
#include "ui/Layout.h"
#include "ui/Panel.h"

using namespace Platform;

namespace
{
// The same five sentences in every language of the game.
constexpr const char* Texts[][6] = {
    {"العربية", "مرحبًا بعودتك يا إلفيث!", "لقد حصلت على 3 جرعات حمراء.", "ليس لديك ما يكفي من الذهب.", "هل تريد مغادرة المجموعة؟", "المتجر مغلق الآن."},
    {"Čeština", "Vítej zpět, Ilveth!", "Získáváš 3 červené lektvary.", "Nemáš dost zlata.", "Chceš opustit skupinu?", "Obchod je teď zavřený."},
    {"Deutsch", "Willkommen zurück, Ilveth!", "Du erhältst 3 rote Heiltränke.", "Du hast nicht genug Gold.", "Möchtest du die Gruppe verlassen?",
     "Der Laden ist gerade geschlossen."},
    {"Dansk", "Velkommen tilbage, Ilveth!", "Du får 3 røde eliksirer.", "Du har ikke nok guld.", "Vil du forlade gruppen?", "Butikken er lukket nu."},
    {"English", "Welcome back, Ilveth!", "You receive 3 red potions.", "You don't have enough gold.", "Do you want to leave the group?",
     "The shop is closed now."},
    {"Español", "¡Bienvenida de nuevo, Ilveth!", "Recibes 3 pociones rojas.", "No tienes suficiente oro.", "¿Quieres abandonar el grupo?",
     "La tienda está cerrada ahora."},
    {"Français", "Bon retour, Ilveth !", "Tu reçois 3 potions rouges.", "Tu n'as pas assez d'or.", "Veux-tu quitter le groupe ?", "La boutique est fermée."},
    {"Ελληνικά", "Καλώς ήρθες ξανά, Ilveth!", "Λαμβάνεις 3 κόκκινα φίλτρα.", "Δεν έχεις αρκετό χρυσό.", "Θέλεις να φύγεις από την ομάδα;",
     "Το κατάστημα είναι κλειστό."},
    {"Magyar", "Üdv újra, Ilveth!", "Kapsz 3 vörös bájitalt.", "Nincs elég aranyad.", "El akarod hagyni a csoportot?", "A bolt most zárva van."},
    {"Italiano", "Bentornata, Ilveth!", "Ricevi 3 pozioni rosse.", "Non hai abbastanza oro.", "Vuoi lasciare il gruppo?", "Il negozio è chiuso adesso."},
    {"Nederlands", "Welkom terug, Ilveth!", "Je krijgt 3 rode drankjes.", "Je hebt niet genoeg goud.", "Wil je de groep verlaten?",
     "De winkel is nu gesloten."},
    {"Polski", "Witaj ponownie, Ilveth!", "Otrzymujesz 3 czerwone mikstury.", "Nie masz dość złota.", "Czy chcesz opuścić grupę?",
     "Sklep jest teraz zamknięty."},
    {"Português", "Bem-vinda de volta, Ilveth!", "Recebes 3 poções vermelhas.", "Não tens ouro suficiente.", "Queres sair do grupo?",
     "A loja está fechada agora."},
    {"Română", "Bine ai revenit, Ilveth!", "Primești 3 poțiuni roșii.", "Nu ai destul aur.", "Vrei să părăsești grupul?", "Magazinul este închis acum."},
    {"Русский", "С возвращением, Ильвет!", "Вы получили 3 красных зелья.", "У вас недостаточно золота.", "Хотите покинуть группу?", "Лавка сейчас закрыта."},
    {"Türkçe", "Tekrar hoş geldin, Ilveth!", "3 kırmızı iksir aldın.", "Yeterli altının yok.", "Gruptan ayrılmak istiyor musun?", "Dükkân şu anda kapalı."},
};

void AddLine(Ref<Object> card, const char* text, const char* style)
{
    const auto label = Object::Create("Line", card)->Add<Label>();
    label->SetStyle(style);
    label->SetText(text);
}
}

void BuildLanguages(Ref<Object> page)
{
    page->Add<Panel>()->Style = "screen";
    const auto cards = Object::Create("Cards", page);
    Rectangle::On(*cards).Read("1248x688");
    const auto grid = cards->Add<GridLayout>();
    grid->Columns = 4;
    grid->Cell = {303, 163};
    grid->Spacing = {12, 12};
    for (const auto& texts : Texts)
    {
        const auto card = Object::Create(texts[0], cards);
        card->Add<Panel>();
        const auto column = card->Add<ColumnLayout>();
        column->Padding = {14, 8, 10, 8};
        column->Spacing = 3;
        AddLine(card, texts[0], "heading");
        for (int i = 1; i < 6; ++i) AddLine(card, texts[i], i == 1 ? "tiny.strong" : "tiny");
    }
}
