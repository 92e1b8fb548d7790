/**
 * React Native's addresses take no other path, and tell theirs only when they begin with "http". The libraries that
 * connect to rooms, to their voice and their video, put their addresses together by path.
 */
export function completeUrl() {
  if (Object.getOwnPropertyDescriptor(URL.prototype, 'pathname')?.set) return;
  const PARTS = /^([a-z]+:\/\/[^/?#]+)([^?#]*)/i;
  Object.defineProperty(URL.prototype, 'pathname', {
    configurable: true,
    get(this: { _url: string }) {
      return PARTS.exec(this._url)?.[2] || '/';
    },
    set(this: { _url: string }, path: string) {
      this._url = this._url.replace(PARTS, (_, host: string) => host + path);
    },
  });
}
