import { type Fields, toFields } from "../../core/rules/cloudValues";
import { capitalizeWords, firstText } from "../../core/rules/text";
import { isPublicFormRecord } from "./buyers/buyer";

export const getInboxKind = (order: Fields): string => (isPublicFormRecord(order) ? "Formulario" : "Pedido");

/** Empty for somebody who didn't say. */
export function getInboxBuyerName({ customerSnapshot, formAnswers, customerName }: Fields): string {
  return capitalizeWords(firstText(toFields(customerSnapshot || formAnswers).name, customerName));
}
