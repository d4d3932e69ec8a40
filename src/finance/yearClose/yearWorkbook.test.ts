import { expect, test, vi } from "vitest";
import { createTestPanel } from "../panel/testing/financePanel";
import { ShopYear } from "../testing/shopYear";

// The books are on the device.
vi.mock("../../core/backend/accountPaths", () => ({}));
const { buildYearCloseSheets } = await import("./exportYear");

test.each([1, 2, 3])("the year's workbook says what somebody noted on paper in year %i", (seed) => {
  const year = new ShopYear(seed);
  for (let event = 0; event < 600; event++) year.live();
  const { sales, orders, finances } = year;
  const { settings } = createTestPanel().panel.shell;
  const sheets = buildYearCloseSheets({ source: "", sales, orders, finances, inventory: [] }, settings);
  const listRows = (wanted: string) => sheets.find(({ name }) => name === wanted)?.rows ?? [];
  const find = (concept: string) => listRows("Resumen_Contable").find(({ Concepto }) => Concepto === concept)?.Monto;
  const noted = year.sumUp();
  const { revenue, cost, profit } = year.sumDays("2026");
  expect({
    ...{ revenue: find("Ingreso propio de ventas"), cost: find("Capital o costo de ventas") },
    ...{ profit: find("Ganancia estimada"), carrier: find("Saldo contra entrega") },
    capitalLeft: find("Saldo operativo de capital"),
    profitLeft: find("Saldo operativo de ganancias"),
  }).toEqual({ revenue, cost, profit, carrier: noted.carrier, capitalLeft: noted.capital, profitLeft: noted.profit });
  const { cash, card, transfer_general, ...bank } = noted.accounts;
  expect(listRows("Saldos_Financieros").map(({ Saldo }) => Saldo)).toEqual([
    ...[cash, transfer_general, card, ...Object.values(bank)],
    ...[noted.carrier, noted.couriers],
  ]);
  const earned = listRows("Ventas").reduce((sum, { Ganancia }) => sum + Number(Ganancia), 0);
  expect(earned).toBe(profit);
});
