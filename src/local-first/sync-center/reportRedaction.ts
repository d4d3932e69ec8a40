import { toLowerText, toText } from "../../core/rules/text";

/** A credential and what follows its name. One may stand in another's place, so each is looked for in the whole text. */
const hideAfter = (name: string) => [new RegExp(`${name}\\s*[:=]\\s*[^\\s,;]+`, "gi"), `${name}=[redacted]`] as const;

const REDACTIONS = [
  [/bearer\s+[\w.-]+/gi, "bearer [redacted]"],
  [/token\s*[:=]\s*[\w.-]+/gi, "token=[redacted]"],
  hideAfter("secret"),
  hideAfter("password"),
  hideAfter("contrasena"),
  [/(^|[^\w.%+-])[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}/gi, "$1[email-redacted]"],
  [/\b(?:\+?57\s?)?3\d{2}[\s.-]?\d{3}[\s.-]?\d{4}\b/g, "[phone-redacted]"],
  [/\bAPP_USR-[a-z\d-]+/gi, "[mp-token-redacted]"],
] as const;

const DEFAULT_LENGTH = 220;
const SHORTEST = 20;
/** Looking for credentials in a text of megabytes would stop the page. */
const MAX_LENGTH_TO_READ = 5_000;

/** What may stand in a report that a shop sends to support. */
export function redactReportText(value: unknown, maxLength = DEFAULT_LENGTH): string {
  let text = toText(value).slice(0, MAX_LENGTH_TO_READ);
  for (const [secret, shown] of REDACTIONS) text = text.replace(secret, shown);
  return text.slice(0, Math.max(SHORTEST, maxLength || DEFAULT_LENGTH));
}

/** Enough to find the record, for whoever has it. */
export function maskReportIdentifier(value: unknown): string {
  const text = toText(value).trim();
  if (!text) return "";
  if (text.length <= 11) return `${text.slice(0, 1)}***`;
  return `${text.slice(0, 4)}...${text.slice(-4)}`;
}

export function maskReportEmail(value: unknown): string {
  const [, first, host] = /^([^@])[^@]*@(.+)$/.exec(toText(value).trim()) ?? [];
  return host ? `${first}***@${host}` : maskReportIdentifier(value);
}

const CATEGORIES = [
  ["permission", /permission|unauthoriz|denied|permiso|autorizaci/],
  ["network", /offline|network|unavailable|conexi[oó]n|timeout|deadline/],
  ["stock", /stock|inventario|ing-\d\d/],
  ["concurrent-change", /conflict|cambiaron|changed|concurren/],
  ["capacity", /quota|resource.exhausted|storage.full|espacio/],
] as const;

export function classifySyncErrorCategory(error: unknown) {
  const text = toLowerText(error);
  if (!text) return "none";
  return CATEGORIES.find(([, pattern]) => pattern.test(text))?.[0] ?? "other";
}
