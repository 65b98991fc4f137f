#include "scenes/PopupWebBrowser.h"
#include "core/TextExtensions.h"
#include "locale/TR.h"
#include "text/TextLayout.h"

namespace GameMain
{
void PopupWebBrowser::Load(uint32_t titleKind, std::string_view title, const std::string& address)
{
    _page->SetOpenText(TR::LocalizeInterface("WEB_PAGE_OPEN"));
    _page->Load(address);
    _page->Show();
    SetClickActions(*_close, *this, {[this] { Host()->SetActive(false); }});
    switch (titleKind)
    {
    case 0: return _title->SetText(TR::LocalizeGame(title));
    case 1: return _title->SetText(TR::LocalizeInterface(title));
    case 2: return _title->SetText(TR::LocalizeQuest(title));
    case 3: return _title->SetText(Escape(ReplaceAll(std::string(title), "__", " ")));
    default: return;
    }
}
}
