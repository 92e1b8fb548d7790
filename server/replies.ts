import type { Context } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { isShallow } from './shallow';

/** Thrown anywhere in a request: answers with `message`, which the app shows word for word. */
export class Refusal extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    message: string,
  ) {
    super(message);
  }
}

export const signInAgain = () => new Refusal(401, 'Please sign in again.');

export const reply = (c: Context, data?: unknown) => c.json({ success: true, data });

/** The request's JSON object. */
export async function readBody(c: Context): Promise<Record<string, unknown>> {
  const body: unknown = await c.req.json().catch(() => null);
  if (typeof body !== 'object' || body === null || Array.isArray(body) || !isShallow(body)) {
    throw new Refusal(400, 'The request could not be read.');
  }
  return body as Record<string, unknown>;
}

/** A text that the request can't do without. */
export function needText(body: Record<string, unknown>, key: string, maxLength = 4096): string {
  const value = body[key];
  if (typeof value !== 'string' || !value || value.length > maxLength) {
    throw new Refusal(400, `"${key}" is missing or not valid.`);
  }
  return value;
}

/** A picture of this server under the name by which the app reached it; pictures from elsewhere stay as they are. */
export const fullAddress = (c: Context, address: string | null) => address && new URL(address, c.req.url).href;
