/** What one finger or the pen does on the canvas, as the engine counts it. */
export const TOOL_DRAW = 0;
export const TOOL_TEXT = 1;
export const TOOL_SELECT = 2;
export const TOOL_NUDGE = 3;
export const TOOL_MEASURE = 4;
