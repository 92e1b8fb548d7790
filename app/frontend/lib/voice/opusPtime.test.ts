/*
 * Checks the SDP rewrite on one description with an audio section open for sending, one marked
 * sendonly and a video section, first with CRLF line ends and then with bare LF.
 */
import { expect, test } from 'vitest';
import { withOpusPtime } from './opusPtime';

const sdp = (...lines: string[]) => `${lines.join('\r\n')}\r\n`;

test('audio sections that are sent on ask for longer frames; all else stays', () => {
  const video = ['m=video 9', 'a=ptime:20'];
  const received = ['m=audio 9', 'a=ptime:20', 'a=sendonly'];
  const before = sdp('v=0', 'm=audio 9', 'a=ptime:20', 'a=rtpmap:111 opus', ...received, ...video);
  const after = sdp('v=0', 'm=audio 9', 'a=ptime:60', 'a=maxptime:60', 'a=rtpmap:111 opus', ...received, ...video);
  expect(withOpusPtime(before, 60)).toBe(after);
  expect(withOpusPtime(before.replaceAll('\r', ''), 60)).toBe(after.replaceAll('\r', ''));
});
