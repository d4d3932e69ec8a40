import type { PremiumFormField } from "./formFields";

/** A question of a page's form, with the id under which its answer is stored. */
export interface FormQuestion extends PremiumFormField {
  answerId: string;
}

/** The prefix of ids for questions that only this form has. */
const OWN_ANSWER = "custom-";

/**
 * Lists the questions of a form. Those for personal details get the same ids as in all other forms, so that the store
 * finds the answers in the same place.
 */
export function listFormQuestions(fields: readonly PremiumFormField[]): FormQuestion[] {
  const known = new Set<string>();
  return fields.filter(canBeAnswered).map((field) => {
    const detail = findPersonalDetail(field);
    const answerId = detail && !known.has(detail) ? detail : `${OWN_ANSWER}${field.id}`;
    known.add(answerId);
    return { ...field, answerId };
  });
}

/** Leaves out choices without options: a required one could never be answered. */
const canBeAnswered = ({ visibility, type, options }: PremiumFormField) =>
  visibility !== "hidden" && (options.length > 0 || (type !== "single" && type !== "multiple"));

function findPersonalDetail({ id, type, label }: PremiumFormField): "name" | "phone" | "email" | undefined {
  if (type === "phone" || type === "email") return type;
  return type === "text" && (id === "name" || /^nombre/i.test(label.trim())) ? "name" : undefined;
}

/** Describes the same questions in the format of the store's forms for customers. */
export function describeAskedForm(fields: readonly PremiumFormField[]) {
  const own = listFormQuestions(fields).filter(({ answerId }) => answerId.startsWith(OWN_ANSWER));
  const asked = own.map(({ answerId, label, type, visibility, options }, order) => ({
    id: answerId,
    label: label || "Respuesta",
    type: type === "single" || type === "multiple" ? type : "text",
    state: visibility,
    options,
    order,
  }));
  return { publicCustomerFormConfig: { fields: asked } };
}
