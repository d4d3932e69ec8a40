import { expect, test } from "vitest";
import { createTestPanel } from "../panel/testing/financePanel";
import { ShopYear } from "../testing/shopYear";
import { buildYearCloseSheets } from "./exportYear";

test.each([1, 2, 3])("the workbook says what somebody noted on paper, all year %i long", (seed) => {
  const year = new ShopYear(seed);
  for (let event = 0; event < 600; event++) year.live();
  const { sales, orders, finances } = year;
  const { settings } = createTestPanel().panel.shell;
  const sheets = buildYearCloseSheets({ source: "", sales, orders, finances, inventory: [] }, settings);
  const read = (name: string) => sheets.find((sheet) => sheet.name === name)?.rows ?? [];
  const amounts = Object.fromEntries(read("Resumen_Contable").map(({ Concepto, Monto }) => [Concepto, Monto]));
  const balances = Object.fromEntries(read("Saldos_Financieros").map(({ Cuenta, Saldo }) => [Cuenta, Saldo]));
  const noted = year.sumUp();
  const { revenue, cost, profit } = year.sumDays("2026");
  expect(amounts).toMatchObject({
    "Ingreso propio de ventas": revenue,
    "Capital o costo de ventas": cost,
    "Ganancia estimada": profit,
    "Saldo operativo de ganancias": noted.profit,
    "Saldo operativo de capital": noted.capital - year.hadBefore,
  });
  const { cash, card, transfer_general: transfers, "transfer-1": bank } = noted.accounts;
  expect(balances).toEqual({
    Efectivo: cash,
    "Tarjeta / pasarela": card,
    "Transferencia general": transfers,
    Banco: bank,
    "Contra entrega": noted.carrier,
    Domicilios: noted.couriers,
  });
  expect(read("Ventas").reduce((sum, { Ganancia }) => sum + Number(Ganancia), 0)).toBe(profit);
});

test("six units of a box for 274,000 have cost 274,000, and not a millionth more", () => {
  const items = [{ name: "Lámpara", price: 60_000, cost: 45_666.666667, quantity: 6 }];
  const sales = [{ id: "v1", date: "2026-03-05T10:00:00", paymentMethod: "Efectivo", total: 360_000, items }];
  const { settings } = createTestPanel().panel.shell;
  const sheets = buildYearCloseSheets({ source: "", sales, orders: [], finances: [], inventory: [] }, settings);
  const amounts = sheets.flatMap(({ rows }) => rows.flatMap((row) => Object.values(row)));
  const broken = amounts.filter((amount) => typeof amount === "number" && !Number.isInteger(amount));
  expect(new Set(broken)).toEqual(new Set([45_666.6667, 23.89]));
  expect(amounts).toContain(274_000);
});
