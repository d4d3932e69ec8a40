import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isLocalImageSource, isSafeHttpUrl } from "../../../core/rules/safeAddresses";
import { toText } from "../../../core/rules/text";

export interface SnapshotValidationIssue {
  /** The first two keep a catalog from being published, and from being shown. */
  severity: "critical" | "high" | "medium";
  /** From the snapshot's root, such as "products.0.images.1"; empty for all of it. */
  path: string;
  message: string;
}

/** What all checks of a snapshot share. Each gives its issues in the order in which it looks, and none fails. */
export function buildIssue(
  path: string,
  message: string,
  severity: SnapshotValidationIssue["severity"] = "high",
): SnapshotValidationIssue {
  return { severity, path, message };
}

export function isBlockingIssue({ severity }: SnapshotValidationIssue): boolean {
  return severity !== "medium";
}

/** A refusal, with all that was found: the person reads the message, and the log tells which product it was. */
export class SnapshotValidationError extends Error {
  constructor(
    message: string,
    readonly issues: SnapshotValidationIssue[],
  ) {
    super(message);
    this.name = "SnapshotValidationError";
  }
}

/** A field without a value isn't written into the published file: it counts as missing. */
export function hasOwnField(record: Fields, field: string): boolean {
  return Object.hasOwn(record, field) && record[field] !== undefined;
}

/** The prefix ends with a dot, or is empty. */
export function reportDisallowedFields(
  record: unknown,
  allowedFields: readonly string[],
  prefix: string,
): SnapshotValidationIssue[] {
  const fields = toFields(record);
  return Object.keys(fields)
    .filter((field) => hasOwnField(fields, field) && !allowedFields.includes(field))
    .map((field) => buildIssue(prefix + field, "Campo no permitido en snapshot publico."));
}

export const UPLOAD_IMAGE_FIRST = "Sube esta imagen a Storage antes de publicar.";

export function checkPublicImageUrl(value: unknown, path: string): SnapshotValidationIssue[] {
  if (!value) return [];
  if (isLocalImageSource(value)) return [buildIssue(path, UPLOAD_IMAGE_FIRST)];
  return isSafeHttpUrl(value) ? [] : [buildIssue(path, "Imagen no segura.")];
}

/** Also one that was never closed. What stands between quotes may hold the sign that would end it. */
const TAG = /<[a-z/!?](?:"[^"]*"|'[^']*'|[^>])*/gi;
const SCRIPT_SIGNS = /^<script|onerror|onclick|javascript:|data:|blob:/i;

/** Whether a tag could run a script. A text may speak of anything: "Plan de data: 5 GB". */
export function hasUnsafeHtml(html: unknown): boolean {
  const tags = toText(html).match(TAG) ?? [];
  return tags.some((tag) => SCRIPT_SIGNS.test(tag));
}

/** The path leads through records, such as "store.name". */
export function hasPresentValue(record: unknown, path: string): boolean {
  const value = path.split(".").reduce((holder: unknown, field) => toFields(holder)[field], record);
  return value !== undefined && value !== null && value !== "";
}
