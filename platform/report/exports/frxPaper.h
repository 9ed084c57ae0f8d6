// Pages on devices that have paper: printers and PDF documents.
#pragma once

class QPagedPaintDevice;
class QPainter;
class TfrxReportPage;

// Starts a page of that page's size, without margins; the first call begins the painter. Raises Exception.
void frxBeginPaper(QPagedPaintDevice& device, QPainter& canvas, const TfrxReportPage& page);
