#pragma once

// Gives the global network its skimmer, with the tables of the scenario's skim files if it asks to read them, and
// creates the files that it asks to write. Fatal when the scenario asks for no skimming, or names a highway skim file
// that is missing or doesn't fit the network.
void InitializeSkimmer();
