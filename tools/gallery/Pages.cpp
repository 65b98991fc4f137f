#include "Pages.h"

std::span<const Page> AllPages()
{
    static constexpr Page Pages[] = {
        {"widgets", "every widget in all its states", "gallery/widgets.xml", &BuildWidgets},
    };
    return Pages;
}
