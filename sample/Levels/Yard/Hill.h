#pragma once

#include <string>

/// Names the hill's bigfile below the data folder, and the part of the yard's world that lies in it.
constexpr char HillName[] = "WORLD\\HILL";
constexpr int  HillId     = 1;

/// The path behind the yard's gate: up a hill, between trees, to a bench. It is loaded while the yard is played.
bool WriteHill(const std::string& folder);
