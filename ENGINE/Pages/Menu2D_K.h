#pragma once

#include "Pages/Menu_K.h"

/// A menu over a material, in any of the loaded fonts.
class Menu2D_K final : public Menu_K {
public:
    Menu2D_K() { Depth = 1.05f; }

protected:
    int         FindFont(const std::string& name) const override;
    Handle_K    FindBackground(Name_K name) const override;
    Material_K* GetBackgroundMaterial() const override;
};
