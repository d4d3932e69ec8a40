import { type Fields, isRecord, toFields } from "../core/rules/cloudValues";
import type { TeamProfile } from "../core/rules/profiles";
import { firstText, toLowerText, toText } from "../core/rules/text";
import { type BaseValues, customerFormBaseFieldIds } from "./customerFormConfig";

interface FormCustomerEdit {
  /** The buyer's order, or their answers to the form. */
  order: Fields;
  /** Answers that the order doesn't hold itself. */
  form?: Fields;
  customer: Partial<BaseValues>;
  formId: string;
  updatedAt: string;
  profile: Pick<TeamProfile, "id" | "name"> | null;
}

/** The changes to an order after its buyer was corrected. The order names the buyer in several places. */
export function buildFormCustomerEditPatch({ order, form, customer, formId, updatedAt, profile }: FormCustomerEdit) {
  const snapshot = toFields(order.customerSnapshot);
  const publicFormId = firstText(formId, order.publicFormId, snapshot.publicFormId);
  const values = Object.fromEntries(customerFormBaseFieldIds.map((id) => [id, customer[id] ?? ""])) as BaseValues;
  const answers = snapshot.answers ?? order.formAnswers ?? form?.answers;
  const customerSnapshot = {
    ...snapshot,
    ...values,
    id: publicFormId || firstText(snapshot.id, order.customerId),
    publicFormId,
    ...(answers !== undefined && { answers: replaceBaseFieldAnswers(answers, values) }),
  };
  const orderPatch = {
    customerName: values.name,
    customerPhone: values.phone,
    customerDocument: values.document,
    customerEmail: values.email,
    customerAddress: values.address,
    customerCity: values.city,
    customerSnapshot,
    ...(order.formAnswers !== undefined && { formAnswers: replaceBaseFieldAnswers(order.formAnswers, values) }),
    updatedAt,
    editedFromPosAt: updatedAt,
    editedByProfileId: toText(profile?.id).trim(),
    editedByProfileName: toText(profile?.name).trim(),
  };
  return { customerSnapshot, orderPatch };
}

/** Answers are stored as a list, or by the ids of their questions. Answers to the store's own questions stay. */
function replaceBaseFieldAnswers(answers: unknown, values: BaseValues): unknown {
  const known: Fields = values;
  if (Array.isArray(answers)) {
    return answers.map((answer: unknown) => {
      const { id, key } = toFields(answer);
      const fieldId = toLowerText(id || key).trim();
      return isRecord(answer) && fieldId in known ? { ...answer, value: known[fieldId] } : answer;
    });
  }
  if (!isRecord(answers)) return answers;
  return Object.fromEntries(Object.entries(answers).map(([id, value]) => [id, known[id] ?? value]));
}
