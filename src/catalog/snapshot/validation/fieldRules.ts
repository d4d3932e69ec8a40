import { type Fields, isRecord } from "../../../core/rules/cloudValues";
import { buildIssue, hasOwnField, reportDisallowedFields, type SnapshotValidationIssue } from "./validationIssues";

/** What a published setting may be, as the tables of each block say it. */
export interface FieldRule {
  fields: readonly string[];
  accepts: (value: unknown) => boolean;
  message: string;
}

/** Missing fields pass. */
export function checkFields(record: Fields, rules: readonly FieldRule[], prefix: string): SnapshotValidationIssue[] {
  const rulesOfPresent = rules.map((rule) => ({
    ...rule,
    fields: rule.fields.filter((field) => hasOwnField(record, field)),
  }));
  return checkRequiredFields(record, rulesOfPresent, prefix);
}

/** Missing fields are refused like any value that the rule doesn't accept. */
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
  /** Where the holder stands, with a dot at its end. */
  prefix: string;
  notARecord: string;
  allowedFields: readonly string[];
}

/** A record within the settings. What is in it is looked at only when it is one. */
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

/** Both included. A number that was written as text is none. */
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

/** An emoji counts as one, as it does for the person who typed it. */
export const countCharacters = (text: string) => [...text].length;

export const isTextLike = (form: RegExp) => (value: unknown) => typeof value === "string" && form.test(value);

export const isColour = isTextLike(/^#[\da-f]{6}$/i);
