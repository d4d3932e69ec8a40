import type { Fields } from "../../../core/rules/cloudValues";
import { firstText, slugifyKeepingCase } from "../../../core/rules/text";
import { getEnvios99GuideNumber } from "../../../sales/parcel/envios99Guide";
import { toOrderDateKey } from "../../../sales/records/orderDates";

const LONGEST_NAME = 80;

export function buildGuidePdfFileName(order: Fields): string {
  const name = firstText(order.orderNumber, getEnvios99GuideNumber(order), order.id) || "guia";
  return `guia-99envios-${slugifyKeepingCase(name, LONGEST_NAME) || "pedido"}.pdf`;
}

/** The date is the shop's own: in the evening it is already tomorrow elsewhere. */
export const buildGuideBatchFileName = () => `guias-99envios-pendientes-${toOrderDateKey(new Date())}.pdf`;
