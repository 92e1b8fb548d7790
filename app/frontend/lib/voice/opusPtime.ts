/** Longer audio frames cost less: their headers weigh more than the voice in them. */

const DEFAULT_MS = 20;

/** Asks in every audio section that the other side may send to for frames of `ms`. */
export function withOpusPtime(sdp: string, ms: number): string {
  const end = sdp.includes('\r\n') ? '\r\n' : '\n';
  return sdp
    .split(/^(?=m=)/m)
    .map((section) => {
      if (!section.startsWith('m=audio') || /^a=(sendonly|inactive)\r?$/m.test(section)) return section;
      const [head, ...lines] = section.split(end);
      const others = lines.filter((line) => !/^a=(max)?ptime:/.test(line));
      return lines.length > 0 ? [head, `a=ptime:${ms}`, `a=maxptime:${ms}`, ...others].join(end) : section;
    })
    .join('');
}

let frameMs = 60;
let isInstalled = false;

/** From now on, for every connection of the app. */
export function setOpusPtime(ms: number) {
  frameMs = ms || DEFAULT_MS;
  const prototype = globalThis.RTCPeerConnection?.prototype;
  if (isInstalled || !prototype) return;
  isInstalled = true;
  const apply = prototype.setRemoteDescription as (description: RTCSessionDescriptionInit) => Promise<void>;
  prototype.setRemoteDescription = function (description: RTCSessionDescriptionInit) {
    const { type, sdp } = description;
    const isMeant = frameMs !== DEFAULT_MS && sdp?.match(/^m=audio/m);
    return apply.call(this, isMeant ? { type, sdp: withOpusPtime(sdp!, frameMs) } : description);
  };
}
