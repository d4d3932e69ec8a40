/*
 * Sums the sales, settles how much of the purchases capital has paid, and lays the results out as
 * the rows of a summary sheet. The sums of the sales go first into the settlement, together with
 * the movements and the opening balances. The share that comes out of it is then taken from the
 * capital balance and given to the profit balance. The helpers return short tuples, and
 * buildSummaryRows alone turns these into rows with headings. Some lines are contained in others,
 * so the column of amounts has no meaningful total.
 */
import { settlePurchases } from "../../../core/rules/availableMoney";
import { toFields } from "../../../core/rules/cloudValues";
import { normalizeMarketplaceFinancials } from "../../../core/rules/marketplaceFinancials";
import { toAmount, withoutDust } from "../../../core/rules/recordAmounts";
import {
  getCardSurchargeAmount,
  getSaleItemsCost,
  getSaleNetProfit,
  getSaleNetRevenue,
  getSaleTip,
  getShippingProviderCost,
  getShippingSubsidyAmount,
} from "../../../core/rules/saleFinance";
import { sumAvailable } from "../../panel/figures";
import type { FinanceRecord, FinanceSale } from "../../records/financeRecord";
import { sumOpeningBalances } from "../../wallets/openingBalances";
import type { SheetRow } from "../worksheet";
import type { buildCapitalProfitRows } from "./capitalProfitSheet";
import { sumOf } from "./cells";
import { getShippingExtra } from "./salesSheet";
import type { ExportedWallets } from "./walletSheets";

interface SummarySource extends ExportedWallets {
  sales: readonly FinanceSale[];
  /** Finance records, except those of accounts. */
  movements: readonly FinanceRecord[];
  /**
   * Comes ready-made from the capital and profit sheet, so that the fund totals here rest on the
   * same rows as that sheet.
   */
  movementRows: ReturnType<typeof buildCapitalProfitRows>;
  /**
   * Not used directly in this code. It reaches sumOpeningBalances along with the rest of the
   * source.
   */
  closedAt: string;
}

/**
 * The places matter, as they are taken apart by position. Without an account the row gets no
 * Cuenta_Referencia key, while an empty string gives it an empty cell.
 */
type SummaryLine = [concept: string, kind: string, amount: number, account?: string];

/** The year in some twenty amounts. */
export function buildSummaryRows(source: SummarySource): SheetRow[] {
  const { sales } = source;
  const revenue = sumOf(sales, getSaleNetRevenue);
  const cost = sumOf(sales, getSaleItemsCost);
  const profit = sumOf(sales, getSaleNetProfit);
  const tips = sumOf(sales, getSaleTip);
  // Tips go in apart from the profit, since they belong to the staff. Further down they join the
  // cost as the start of the capital balance.
  const available = sumAvailable({ profit, cost, tips }, source.movements);
  // Only the split is needed here. With a cost of 60,000, no tips and 10,000 of purchases paid by
  // capital, the capital balance starts from 50,000 and the profit balance from the profit plus
  // 10,000. The sum of both stays the same.
  const { paidByCapital } = settlePurchases(available, sumOpeningBalances(source));
  // The order here is the order of the rows. The first line has an account, if only an empty one,
  // so all four headings already appear in the first row.
  const lines: SummaryLine[] = [
    ...listSalesLines(sales),
    [
      "Ingreso propio de ventas",
      "Productos y extras; excluye domicilios y recargos para terceros",
      ...([revenue, ""] as const),
    ],
    ["Capital o costo de ventas", "Costo de ventas", cost, ""],
    ["Ganancia estimada", "Ingreso propio menos costo", profit, ""],
    ...listTipLines(tips),
    ...listWalletLines(source),
    ...listPurchaseLines(paidByCapital),
    ...listFundLines(source, "Capital", cost + tips - paidByCapital),
    ...listFundLines(source, "Ganancias", profit + paidByCapital),
    ...listExtraLines(sales),
  ];
  return lines.map(([Concepto, Clasificacion, Monto, account]) => ({
    Concepto,
    Clasificacion,
    Monto,
    ...(account !== undefined && { Cuenta_Referencia: account }),
  }));
}

/** Left out for shops, which get no tips. */
const listTipLines = (tips: number): SummaryLine[] =>
  tips > 0 ? [["Propinas para el personal", "Pasivo - no constituye ingreso ni ganancia", tips, ""]] : [];

/** Left out for shops, whose purchases don't lower the profit. */
const listPurchaseLines = (paidByCapital: number): SummaryLine[] =>
  paidByCapital > 0
    ? [
        [
          "Compras pagadas con capital",
          "Ya restadas de la ganancia como costo de ventas; restan del saldo de capital y suman al de ganancias",
          withoutDust(paidByCapital),
        ],
      ]
    : [];

