// The size of a grid that is worth remembering. A grid that fills a panel beside a splitter has the panel's size: that is
// what the user drags.
#pragma once

class QWidget;
class TDBGrid;

const QWidget& ControlulCuMarime(const TDBGrid& grid);
void SeteazaLatimeaGridului(TDBGrid& grid, int pixeli);
void SeteazaInaltimeaGridului(TDBGrid& grid, int pixeli);
