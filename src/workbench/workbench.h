#pragma once

namespace vexlor {

class Commands;
class Panels;
class ProgramMenus;
class Project;
class Settings;
class StatusLine;
class TAppTabControl;
class ToolBar;
class TVexlorDataModule;
struct DocumentHost;
struct RunningJobs;

// What a subsystem may ask of the running program. A subsystem is a class that is given the workbench: it binds its
// commands, fills its menus, adds its panels, registers how it takes up settings, and owns the rest. The program makes
// one of each and takes them apart in reverse order.
struct Workbench {
  TAppTabControl& tabs;     // the open documents: workbench/document_tabs.h
  DocumentHost& documents;  // what documents know of the program: documents/host.h
  Commands& commands;       // workbench/commands.h
  ProgramMenus& menus;      // workbench/program_menus.h
  ToolBar& toolBar;         // workbench/tool_bar.h
  Panels& panels;           // places in the main window: workbench/panels.h
  StatusLine& status;       // workbench/status_line.h
  RunningJobs& running;     // what commands must not be mixed with: documents/host.h
  Settings& settings;       // workbench/settings.h
  Project& project;         // workbench/project.h
  TVexlorDataModule& dataModule;
};

}  // namespace vexlor
