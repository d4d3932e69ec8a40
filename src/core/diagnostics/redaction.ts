import { toText } from "../rules/text";

/**
 * What may stand in a report that people paste into a chat: no credential, nothing about a person, no long identifier.
 * Rather too little than too much: `shippingAmount` is hidden too, since it contains "pin".
 */
const SENSITIVE_KEY =
  /password|passwd|secret|token|jwt|cookie|credential|authorization|auth|pin|c[eé]dula|document|documento|phone|tel[eé]fono|address|direcci[oó]n|email|correo|customer|cliente|chat|message|mensaje|payment|pago|card|tarjeta|bank|banco/i;

const MAX_TEXT_LENGTH = 600;
const MAX_DEPTH = 4;
const MAX_ITEMS = 12;
const MAX_KEYS = 40;

/** A page element leads to the whole page, and an event must not fill the device's storage. */
const MAX_VALUES = 1_000;

/** Looking for credentials in a text of megabytes would stop the page for seconds. */
const MAX_LENGTH_TO_READ = 5_000;

export function redactDiagnosticText(value: unknown): string {
  return toText(value)
    .slice(0, MAX_LENGTH_TO_READ)
    .replace(/\beyJ[\w-]+\.[\w-]+\.[\w-]+/g, "[redacted-token]")
    .replace(/(^|[^\w.%+-])[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}/gi, "$1[redacted-email]")
    .replace(/\b\d{7,}\b/g, (digits) => `[redacted-number:${digits.slice(-4)}]`)
    .replace(/\b[\w-]{20,}\b/g, "[redacted-id]")
    .slice(0, MAX_TEXT_LENGTH);
}

/** A copy of any value that is safe to store and to show. Never throws, whatever the value does when it is read. */
export function sanitizeDiagnosticContext(context: unknown): unknown {
  let valuesLeft = MAX_VALUES;

  const copy = (read: () => unknown, depth: number): unknown => {
    if (valuesLeft === 0) return "[redacted-size]";
    valuesLeft--;
    if (depth > MAX_DEPTH) return "[redacted-depth]";
    try {
      const value = read();
      if (typeof value !== "object" || value === null) return copySimpleValue(value);
      if (value instanceof Error) return describeError(value);
      if (Array.isArray(value)) return value.slice(0, MAX_ITEMS).map((item) => copy(() => item, depth + 1));
      const copyField = (key: string) =>
        SENSITIVE_KEY.test(key) ? "[redacted]" : copy(() => Reflect.get(value, key), depth + 1);
      const keys = Object.keys(value).slice(0, MAX_KEYS);
      return Object.fromEntries(keys.map((key) => [key, copyField(key)]));
    } catch {
      return "[redacted-unsupported]";
    }
  };

  return copy(() => context, 0);
}

function copySimpleValue(value: unknown): unknown {
  if (typeof value === "string") return redactDiagnosticText(value);
  const isPlain = value === undefined || value === null || typeof value === "number" || typeof value === "boolean";
  return isPlain ? value : "[redacted-unsupported]";
}

function describeError(error: Error): { name: string; message: string; code: string } {
  const code = "code" in error ? error.code : "";
  return { name: toText(error.name), message: redactDiagnosticText(error.message), code: redactDiagnosticText(code) };
}
