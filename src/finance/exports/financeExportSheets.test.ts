/*
 * Builds all sheets from two sales, three finance records and small wallets, and compares the rows
 * with figures worked out by hand. The sales are shared by the first two tests, so a changed price
 * or fee shifts the expected amounts in both. Most checks name only some columns, since
 * `toMatchObject` ignores further fields but still insists on the number of rows.
 */
import { expect, test } from "vitest";
import { createWalletLedger, type WalletMovement } from "../wallets/walletMovements";
import { buildFinanceExportSheets } from "./financeExportSheets";

/**
 * Two soaps and a comb make the subtotal of 25,000 and cost 2 × 4,000 + 1,000 = 9,000.
 */
const soap = { name: "Jabón", price: 10_000, cost: 4_000, quantity: 2, addonsSelected: [{ name: "Lazo" }, {}] };
const comb = { name: "Peine", price: 5_000, cost: 1_000, quantity: 1, unitDiscountAmount: 500 };
/**
 * The first total is 25,000 − 2,500 discount + 1,000 card surcharge + 7,000 shipping = 30,500. The
 * second sale has no items, hence no cost: its 20,000 less the commission of 3,000 is all profit.
 */
const sales = [
  {
    id: "v1",
    orderNumber: "QV-1",
    date: new Date(2026, 2, 5, 14, 7, 9).toISOString(),
    items: [soap, comb],
    subtotal: 25_000,
    discountPercent: 10,
    discountAmount: 2_500,
    total: 30_500,
    paymentMethod: "Tarjeta",
    cardSurchargeAmount: 1_000,
    shipping: { enabled: true, amount: 7_000, providerAmount: 6_000 },
  },
  {
    id: "v2",
    date: new Date(2026, 2, 4).toISOString(),
    total: 20_000,
    customerName: "Eva",
    marketplace: {
      provider: "mercadolibre",
      grossAmount: 20_000,
      platformCommission: 3_000,
      sellerNetProceeds: 17_000,
    },
  },
];
/**
 * Months count from zero, so 2 is March. The time is local midnight, which the report is expected
 * to show as 00:00:00.
 */
const at = (day: number) => new Date(2026, 2, day).toISOString();
/**
 * Deliberately not in order of date: the sheets have to sort them as f2, f3, f1.
 */
const finances = [
  { id: "f1", date: at(6), type: "Capital", amount: 2_000, motive: "Estantes" },
  { id: "f2", date: at(1), type: "profit", amount: 500, direction: "income", profileName: "Ana" },
  { id: "f3", date: at(2), financeScope: "payment_wallet", walletName: "Nequi", amount: 900 },
];

function openAccount(changes: [day: number, direction: "credit" | "debit", amount: number][]) {
  // `[7, "credit", 1_000]` becomes a movement of 7 March with the key `m7`. Two movements of one
  // account on the same day would share a key.
  const movements = changes.map(
    ([day, direction, amount]) => ({ date: at(day), direction, amount, sourceKey: `m${day}` }) as WalletMovement,
  );
  return createWalletLedger(movements, () => movements);
}

/**
 * Gives undefined when no row has the concept, so a renamed one fails the comparison instead of
 * passing unnoticed.
 */
const findAmount = (rows: readonly Record<string, unknown>[], concept: string) =>
  rows.find(({ Concepto }) => Concepto === concept)?.Monto;

