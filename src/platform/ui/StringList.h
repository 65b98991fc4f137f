#pragma once
#include "ui/ListView.h"

namespace Platform
{
// Its template has a Label, on the object or below.
class StringRow final : public ListRow<std::string>
{
public:
    void SetData(const std::string& text) override;
};
// A list of texts. By default its rows are plain options, with a check mark at the chosen one.
class StringList : public ListView<std::string>
{
public:
    StringList() { RowHeight = 56; }
    void Attached() override;
    void SetTexts(std::vector<std::string> texts)
    {
        SetDataSource(std::make_shared<ObservableList<std::string>>(std::move(texts)));
    }
    static void Fields(auto& self, auto&& field) { ListViewBase::Fields(self, field); }
};

// A picture with a name below it.
struct NamedPicture
{
    std::string picture, name; // `picture` is an address
    bool operator==(const NamedPicture&) const = default;
};
// Its template has an Image or Icon and a Label, on the object or below.
class IconRow final : public ListRow<NamedPicture>
{
public:
    void SetData(const NamedPicture& item) override;
};
class IconList final : public TileView<NamedPicture>
{
public:
    static void Fields(auto& self, auto&& field) { TileView::Fields(self, field); }
};
}
