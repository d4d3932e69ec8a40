/*
 * Puts a sale into one wide row: what was sold, shipping, the marketplace's amounts, cost and
 * profit. Revenue, cost and profit come from the shared sale rules, so this code only picks,
 * counts and rounds. Some values stand in two columns under different names, and adding up both
 * would count them twice. The shipping extra is worked out here and is also used by the shipping
 * sheet.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { normalizeMarketplaceFinancials } from "../../../core/rules/marketplaceFinancials";
import { toAmount } from "../../../core/rules/recordAmounts";
import {
  getCardSurchargeAmount,
  getSaleItemsCost,
  getSaleNetProfit,
  getSaleNetRevenue,
  getShippingProviderCost,
  getShippingSubsidyAmount,
} from "../../../core/rules/saleFinance";
import { asArray, firstText } from "../../../core/rules/text";
import type { FinanceSale } from "../../records/financeRecord";
import { getRecordDate, getSaleCustomer, getSaleReference, sumOf } from "./cells";

/** All that a sale brought in and cost. */
export function buildFinanceSalesSheetRow(sale: FinanceSale) {
  // Read for each sale, including those of no marketplace. Without a provider the channel comes
  // from the sale's own fields, and the marketplace's gross amount is set to 0.
  const marketplace = normalizeMarketplaceFinancials(sale);
  const { channel, source, status, paymentStatus } = sale;
  const items = asArray(sale.items).map(toFields);
  // Fills both Total and Valor_Vendido, and is the base of the margin. A total of 0 or less gives
  // a margin of 0 instead of a division by zero.
  const total = toAmount(sale.total);
  // Fills both Envio_Separado and Domicilio.
  const shippingCost = getShippingProviderCost(sale);
  // Fills both Capital_Costo and Capital.
  const cost = getSaleItemsCost(sale);
  // The margin is a percentage with two decimals: a profit of 12345 on a total of 50000 is 0.2469,
  // which is rounded as 2469 and divided by 100 to give 24.69.
  const profit = getSaleNetProfit(sale);
  return {
    Fecha: getRecordDate(sale),
    Referencia: getSaleReference(sale),
    Cliente: getSaleCustomer(sale),
    Canal: firstText(marketplace.provider, channel, source) || "Quorvi",
    Estado: firstText(status, paymentStatus) || "Registrada",
    MetodoPago: firstText(sale.paymentMethod) || "-",
    Items: items.length,
    Unidades: sumOf(items, ({ quantity }) => toAmount(quantity)),
    Subtotal: toAmount(sale.subtotal),
    Descuento_Pct: `${toAmount(sale.discountPercent)}%`,
    Descuento_Valor: toAmount(sale.discountAmount),
    Descuento_Productos: sumOf(items, (item) => toAmount(item.unitDiscountAmount) * toAmount(item.quantity)),
    Extra_Venta: toAmount(sale.extraProfitAmount),
    Extra_Envio: getShippingExtra(sale),
    Total: total,
    Valor_Vendido: total,
    Envio_Separado: shippingCost,
    Domicilio: shippingCost,
    Envio_Cobrado_Cliente: toAmount(toFields(sale.shipping).amount),
    Subsidio_Logistico_Aplicado_Productos: getShippingSubsidyAmount(sale),
    Recargo_Tarjeta_Para_Terceros: getCardSurchargeAmount(sale),
    Canal_Marketplace: marketplace.provider || "-",
    Venta_Bruta_Marketplace: marketplace.provider ? marketplace.grossAmount : 0,
    Pago_Cliente_Productos_Marketplace: marketplace.customerPaidAmount,
    Envio_Cobrado_Comprador_Marketplace: marketplace.buyerShippingAmount,
    Impuestos_Informados_Marketplace: marketplace.taxAmount,
    Total_Cobrado_Marketplace: marketplace.chargedAmount,
    Comision_Marketplace: marketplace.platformCommission,
    Costo_Logistico_Marketplace: marketplace.sellerShippingCost,
    Descuento_Asumido_Vendedor: marketplace.sellerDiscount,
    Descuento_Asumido_Plataforma: marketplace.platformDiscount,
    Retenciones_Marketplace: marketplace.taxWithholding,
    Neto_Por_Recibir_Marketplace: marketplace.netReceivable,
    Ingreso_Operativo_Neto_Marketplace: marketplace.netOperatingRevenue,
    Valor_Final_Libre_Vendedor_Marketplace: marketplace.sellerNetProceeds,
    Ingreso_Propio: getSaleNetRevenue(sale),
    Capital_Costo: cost,
    Capital: cost,
    Ganancia: profit,
    Margen_Sobre_Venta_Pct: total > 0 ? Math.round((profit / total) * 10_000) / 100 : 0,
    Vendedor: firstText(sale.sellerName) || "-",
  };
}

/** What the buyer paid for shipping beyond what it cost. */
export function getShippingExtra(sale: FinanceSale): number {
  // Shipping charged at 9000 that cost 7000 leaves 2000. If it cost 12000 the extra is 0, not
  // -3000. A sale with shipping turned off has none, even if an amount is still recorded.
  const { enabled, amount } = toFields(sale.shipping);
  return enabled ? Math.max(0, toAmount(amount) - getShippingProviderCost(sale)) : 0;
}
