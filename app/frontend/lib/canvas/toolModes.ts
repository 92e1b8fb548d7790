/** What one finger or the pen does on the canvas. */
import { TOOL_MODE } from '#/native-package/engineCodes';

export const TOOL_DRAW = TOOL_MODE.Draw;
export const TOOL_TEXT = TOOL_MODE.Text;
export const TOOL_SELECT = TOOL_MODE.Select;
export const TOOL_NUDGE = TOOL_MODE.Nudge;
export const TOOL_MEASURE = TOOL_MODE.Measure;
