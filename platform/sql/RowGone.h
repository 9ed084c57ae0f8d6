// What a write raises when the row is no longer there as it was read: somebody else has deleted it or changed its key.
#pragma once

#include "platform/sql/SqlError.h"

NV_EXCEPTION(ERowGone, ESqlError);
