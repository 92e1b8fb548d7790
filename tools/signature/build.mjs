/**
 * Makes the data of the handwritten name on the sign-in screen: the word, from the hand font, and the paint behind it.
 * Run it after a change: node tools/signature/build.mjs
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';
import { openFont } from './font.mjs';
import { buildSpatter } from './spatter.mjs';
import { buildWord } from './word.mjs';

const font = openFont(createRequire(import.meta.url).resolve('@expo-google-fonts/caveat/700Bold/Caveat_700Bold.ttf'));
const folder = new URL('../../app/frontend/components/views/LoginScreen/generated/', import.meta.url);

function write(file, name, type, data) {
  const text = `// Written by tools/signature/build.mjs.
import type { ${type} } from '../signatureData';

export const ${name}: ${type} = ${JSON.stringify(data, null, 1)};
`;
  writeFileSync(fileURLToPath(new URL(file, folder)), text);
}

mkdirSync(folder, { recursive: true });
write('loginWord.ts', 'LOGIN_WORD', 'LoginWord', buildWord(font, 'Brellowmarsh'));
write('loginSpatter.ts', 'LOGIN_SPATTER', 'LoginSpatter', buildSpatter());
