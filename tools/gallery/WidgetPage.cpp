#include "Pages.h"
#include "runtime/Instantiate.h"
#include "ui/Dropdown.h"
#include "ui/InputField.h"

using namespace Platform;

// What a layout file can't say: who is being used.
void BuildWidgets(Ref<Object> page)
{
    Ref<InputField> name;
    if (Bind(page, "Focused", name)) name->Focus();
    Ref<Dropdown> list;
    if (Bind(page, "Closed", list)) list->Open();
}
