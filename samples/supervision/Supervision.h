// The watch console and the administration program on the sample plant. Both connect as the user's settings say.
#pragma once

#include <QString>

// Adds the month of work (MonthOfWork.h) with the summaries' columns, and gives the console its final posts. What is there
// already stays.
void PrepareSupervision();

// Logs in to "watch" or "admin" with the sample plant's password and saves a picture of the window.
void CaptureSupervision(const QString& program, const QString& file);
