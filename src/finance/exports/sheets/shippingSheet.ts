/*
 * Lists the sales that have shipping turned on, with what the customer paid, what the shipping
 * cost and who managed it. The extra comes from the sales sheet's own function, so both sheets
 * show the same figure for a sale. Rows keep the order of the given sales.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { toAmount } from "../../../core/rules/recordAmounts";
import { getShippingProviderCost, getShippingSubsidyAmount } from "../../../core/rules/saleFinance";
import { firstText } from "../../../core/rules/text";
import { getEnvios99GuideNumber } from "../../../sales/parcel/envios99Guide";
import type { FinanceSale } from "../../records/financeRecord";
import { getRecordDate, getSaleReference } from "./cells";
import { getShippingExtra } from "./salesSheet";

export function buildShippingRows(sales: readonly FinanceSale[]) {
  return sales
    .filter(({ shipping }) => toFields(shipping).enabled)
    .map((sale) => ({
      Fecha: getRecordDate(sale),
      Referencia: getSaleReference(sale),
      Gestion: getShippingManager(sale),
      Cobrado_Cliente: toAmount(toFields(sale.shipping).amount),
      Valor_Logistico_Separado: getShippingProviderCost(sale),
      Extra_Ganancia_Envio: getShippingExtra(sale),
      Subsidio_Desde_Productos: getShippingSubsidyAmount(sale),
      Nota: "El valor logistico se controla por separado. Solo el extra o subsidio afecta la ganancia de ventas.",
    }));
}

function getShippingManager(sale: FinanceSale): string {
  // A provider named in the quote wins over one named in envios99, and both win over the
  // fallbacks. With neither, a carrier's name or a guide number gives "99envios", and a parcel
  // with none of these is the store's own.
  const { quoteSnapshot, envios99, carrierName } = toFields(sale.shipping);
  const carrier = firstText(toFields(quoteSnapshot).provider, toFields(envios99).provider);
  // Until its parcel has a guide, a sale only names the carrier: the quote is in its order.
  const isByCarrier = carrierName || (envios99 && getEnvios99GuideNumber(sale));
  return carrier || (isByCarrier ? "99envios" : "Comercio");
}
