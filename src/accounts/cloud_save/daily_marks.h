// Combines the marks that two devices have of a daily feature, so that its reward is paid once a day.
#pragma once
#include "accounts/cloud_save/cloud_fields.h"

namespace vantorel {

/// Takes and returns values by the fields of "GlobalData". When the dates don't decide, the cloud's values count.
Data::Map mergeDailyMarks(CloudField::Rule feature, const Data::Map& device, const Data::Map& cloud);

}  // namespace vantorel
