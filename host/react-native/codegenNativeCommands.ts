type Command = (view: Record<string, (...values: unknown[]) => void>, ...values: unknown[]) => void;

/** Commands to a native view: here its ref has a method for each. */
export const codegenNativeCommands = ({ supportedCommands }: { supportedCommands: readonly string[] }) =>
  Object.fromEntries<Command>(supportedCommands.map((name) => [name, (view, ...values) => view[name](...values)]));
