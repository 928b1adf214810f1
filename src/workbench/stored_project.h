#pragma once

#include <string>

namespace vexlor {

class TORVConfigFile;

// A project's file names other files as they are found from its own folder, so that all can move elsewhere together.
// While the project is open, the names of the files in its tree are full. All folders come with their final "/".

// For a tree as it was read from a file in that folder.
void MakeOpenForm(TORVConfigFile& project, const std::string& folder);
// For a tree that is to be written to a file in that folder.
void MakeStoredForm(TORVConfigFile& project, const std::string& folder);

// Boxes of the diagram always name their sources and pictures from the project's folder. This one goes before a project
// gets another folder.
void MoveDiagram(TORVConfigFile& project, const std::string& from, const std::string& to);

}  // namespace vexlor
