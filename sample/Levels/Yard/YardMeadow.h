#pragma once

#include "Craft/Level.h"

/// THATCH, of haystacks and the barn's roof, and STRAW_ENDS, which hang from its edges.
void AddThatch(Level& yard);

/// What lies behind the walls, up to where the fields begin. It needs the object TREE.
void PutMeadow(Level& yard);
