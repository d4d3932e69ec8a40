import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { customerFormBaseFieldIds } from "../../customers/customerFormConfig";

/** One question of the store's form for buyers, or what the order itself says of its buyer. */
export interface FormAnswerRow {
  id: string;
  label: string;
  value: string;
}

/** Answers come as a list, which keeps the questions that were left empty, or by the ids of their questions. */
export function getOrderFormAnswers(order: Fields): FormAnswerRow[] {
  const answers =
    order.formAnswers || toFields(order.publicFormSnapshot).answers || toFields(order.customOrder).formAnswers;
  if (Array.isArray(answers)) return answers.map(toFields).map(readListedAnswer);
  return Object.entries(toFields(answers))
    .map(([id, value]) => ({ id: id.trim(), label: writeLabel(id), value: writeValue(value) }))
    .filter(({ value }) => value !== "");
}

/**
 * The answers to the store's own questions. The others say who the buyer is: that may be corrected later, and is shown
 * apart.
 */
export function listOwnAnswers<Answer extends { id?: unknown }>(answers: readonly Answer[]): Answer[] {
  const baseFields: readonly unknown[] = customerFormBaseFieldIds;
  return answers.filter(({ id }) => !baseFields.includes(id));
}

function readListedAnswer({ id, key, label, title, name, value }: Fields, position: number): FormAnswerRow {
  return {
    id: firstText(id, key) || `field-${position}`,
    label: firstText(label, title, name, id, key) || `Campo ${position + 1}`,
    value: writeValue(value),
  };
}

/** "tipo_de-entrega" is "Tipo De Entrega". */
function writeLabel(id: string): string {
  return id
    .replace(/[_-]+/g, " ")
    .replace(/[\p{L}\p{M}\d]+/gu, (word) => word.charAt(0).toUpperCase() + word.slice(1))
    .trim();
}

function writeValue(value: unknown): string {
  if (!Array.isArray(value)) return toText(value).trim();
  return value
    .map((choice) => toText(choice).trim())
    .filter(Boolean)
    .join(", ");
}
