/*
 * Lists the card surcharges as a liability, with one row for each sale that has one. The accounts
 * and the state of reconciliation are fixed texts; only the date, reference, customer, payment
 * method and amount come from the sale.
 */
import { getCardSurchargeAmount } from "../../../core/rules/saleFinance";
import { firstText } from "../../../core/rules/text";
import type { FinanceSale } from "../../records/financeRecord";
import type { SheetRow } from "../worksheet";
import { getRecordDate, getSaleCustomer, getSaleReference } from "./cells";

/** Money that only passes through the store: the surcharge that buyers paid for using a card. */
export function buildThirdPartyRows(sales: readonly FinanceSale[]): SheetRow[] {
  // Sales whose surcharge is zero or negative are left out, so each Valor is above zero.
  const rows = sales
    .filter((sale) => getCardSurchargeAmount(sale) > 0)
    .map((sale) => ({
      Fecha: getRecordDate(sale),
      Referencia: getSaleReference(sale),
      Cliente: getSaleCustomer(sale),
      MetodoPago: firstText(sale.paymentMethod) || "-",
      Concepto: "Recargo de tarjeta destinado a pasarela o adquirente",
      Clasificacion: "Pasivo - valor recibido para terceros",
      Cuenta_Contable_Referencia: "2815 - Ingresos recibidos para terceros",
      Subcuenta_Referencia: "281505 - Valores recibidos para terceros",
      Tercero_Beneficiario: "Pasarela o adquirente por conciliar",
      Valor: getCardSurchargeAmount(sale),
      Estado_Conciliacion: "Pendiente de conciliar con la liquidacion del proveedor",
    }));
  // Without any surcharge, a single row says so, and its one key becomes the only heading.
  return rows.length ? rows : [{ Estado_Conciliacion: "Sin recargos de tarjeta para terceros en el periodo" }];
}
