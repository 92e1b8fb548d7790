import { getVynModule, type VynSystemModule } from '#/native-package';
import { GOOGLE_ANDROID_CLIENT_ID, GOOGLE_WEB_CLIENT_ID } from '../startup/buildSettings';

/** The phone's authorization client: it finds the provider's addresses, shows its page and exchanges the code. */
export interface VynAuth {
  configure(options: { webClientId: string }): void | Promise<void>;
  /** A cancelled sign-in rejects with the code "authorization_cancelled". */
  authorize(request: {
    issuer: string;
    clientId: string;
    redirectUrl: string;
    scopes: string[];
  }): Promise<{ idToken?: string | null }>;
}

export const androidGoogleClientId = () => GOOGLE_ANDROID_CLIENT_ID;

export function androidPackageName(): string | null {
  const name: unknown = getVynModule<VynSystemModule>('VynSystemModule')?.packageName;
  return typeof name === 'string' && name ? name : null;
}

let configured = false;

export function configureGoogleSignin() {
  if (configured) return;
  configured = true;
  // A phone that cannot be configured says so at the sign-in itself.
  (async () => getVynModule<VynAuth>('auth')?.configure({ webClientId: GOOGLE_WEB_CLIENT_ID }))().catch(() => {});
}

/** Lets the user choose a Google account; gives the ID token that names it. */
export async function signInWithGoogleAppAuth(): Promise<string> {
  const clientId = androidGoogleClientId();
  if (!clientId) {
    const app = androidPackageName() ?? 'this package';
    throw new Error(
      `Google sign-in isn't configured for ${app}. Set VYN_GOOGLE_ANDROID_CLIENT_ID and build the app again.`,
    );
  }
  const client = getVynModule<VynAuth>('auth');
  if (!client) throw new Error("Google sign-in isn't available on this phone.");
  const { idToken } = await client.authorize({
    issuer: 'https://accounts.google.com',
    clientId,
    redirectUrl: `${clientId.split('.').reverse().join('.')}:/oauth2redirect/google`,
    scopes: ['openid', 'profile', 'email'],
  });
  if (!idToken) throw new Error('Google returned no ID token.');
  return idToken;
}
