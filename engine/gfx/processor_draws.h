#pragma once

// Browsers that know no graphics card let the processor draw. It does everything, a hundred times slower.
bool processor_draws();
