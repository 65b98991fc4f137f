#pragma once
#include "drawing/Picture.h"
#include "ui/Graphic.h"
#include <map>

namespace Platform
{
ENUMERATION(FillWay, uint8_t, Whole, Right, Left, Up, Down, Radial) // as in Fill: where it grows to; radial: clockwise from the top

// A picture, or a texture made at run time, stretched over its rectangle.
class Image : public Graphic
{
public:
    bool KeepAspect = false, Cover = false; // whole inside its rectangle; all over it and beyond its edges
    FillWay Way = FillWay::Whole;

    bool IsGround() const override { return Cover; }
    const Asset<Platform::Picture>& Picture() const { return _picture; }
    void SetPicture(Asset<Platform::Picture> picture) { _picture = std::move(picture); }
    void SetTexture(std::shared_ptr<const Texture> texture) { _picture = Asset<Platform::Picture>::Make(Platform::Picture::Whole(std::move(texture))); }
    void SetOverride(Asset<Platform::Picture> picture) { _override = std::move(picture); } // shown instead, until it is none again
    const Platform::Picture* Shown() const { return _override ? _override.Get() : _picture.Get(); }
    float Fill() const { return _fill; }
    void SetFill(float amount); // 0 to 1
    void SetNativeSize();       // a pixel is a unit

    // Named values for effects, each image its own. Those that aren't set are 0.
    void SetValue(const std::string& name, float value) { SetVector(name, glm::vec4(value, 0, 0, 0)); }
    float Value(const std::string& name) const { return Vector(name).x; }
    void SetVector(const std::string& name, glm::vec4 value) { _values[name] = value; }
    glm::vec4 Vector(const std::string& name) const;

    void FieldsSet() override;
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Picture", self._picture);
        field("KeepAspect", self.KeepAspect);
        field("Cover", self.Cover);
        field("Way", self.Way);
        field("Fill", self._fill);
        field("Colour", self._colourName);
    }

protected:
    Rect ShownArea() const;

private:
    Asset<Platform::Picture> _picture, _override;
    float _fill = 1;
    std::string _colourName; // of the theme
    std::map<std::string, glm::vec4> _values;
};

// A picture of which only the shape counts: it gets the tint of its name or of the frame that it stands on.
class Icon final : public Image
{
public:
    std::string Tint;      // "steel"; empty: as the frame below says
    bool Flat = false;     // without its dark copy
    bool Directed = false; // an arrow that turns around where reading does
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Image::Fields(self, field);
        field("Tint", self.Tint);
        field("Flat", self.Flat);
        field("Directed", self.Directed);
    }
};
}
