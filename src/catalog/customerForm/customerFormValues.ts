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

/**
 * The values that a buyer has entered, by the ids of the fields. A value is a list if several options can be chosen.
 */
export type CustomerFormValues = BaseValues & Record<string, CustomerFormValue>;
export type CustomerFormValue = string | string[];

interface CustomerFormAnswer {
  id: string;
  label: string;
  type: string;
  value: CustomerFormValue;
}

/** A filled-in form, as the store keeps it. */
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

/** Returns a typed value in the form that its field keeps. Numbers in the store's own questions may have decimals. */
export function cleanCustomerFormValue(fieldId: string, value: CustomerFormValue): CustomerFormValue {
  if (fieldId === "phone" || fieldId === "document") return digitsOnly(value);
  return fieldId === "email" ? toLowerText(value).trim() : value;
}

/** Clears the values of fields that the store no longer shows. */
export function clearHiddenCustomerFormValues(
  values: CustomerFormValues,
  catalog: CustomerFormHolder,
): CustomerFormValues {
  const visible = getVisibleCustomerFormFields(normalizePublicCustomerFormConfig(catalog)).map(({ id }) => id);
  const hidden = customerFormBaseFieldIds.filter((id) => !visible.includes(id));
  return { ...values, ...Object.fromEntries(hidden.map((id) => [id, ""])) };
}

/** Removes options that are no longer offered, such as those chosen on an earlier visit. */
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

/** Returns the filled-in values of the fields that this store or catalog shows. */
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

/**
 * Returns the values to fill in the same form again. Answers to the form's questions take precedence over the buyer's
 * other data.
 */
export function getCustomerFormValues(record: object): CustomerFormValues {
  const buyer = toFields(record);
  const answers = asArray(buyer.answers).filter(isRecord);
  return {
    ...cleanCustomerForm(readCustomerForm(buyer, false)),
    ...Object.fromEntries(answers.map(({ id, value }) => [toText(id).trim(), readAnswer(value)])),
  };
}
