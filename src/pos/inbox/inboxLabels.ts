import { isPublicFormRecord } from "../../catalog/catalogInbox";
import type { Fields } from "../../core/rules/cloudValues";

export const getInboxKind = (order: Fields): string => (isPublicFormRecord(order) ? "Formulario" : "Pedido");
