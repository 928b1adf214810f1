/*
 * Hands the command line to RunProgram and returns its result.
 */
#include "shell/run_program.h"

int main(int argc, char** argv) {
  return vexlor::RunProgram(argc, argv);
}
