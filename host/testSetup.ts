/** Every browser test starts on a fresh phone. */
export {};
