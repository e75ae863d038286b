#include "Kernel/Globals_K.h"

Globals gData;
