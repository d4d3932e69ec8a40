import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, digitsOnly, toLowerText, toText } from "../../core/rules/text";
import { cleanCustomerForm, readCustomerForm } from "../../customers/customerEdit/customerForm";
import {
  type BaseValues,
  type CustomerFormConfig,
  type CustomerFormHolder,
  customerFormBaseFieldIds,
  getVisibleCustomerFormFields,
  isChoice,
  normalizePublicCustomerFormConfig,
} from "../../customers/customerFormConfig";
import { normalizeSubmittedFormProducts, type SelectedFormProduct } from "./formProducts";

/** What a buyer has written so far, by the ids of the fields. Only where they may choose several is it a list. */
export type CustomerFormValues = BaseValues & Record<string, CustomerFormValue>;
export type CustomerFormValue = string | string[];

interface CustomerFormAnswer {
  id: string;
  label: string;
  type: string;
  value: CustomerFormValue;
}

/** What a form says, as the store keeps it. */
export interface CustomerFormRecord extends BaseValues {
  answers: CustomerFormAnswer[];
  selectedProducts: SelectedFormProduct[];
}

export const emptyCustomerFormValues: Readonly<CustomerFormValues> = Object.freeze({
  name: "",
  phone: "",
  document: "",
  email: "",
  address: "",
  neighborhood: "",
  city: "",
  department: "",
});

/** As a field keeps what is typed into it. A number that the store asks for besides may have decimals. */
export function cleanCustomerFormValue(fieldId: string, value: CustomerFormValue): CustomerFormValue {
  if (fieldId === "phone" || fieldId === "document") return digitsOnly(value);
  return fieldId === "email" ? toLowerText(value).trim() : value;
}

/** What the store no longer asks, it doesn't want to know. */
export function clearHiddenCustomerFormValues(
  values: CustomerFormValues,
  catalog: CustomerFormHolder,
): CustomerFormValues {
  const visible = getVisibleCustomerFormFields(normalizePublicCustomerFormConfig(catalog)).map(({ id }) => id);
  const hidden = customerFormBaseFieldIds.filter((id) => !visible.includes(id));
  return { ...values, ...Object.fromEntries(hidden.map((id) => [id, ""])) };
}

/** A choice as it is offered now: an option that somebody took on an earlier visit may be gone. */
export function keepOfferedChoices(values: CustomerFormValues, catalog: CustomerFormHolder): CustomerFormValues {
  const questions = getVisibleCustomerFormFields(normalizePublicCustomerFormConfig(catalog)).filter(isChoice);
  const choices = questions.map(({ id, type, options }) => {
    const value = values[id] ?? "";
    const taken = Array.isArray(value) ? value : type === "single" ? [value] : value.split("|");
    const chosen = taken.filter((option) => options.includes(option));
    return [id, type === "single" ? (chosen[0] ?? "") : chosen];
  });
  return { ...values, ...Object.fromEntries(choices) };
}

/** What somebody has filled in, of what this store or catalog asks. */
export function describeCustomerForm(
  catalog: CustomerFormHolder,
  values: object,
  selectedProducts: unknown = [],
): CustomerFormRecord {
  const config = normalizePublicCustomerFormConfig(catalog);
  const base = cleanCustomerForm(readCustomerForm(values, false));
  return {
    ...base,
    answers: getVisibleCustomerFormAnswers(config, { ...values, ...base }),
    selectedProducts: config.productSelectorEnabled ? normalizeSubmittedFormProducts(selectedProducts) : [],
  };
}

function getVisibleCustomerFormAnswers(
  config: CustomerFormConfig,
  values: Partial<Record<string, unknown>>,
): CustomerFormAnswer[] {
  return getVisibleCustomerFormFields(config)
    .map(({ id, label, type }) => ({ id, label, type, value: readAnswer(values[id]) }))
    .filter(({ value }) => value.length > 0);
}

export const readAnswer = (value: unknown): CustomerFormValue =>
  Array.isArray(value) ? value.map(toText) : toText(value);

/** The same form again, to be filled in. What a buyer answered to a question counts before what else is known of them. */
export function getCustomerFormValues(record: object): CustomerFormValues {
  const buyer = toFields(record);
  const answers = asArray(buyer.answers).filter(isRecord);
  return {
    ...cleanCustomerForm(readCustomerForm(buyer, false)),
    ...Object.fromEntries(answers.map(({ id, value }) => [toText(id).trim(), readAnswer(value)])),
  };
}
