#pragma once

class Level;

/// The path behind the yard's gate: up a hill, between trees, to a bench.
void AddHill(Level& yard);
