#include "Pages.h"
#include "runtime/Instantiate.h"
#include "ui/Dropdown.h"
#include "ui/InputField.h"

using namespace Platform;

// Sets states that a layout file can't describe: widgets in use.
void BuildWidgets(Ref<Object> page)
{
    Ref<InputField> name;
    if (Bind(page, "Focused", name)) name->Focus();
    Ref<Dropdown> list;
    if (Bind(page, "Dropdown", list)) list->Open();
}
