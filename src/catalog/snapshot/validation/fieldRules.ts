import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { buildIssue, hasOwnField, reportDisallowedFields, type SnapshotValidationIssue } from "./validationIssues";

/** A rule for published settings. Each block of settings has a table of them. */
export interface FieldRule {
  fields: readonly string[];
  accepts: (value: unknown) => boolean;
  message: string;
}

/** Checks only the fields that exist. */
export function checkFields(record: Fields, rules: readonly FieldRule[], prefix: string): SnapshotValidationIssue[] {
  const rulesOfPresent = rules.map((rule) => ({
    ...rule,
    fields: rule.fields.filter((field) => hasOwnField(record, field)),
  }));
  return checkRequiredFields(record, rulesOfPresent, prefix);
}

/** Checks all fields of the rules. A missing field is refused like any other invalid value. */
export function checkRequiredFields(
  record: Fields,
  rules: readonly FieldRule[],
  prefix: string,
): SnapshotValidationIssue[] {
  return rules.flatMap(({ fields, accepts, message }) =>
    fields.filter((field) => !accepts(record[field])).map((field) => buildIssue(prefix + field, message)),
  );
}

interface BlockCheck {
  holder: Fields;
  field: string;
  /** The path of the holder. It ends with a dot. */
  prefix: string;
  notARecord: string;
  allowedFields: readonly string[];
}

/** Checks a record within the settings. Its content is only checked if it really is a record. */
export function checkBlock(
  { holder, field, prefix, notARecord, allowedFields }: BlockCheck,
  checkContent: (block: Fields, prefix: string) => SnapshotValidationIssue[],
): SnapshotValidationIssue[] {
  if (!hasOwnField(holder, field)) return [];
  const [block, path] = [holder[field], prefix + field];
  if (!isRecord(block)) return [buildIssue(path, notARecord)];
  return [...reportDisallowedFields(block, allowedFields, `${path}.`), ...checkContent(block, `${path}.`)];
}

export const isBoolean = (value: unknown): value is boolean => typeof value === "boolean";

export const isOneOf =
  (...options: readonly unknown[]) =>
  (value: unknown) =>
    options.includes(value);

/** Accepts numbers from `min` to `max`. A number written as text isn't accepted. */
export const isNumberWithin =
  (min: number, max = Number.MAX_VALUE) =>
  (value: unknown): boolean =>
    typeof value === "number" && value >= min && value <= max;

export const isWholeNumberWithin =
  (min: number, max = Number.MAX_VALUE) =>
  (value: unknown) =>
    Number.isInteger(value) && isNumberWithin(min, max)(value);

export const isPositive = (value: unknown) => isNumberWithin(0)(value) && value !== 0;

export const isListWithin =
  (min: number, max: number) =>
  (value: unknown): value is unknown[] =>
    Array.isArray(value) && value.length >= min && value.length <= max;

export const isTextOfAtMost =
  (length: number) =>
  (value: unknown): value is string =>
    typeof value === "string" && value.length <= length;

/** Counts an emoji as one character, like the person who typed it. */
export const countCharacters = (text: string) => [...text].length;

export const isTextLike = (form: RegExp) => (value: unknown) => typeof value === "string" && form.test(value);

export const isColour = isTextLike(/^#[\da-f]{6}$/i);
