// Writes the bigfiles of the sample game: sample_writer FOLDER

#include "Levels/Yard/Hill.h"
#include "Levels/Yard/Yard.h"

#include <cstdio>

int main(int count, char** arguments)
{
    if (count != 2) {
        std::fprintf(stderr, "usage: %s FOLDER\n", arguments[0]);
        return 2;
    }
    if (!WriteYard(arguments[1]) || !WriteHill(arguments[1])) {
        std::fprintf(stderr, "can't write to %s\n", arguments[1]);
        return 1;
    }
}
