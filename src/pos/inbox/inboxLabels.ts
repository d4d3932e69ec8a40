import type { Fields } from "../../core/rules/cloudValues";
import { isPublicFormRecord } from "./buyers/buyer";

export const getInboxKind = (order: Fields): string => (isPublicFormRecord(order) ? "Formulario" : "Pedido");
