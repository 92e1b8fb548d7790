/** What a person should read of a failed call: the server's own words, without the library's around them. */
export function hubErrorText(error: unknown, fallback: string): string {
  const message = error instanceof Error ? error.message : '';
  const [, text = message] = message.split(/HubException:\s*/, 2);
  return text.trim() || fallback;
}
