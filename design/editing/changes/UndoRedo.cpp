// The history of a window's changes.
#include "design/editing/changes/UndoRedo.h"

#include "platform/base/Check.h"

void TNVUndoRedo::RetineFerUsaPentruUndo(TFereastraUsa*, const QString&) { NotBuiltYet(); }
void TNVUndoRedo::SchimbaTextUltimulUndo(const QString&) { NotBuiltYet(); }
bool TNVUndoRedo::UndoFerUsa(TComandaCFU*, int) { NotBuiltYet(); }
void TNVUndoRedo::ClearRedo() { NotBuiltYet(); }
void TNVUndoRedo::StergeUltimaFerUsaUndo() { NotBuiltYet(); }