function listSalesLines(sales: readonly FinanceSale[]): SummaryLine[] {
  // Normalized once, for the five marketplace sums below.
  const marketplaces = sales.map(normalizeMarketplaceFinancials);
  // These lines stay when their sums are zero, unlike those for tips and for purchases paid by
  // capital.
  return [
    [
      "Total de ventas contabilizadas",
      "Valor de ventas; puede incluir saldos por cobrar, no equivale a efectivo recibido",
      ...([sumOf(sales, ({ total }) => toAmount(total)), ""] as const),
    ],
    ["Envios separados de la venta", "Valor logistico separado", sumOf(sales, getShippingProviderCost), ""],
    [
      "Subsidios logisticos aplicados a productos",
      "Descuento comercial asumido por la tienda; reduce ingreso propio y ganancia",
      sumOf(sales, getShippingSubsidyAmount),
      "Descuentos comerciales / costo logistico asumido",
    ],
    [
      "Recargos de tarjeta para terceros",
      "Pasivo - no constituye ingreso ni ganancia",
      ...([sumOf(sales, getCardSurchargeAmount), "2815 / 281505"] as const),
    ],
    [
      "Comisiones, logistica y descuentos de marketplaces",
      "Gasto operativo del canal - reduce utilidad",
      sumOf(marketplaces, ({ marketplaceExpense }) => marketplaceExpense),
      "Gastos de venta / comisiones por conciliar",
    ],
    [
      "Envios cobrados al comprador por marketplaces",
      "Valor logistico separado del ingreso de mercancia",
      sumOf(marketplaces, ({ buyerShippingAmount }) => buyerShippingAmount),
      "Valores logisticos por conciliar",
    ],
    [
      "Impuestos informados por marketplaces",
      "Impuestos trasladados o recaudados por conciliar",
      sumOf(marketplaces, ({ taxAmount }) => taxAmount),
      "Impuestos por conciliar",
    ],
    [
      "Retenciones de marketplaces",
      "Activo fiscal o cuenta por cobrar - no reduce utilidad automaticamente",
      sumOf(marketplaces, ({ taxWithholding }) => taxWithholding),
      "Retenciones por conciliar",
    ],
    [
      "Neto por recibir de marketplaces",
      "Cuenta por cobrar al canal",
      sumOf(marketplaces, ({ netReceivable }) => netReceivable),
      "Cuentas por cobrar a marketplaces",
    ],
  ];
}

function listWalletLines({ cashOnDeliveryWallet, deliveryWallet }: SummarySource): SummaryLine[] {
  const account = "Control interno Quorvi";
  // A store without one of these wallets still gets the line, with a balance of 0.
  return [
    ["Saldo contra entrega", "Saldo operativo por cobrar/retirar", cashOnDeliveryWallet?.balance ?? 0, account],
    [
      "Domicilios propios",
      "Valor de envios asumidos por la tienda sin guia externa",
      ...([deliveryWallet?.balance ?? 0, account] as const),
    ],
  ];
}

/** What is left of the profit or the capital after all deposits and withdrawals by hand. */
function listFundLines({ movementRows }: SummarySource, account: string, fromSales: number): SummaryLine[] {
  // The name has to match the rows' spelling exactly. Otherwise the fund would silently lose its
  // manual movements, and its balance would show the sales alone.
  const rows = movementRows.filter(({ Cuenta }) => Cuenta === account);
  const [incomes, withdrawals] = [sumOf(rows, ({ Entrada }) => Entrada), sumOf(rows, ({ Salida }) => Salida)];
  const name = account.toLowerCase();
  // With 100,000 from sales, 20,000 put in and 30,000 taken out, the balance is 90,000. These
  // lines name no account.
  return [
    [`Ingresos manuales de ${name}`, "Movimiento de fondos separado del resultado de ventas", incomes],
    [`Retiros de ${name}`, "Salida de fondos; su motivo determina el tratamiento contable", withdrawals],
    [
      `Saldo operativo de ${name}`,
      "Acumulado de Quorvi; no equivale al patrimonio o efectivo bancario",
      withoutDust(fromSales + incomes - withdrawals),
    ],
  ];
}

function listExtraLines(sales: readonly FinanceSale[]): SummaryLine[] {
  // A shipping extra counts only where shipping is enabled, so an amount left behind on another
  // sale stays out of the sum.
  const shipped = sales.filter(({ shipping }) => toFields(shipping).enabled);
  return [
    [
      "Extras de ventas",
      "Incluidos en ingreso propio y ganancia; no sumar nuevamente",
      sumOf(sales, ({ extraProfitAmount }) => toAmount(extraProfitAmount)),
    ],
    ["Extras de envios", "Incluidos en ingreso propio; no sumar nuevamente", sumOf(shipped, getShippingExtra)],
  ];
}
