import type { Fields } from "../../../core/rules/cloudValues";
import { firstText, slugifyKeepingCase } from "../../../core/rules/text";
import { getEnvios99GuideNumber } from "../../../shipping/guides/envios99Guide";

const LONGEST_NAME = 80;

export function buildGuidePdfFileName(order: Fields): string {
  const name = firstText(order.orderNumber, getEnvios99GuideNumber(order), order.id) || "guia";
  return `guia-99envios-${slugifyKeepingCase(name, LONGEST_NAME) || "pedido"}.pdf`;
}

export const buildGuideBatchFileName = () => `guias-99envios-pendientes-${new Date().toISOString().slice(0, 10)}.pdf`;
