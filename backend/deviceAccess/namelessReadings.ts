import type { FunctionCall } from "../functionCall";
import { isNamelessOwner } from "../rights/storeAccess";
import { countAttempt } from "./attempts";

const NAMELESS_LIMIT = {
  windowMs: 60 * 60_000,
  refusal: "Ya leíste muchas páginas o fotos sin una cuenta. Inicia sesión con Google, o espera una hora.",
};
/** The most requests in an hour. They are enough for a thousand products with their photos. */
const MOST_NAMELESS = 200;

/**
 * Limits what anonymous accounts may have read: web pages, and photos of invoices, each of which costs money. Anybody can
 * open as many of these accounts as they like, and could have the cloud read the whole internet.
 */
export function countReading(call: FunctionCall, ownerUid: string): void {
  if (!isNamelessOwner(call.caller, ownerUid)) return;
  countAttempt(call.draft, `imports/${call.callerNetwork}`, MOST_NAMELESS, NAMELESS_LIMIT);
}
