import { type Fields, toFields } from "../core/rules/cloudValues";
import { asArray, firstText, toText } from "../core/rules/text";
import { customerFormBaseFieldIds } from "../customers/form/customerFormConfig";

/** One question of the store's form for buyers, or what the order itself says of its buyer. */
export interface FormAnswerRow {
  id: string;
  label: string;
  value: string;
}

/** Answers come as a list, which keeps the questions that were left empty, or by the ids of their questions. */
export function getOrderFormAnswers(order: Fields): FormAnswerRow[] {
  const answers =
    order.formAnswers ||
    toFields(order.publicFormSnapshot).answers ||
    toFields(order.customOrder).formAnswers ||
    listOwnAnswers(order);
  if (Array.isArray(answers)) return answers.map(toFields).map(readListedAnswer);
  return Object.entries(toFields(answers))
    .map(([id, value]) => ({ id: id.trim(), label: writeLabel(id), value: writeValue(value) }))
    .filter(({ value }) => value !== "");
}

/** What the store asks of its own accord. Who the buyer is may have been corrected since, and stands beside it. */
export const listOwnAnswers = ({ customerSnapshot }: Fields) =>
  asArray(toFields(customerSnapshot).answers).filter(
    (answer) => !(customerFormBaseFieldIds as readonly unknown[]).includes(toFields(answer).id),
  );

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
