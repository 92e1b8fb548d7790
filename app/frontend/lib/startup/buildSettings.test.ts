import { expect, test } from 'vitest';
import { chooseBaseUrl } from './buildSettings';

test.each([
  [{ address: 'https://api.example.test', network: '10.1.2', host: '9' }, true, 'https://api.example.test'],
  [{ address: '', network: '192.168.7.', host: '44' }, true, 'http://192.168.7.44:5208'],
  [{ address: '', network: '192.168.7', host: '256' }, true, 'http://192.168.7.2:5208'],
  [{ address: '', network: '', host: '' }, true, 'http://10.0.2.2:5208'],
  // A released build must not send tokens to whoever answers on the local network.
  [{ address: '', network: '192.168.7', host: '44' }, false, ''],
])('%j, development %j: %s', (settings, isDevelopment, address) => {
  expect(chooseBaseUrl(settings, isDevelopment)).toBe(address);
});
