import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isLocalImageSource, isSafeHttpUrl } from "../../../core/rules/safeAddresses";
import { toText } from "../../../core/rules/text";

export interface SnapshotValidationIssue {
  /** "critical" and "high" prevent a catalog from being published and shown. */
  severity: "critical" | "high" | "medium";
  /** The path from the snapshot's root, such as "products.0.images.1". Empty for the whole snapshot. */
  path: string;
  message: string;
}

/** Creates an issue. All checks of a snapshot return issues in the order in which they find them, and never throw. */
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

/**
 * Thrown when a catalog is refused, with all issues. People read the message, while the log shows which product is
 * concerned.
 */
export class SnapshotValidationError extends Error {
  constructor(
    message: string,
    readonly issues: SnapshotValidationIssue[],
  ) {
    super(message);
    this.name = "SnapshotValidationError";
  }
}

/**
 * Returns whether the field has a value. Undefined fields count as missing, because they aren't written into the
 * published file.
 */
export function hasOwnField(record: Fields, field: string): boolean {
  return Object.hasOwn(record, field) && record[field] !== undefined;
}

/** Reports the fields that aren't allowed. The prefix ends with a dot, or is empty. */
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

/** Finds tags, even if they aren't closed. A ">" within quotes doesn't end a tag. */
const TAG = /<[a-z/!?](?:"[^"]*"|'[^']*'|[^>])*/gi;
const SCRIPT_SIGNS = /^<script|onerror|onclick|javascript:|data:|blob:/i;

/**
 * Returns whether a tag could run a script. Only tags are checked, because a normal text may contain such words: "Plan
 * de data: 5 GB".
 */
export function hasUnsafeHtml(html: unknown): boolean {
  const tags = toText(html).match(TAG) ?? [];
  return tags.some((tag) => SCRIPT_SIGNS.test(tag));
}

/** Returns whether there is a value at a path such as "store.name". */
export function hasPresentValue(record: unknown, path: string): boolean {
  const value = path.split(".").reduce((holder: unknown, field) => toFields(holder)[field], record);
  return value !== undefined && value !== null && value !== "";
}
