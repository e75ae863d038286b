#pragma once

#include "Kernel/File_K.h"
#include "Resources/ResourceObject_K.h"

/// A stored text, read like a file: menu descriptions.
class Txt_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;

    File_K Text;  ///< loaded; whoever reads it begins at position 0
};
