// Counts down before a workstation connects for the first time: after a power cut the server needs longer to start.
#pragma once

void AsteaptaPornirea(int secunde); // returns when they are over or the operator will not wait
