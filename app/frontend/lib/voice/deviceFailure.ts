/**
 * Turns the name of a device error into a title and a tip for the user. The name picks the entry,
 * and one that has no entry gets a general text.
 */
const REASONS: Record<string, (device: string) => { title: string; description: string }> = {
  NotAllowedError: (device) => ({
    title: `The ${device} is not allowed`,
    description: `Allow Vyn to use the ${device} in the settings of your device or browser, then try again.`,
  }),
  NotFoundError: (device) => ({
    title: `No ${device} found`,
    description: `Connect a ${device}, then try again.`,
  }),
  NotReadableError: (device) => ({
    title: `The ${device} is in use`,
    description: 'Close the other app that uses it, then try again.',
  }),
};

/** What a person can do about a microphone or camera that did not start. */
export function describeDeviceFailure(device: 'microphone' | 'camera', error: unknown) {
  // A missing error counts as one with an empty name, which matches no entry.
  const { name = '' } = (error ?? {}) as { name?: string };
  const describe = REASONS[name];
  return describe?.(device) ?? { title: `The ${device} did not start`, description: 'Try again in a moment.' };
}
