import type { PremiumFormField } from "./formFields";

/** What a page's form asks, with the id under which the store finds the answer. */
export interface FormQuestion extends PremiumFormField {
  answerId: string;
}

/** Of an answer to a question that only this form has. */
const OWN_ANSWER = "custom-";

/** Who somebody is, the store reads where every one of its forms says it. The rest are questions of this form. */
export function listFormQuestions(fields: readonly PremiumFormField[]): FormQuestion[] {
  const known = new Set<string>();
  return fields.filter(canBeAnswered).map((field) => {
    const detail = findPersonalDetail(field);
    const answerId = detail && !known.has(detail) ? detail : `${OWN_ANSWER}${field.id}`;
    known.add(answerId);
    return { ...field, answerId };
  });
}

/** A choice without options would hold up whoever has to make it. */
const canBeAnswered = ({ visibility, type, options }: PremiumFormField) =>
  visibility !== "hidden" && (options.length > 0 || (type !== "single" && type !== "multiple"));

function findPersonalDetail({ id, type, label }: PremiumFormField): "name" | "phone" | "email" | undefined {
  if (type === "phone" || type === "email") return type;
  return type === "text" && (id === "name" || /^nombre/i.test(label.trim())) ? "name" : undefined;
}

/** The same questions as a form of the store's customers has them. */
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
