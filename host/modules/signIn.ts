/**
 * The phone's Google sign-in: a form of the window itself, outside the app. Only the server on this machine takes its
 * token.
 */
import { toBase64 } from '../base64';
import './signIn.css';

// The Enter key presses the first button; the style sheet shows it last.
const form = `
  <form method="dialog">
    <h2>Sign in</h2>
    <p>For the server on this machine; no account is asked anywhere else.</p>
    <label>Name <input name="name" required autocomplete="name" /></label>
    <label>E-mail <input name="email" type="email" required autocomplete="email" /></label>
    <footer>
      <button value="accept">Sign in</button>
      <button value="cancel" formnovalidate>Cancel</button>
    </footer>
  </form>`;

function encode(part: object): string {
  const text = toBase64(new TextEncoder().encode(JSON.stringify(part)));
  return text.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

/** Nothing when the person cancels. */
function ask(): Promise<{ name: string; email: string } | null> {
  const dialog = document.createElement('dialog');
  dialog.id = 'sign-in';
  dialog.innerHTML = form;
  document.body.append(dialog);
  dialog.showModal();
  return new Promise((resolve) => {
    dialog.addEventListener('close', () => {
      const data = new FormData(dialog.querySelector('form')!);
      const [name, email] = ['name', 'email'].map((field) => String(data.get(field)).trim());
      dialog.remove();
      resolve(dialog.returnValue === 'accept' ? { name, email } : null);
    });
  });
}

export function createSignInModule() {
  return {
    async configure(_options: { webClientId: string }) {},
    async authorize(_options: { issuer: string; clientId: string; redirectUrl: string; scopes: string[] }) {
      const person = await ask();
      if (!person) {
        throw Object.assign(new Error('The sign-in was cancelled'), { code: 'authorization_cancelled' });
      }
      const idToken = `${encode({ alg: 'none' })}.${encode({ sub: person.email.toLowerCase(), ...person })}.`;
      return { idToken };
    },
  };
}
