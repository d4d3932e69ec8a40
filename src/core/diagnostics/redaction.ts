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

export function redactDiagnosticText(value: unknown): string {
  return toText(value)
    .replace(/\beyJ[\w-]+\.[\w-]+\.[\w-]+/g, "[redacted-token]")
    .replace(/(?<![\w.%+-])[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}/gi, "[redacted-email]")
    .replace(/\b\d{7,}\b/g, (digits) => `[redacted-number:${digits.slice(-4)}]`)
    .replace(/\b[\w-]{20,}\b/g, "[redacted-id]")
    .slice(0, MAX_TEXT_LENGTH);
}

/** A copy of any value that is safe to store and to show. Never throws, whatever the value does when it is read. */
export function sanitizeDiagnosticContext(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) return "[redacted-depth]";
  if (value === undefined || value === null || typeof value === "number" || typeof value === "boolean") return value;
  if (typeof value === "string") return redactDiagnosticText(value);
  if (typeof value !== "object") return "[redacted-unsupported]";
  try {
    if (value instanceof Error) return describeError(value);
    if (Array.isArray(value)) {
      return value.slice(0, MAX_ITEMS).map((item) => sanitizeDiagnosticContext(item, depth + 1));
    }
    return Object.fromEntries(
      Object.keys(value)
        .slice(0, MAX_KEYS)
        .map((key) => [key, sanitizeField(value, key, depth)]),
    );
  } catch {
    return "[redacted-unsupported]";
  }
}

function sanitizeField(record: object, key: string, depth: number): unknown {
  if (SENSITIVE_KEY.test(key)) return "[redacted]";
  try {
    return sanitizeDiagnosticContext(Reflect.get(record, key), depth + 1);
  } catch {
    return "[redacted-unsupported]";
  }
}

function describeError(error: Error): { name: string; message: string; code: string } {
  const code = "code" in error ? error.code : "";
  return { name: error.name, message: redactDiagnosticText(error.message), code: redactDiagnosticText(code) };
}

/** Some values refuse to become text. */
export function toText(value: unknown): string {
  try {
    return String(value);
  } catch {
    return "";
  }
}
