// A month of work for the sample plant, so that the supervisors' screens have something to show: three dozen orders up to
// today, the older ones finished, read by several users at several posts. The three sample orders stay as they are.
#pragma once

class TSqlConnection;

// REQUIRES the plant's databases (PlantDatabase.h). Does nothing when the month is there already.
void AddMonthOfWork(TSqlConnection& con);
