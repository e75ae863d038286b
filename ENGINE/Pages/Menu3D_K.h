#pragma once

#include "Pages/Menu_K.h"

/// A menu over the material of a game object, in one of the two first loaded fonts.
class Menu3D_K final : public Menu_K {
public:
    Menu3D_K() { Depth = 1.1f; }

protected:
    int         FindFont(const std::string& name) const override;
    Handle_K    FindBackground(Name_K name) const override;
    Material_K* GetBackgroundMaterial() const override;
};
