/** The fonts shipped with the app, under the names that a phone build gives them. */
import caveat from '@expo-google-fonts/caveat/700Bold/Caveat_700Bold.ttf?url';
import plexCyrillicExt from '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-cyrillic-ext-wght-normal.woff2?url';
import plexCyrillic from '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-cyrillic-wght-normal.woff2?url';
import plexGreek from '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-greek-wght-normal.woff2?url';
import plexLatinExt from '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-latin-ext-wght-normal.woff2?url';
import plexLatin from '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-latin-wght-normal.woff2?url';
import plexVietnamese from '@fontsource-variable/ibm-plex-sans/files/ibm-plex-sans-vietnamese-wght-normal.woff2?url';
import alphabets from '@fontsource-variable/ibm-plex-sans/unicode.json';

interface FontFile {
  url: string;
  weight: string;
  unicodeRange?: string;
}

const shipped: Record<string, FontFile[]> = {
  'asset://fonts/IBMPlexSans-Variable.ttf': [
    { url: plexLatin, weight: '100 700', unicodeRange: alphabets.latin },
    { url: plexLatinExt, weight: '100 700', unicodeRange: alphabets['latin-ext'] },
    { url: plexGreek, weight: '100 700', unicodeRange: alphabets.greek },
    { url: plexCyrillic, weight: '100 700', unicodeRange: alphabets.cyrillic },
    { url: plexCyrillicExt, weight: '100 700', unicodeRange: alphabets['cyrillic-ext'] },
    { url: plexVietnamese, weight: '100 700', unicodeRange: alphabets.vietnamese },
  ],
  // Every weight is this one cut; the browser must not embolden it once more.
  'asset://fonts/Caveat-Bold.ttf': [{ url: caveat, weight: '1 1000' }],
};

/** True once the font can be drawn. The other alphabets load when a text needs them. */
export async function registerFont(family: string, source: string, style = 'normal'): Promise<boolean> {
  const files = shipped[source];
  if (!files) return false;
  const faces = files.map(
    ({ url, weight, unicodeRange }) =>
      new FontFace(family, `url(${JSON.stringify(url)})`, { style, weight, unicodeRange }),
  );
  for (const face of faces) document.fonts.add(face);
  await faces[0].load();
  return true;
}
