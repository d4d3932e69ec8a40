/*
 * Lists the sales that went through a marketplace, with the amounts as
 * normalizeMarketplaceFinancials gives them; nothing is calculated here. Rows keep the order of
 * the given sales, as there is no sorting by date. Without such sales the sheet gets a single row
 * that says so.
 */
import { normalizeMarketplaceFinancials } from "../../../core/rules/marketplaceFinancials";
import type { FinanceSale } from "../../records/financeRecord";
import type { SheetRow } from "../worksheet";
import { getRecordDate, getSaleReference } from "./cells";

export function buildMarketplaceRows(sales: readonly FinanceSale[]): SheetRow[] {
  const rows = sales.flatMap((sale) => {
    const marketplace = normalizeMarketplaceFinancials(sale);
    // A sale without a provider wasn't made on a marketplace. The empty list makes flatMap leave
    // it out, while a returned object becomes one row. The texts on classification and
    // reconciliation are the same in each row: they tell the reader how to treat the amounts and
    // don't reflect a state of the sale.
    if (!marketplace.provider) return [];
    return {
      Fecha: getRecordDate(sale),
      Referencia: getSaleReference(sale),
      Canal: marketplace.provider === "mercadolibre" ? "Mercado Libre" : marketplace.provider,
      Venta_Bruta: marketplace.grossAmount,
      Pago_Cliente_Productos: marketplace.customerPaidAmount,
      Envio_Cobrado_Comprador: marketplace.buyerShippingAmount,
      Impuestos_Informados: marketplace.taxAmount,
      Total_Cobrado_Canal: marketplace.chargedAmount,
      Comision_Plataforma: marketplace.platformCommission,
      Costo_Logistico_Vendedor: marketplace.sellerShippingCost,
      Descuento_Asumido_Vendedor: marketplace.sellerDiscount,
      Descuento_Asumido_Marketplace: marketplace.platformDiscount,
      Gasto_Deducible_Operativo_Estimado: marketplace.marketplaceExpense,
      Retenciones_Por_Conciliar: marketplace.taxWithholding,
      Neto_Por_Recibir: marketplace.netReceivable,
      Ingreso_Operativo_Neto: marketplace.netOperatingRevenue,
      Valor_Final_Libre_Vendedor: marketplace.sellerNetProceeds,
      Clasificacion_Comision: "Gasto de venta - comisiones de plataforma",
      Clasificacion_Retencion: "Activo fiscal o cuenta por cobrar por conciliar; no es gasto automatico",
      Estado_Conciliacion: "Pendiente de conciliar con liquidacion del marketplace",
    };
  });
  return rows.length ? rows : [{ Estado_Conciliacion: "Sin movimientos de marketplaces en el periodo" }];
}
