/*
 * Labels a row "Formulario" if it's a public form, otherwise "Pedido".
 */
import type { Fields } from "../../core/rules/cloudValues";
import { isPublicFormRecord } from "../../sales/inbox/catalogInbox";

export const getInboxKind = (order: Fields): string => (isPublicFormRecord(order) ? "Formulario" : "Pedido");