test("each sale has its row, and each of its lines a share of the discount", () => {
  const { salesData, productDetailsData, shippingData, thirdPartyData, marketplaceExpensesData } =
    buildFinanceExportSheets(sales);
  // Counted separately, because the partial comparison below wouldn't notice an added or a lost
  // column.
  expect(Object.keys(salesData[0] ?? {})).toHaveLength(41);
  // Own income is 30,500 − 6,000 for the courier − 1,000 surcharge = 23,500. Less the cost of
  // 9,000 that leaves a profit of 14,500, which is 47.54% of the total of 30,500.
  expect(salesData).toMatchObject([
    {
      Fecha: "2026-03-05 14:07:09",
      Referencia: "QV-1",
      Cliente: "Cliente Final",
      Canal: "Quorvi",
      Unidades: 3,
      Descuento_Pct: "10%",
      Descuento_Productos: 500,
      Extra_Envio: 1_000,
      Domicilio: 6_000,
      Ingreso_Propio: 23_500,
      Capital_Costo: 9_000,
      Ganancia: 14_500,
      Margen_Sobre_Venta_Pct: 47.54,
    },
    { Referencia: "v2", Cliente: "Eva", Canal: "mercadolibre", Ingreso_Propio: 17_000, Ganancia: 17_000 },
  ]);
  // The discount of 2,500 is split by line value: 20,000 of 25,000 bears 2,000 and the comb's
  // 5,000 bears 500. The margins are then 20,000 − 2,000 − 8,000 and 5,000 − 500 − 1,000. The
  // comb's original price is its price plus the unit discount.
  expect(productDetailsData).toMatchObject([
    { Producto: "Jabón", Descuento_General_Asignado: 2_000, Margen_Producto: 10_000, Adiciones: "Lazo" },
    { Producto: "Peine", Precio_Original_Unitario: 5_500, Descuento_General_Asignado: 500, Margen_Producto: 3_500 },
  ]);
  // Only the first sale has shipping, so there is one row: 7,000 charged less 6,000 for the
  // provider leaves 1,000.
  expect(shippingData).toMatchObject([{ Gestion: "Comercio", Extra_Ganancia_Envio: 1_000 }]);
  expect(thirdPartyData).toMatchObject([{ Referencia: "QV-1", Valor: 1_000 }]);
  expect(marketplaceExpensesData).toMatchObject([{ Canal: "Mercado Libre", Comision_Plataforma: 3_000 }]);
});

test("funds are told apart from sales, and what moved in accounts from both", () => {
  const sheets = buildFinanceExportSheets(sales, { finances });
  // The wallet record f3 must not appear here, though it does among all finance movements below. A
  // capital record without a direction, such as f1, is expected as a withdrawal.
  expect(sheets.capitalProfitMovementsData).toMatchObject([
    { Referencia: "f2", Cuenta: "Ganancias", Movimiento: "Ingreso manual", Entrada: 500, Salida: 0 },
    {
      Referencia: "f1",
      Cuenta: "Capital",
      Movimiento: "Retiro manual",
      Entrada: 0,
      Salida: 2_000,
      Detalle: "Estantes",
    },
  ]);
  expect(sheets.financeMovementsData).toMatchObject([
    { Referencia: "f2", Cuenta: "-" },
    { Referencia: "f3", Cuenta: "Nequi" },
    { Referencia: "f1", Cuenta: "-" },
  ]);
  const { summaryData } = sheets;
  expect(summaryData).toHaveLength(22);
  expect(findAmount(summaryData, "Saldo operativo de capital")).toBe(9_000 - 2_000);
  expect(findAmount(summaryData, "Saldo operativo de ganancias")).toBe(14_500 + 17_000 + 500);
  // The period starts with the earliest finance record, f2, which is older than both sales.
  expect(sheets.reportInfoData).toContainEqual({ Campo: "Desde", Valor: "2026-03-01 00:00:00" });
});

test("in the ledger every account has a balance of its own that runs with the days", () => {
  const { ledgerData } = buildFinanceExportSheets([], {
    cashOnDeliveryWallet: openAccount([
      [9, "debit", 300],
      [7, "credit", 1_000],
    ]),
    deliveryWallet: openAccount([[8, "credit", 50]]),
  });
  // The rows mix both accounts by day, 7, 8 and 9 March, although the debit was given first. The
  // last balance is 1,000 − 300 = 700; the 50 of the other account doesn't touch it.
  expect(ledgerData.map(({ Cuenta, Saldo }) => [Cuenta, Saldo])).toEqual([
    ["Saldo contra entrega", 1_000],
    ["Domicilios propios", 50],
    ["Saldo contra entrega", 700],
  ]);
});

test("a store without money has sheets that say so", () => {
  const sheets = buildFinanceExportSheets([], { deliveryWallet: openAccount([]) });
  // Some sheets explain in a row that they're empty, while those of the last check have no rows at
  // all.
  expect(sheets.ledgerData).toEqual([{ Estado: "Sin movimientos contables para exportar" }]);
  expect(sheets.walletSummaryData).toMatchObject([{ Cuenta: "Domicilios", MetodoPago: "Envio propio", Saldo: 0 }]);
  expect(sheets.reportInfoData).toContainEqual({ Campo: "Hasta", Valor: "Sin movimientos" });
  expect([sheets.salesData, sheets.shippingData, sheets.productDetailsData]).toEqual([[], [], []]);
});
