import { beforeEach, expect, test, vi } from "vitest";
import type { FinanceShell } from "../panel/financePanel";
import { ShopYear } from "../testing/shopYear";
import { buildYearCloseSheets } from "./exportYear";

beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 11, 31, 12) }));

const settings = {
  ...{ activeStoreId: "la-esquina", countryCode: "CO", currencyCode: "COP", restaurantMode: false },
  ...{ cashOnDeliveryAutoDiscount99Envios: true, financesClosedAt: "" },
} as FinanceShell["settings"];

test.each([1, 2, 3])("the workbook says what somebody noted on paper, all year %i long", (seed) => {
  const year = new ShopYear(seed);
  for (let event = 0; event < 400; event++) year.live();
  const { sales, orders, finances } = year;
  const sheets = buildYearCloseSheets({ source: "", sales, orders, finances, inventory: [] }, settings);
  const read = (name: string) => sheets.find((sheet) => sheet.name === name)?.rows ?? [];
  const amounts = Object.fromEntries(read("Resumen_Contable").map(({ Concepto, Monto }) => [Concepto, Monto]));
  const balances = Object.fromEntries(read("Saldos_Financieros").map(({ Cuenta, Saldo }) => [Cuenta, Saldo]));
  const noted = year.sumUp();
  const { cash, card, transfer_general: transfers, "transfer-1": bank } = noted.accounts;
  expect({
    profit: amounts["Saldo operativo de ganancias"],
    capital: amounts["Saldo operativo de capital"],
    carrier: amounts["Saldo contra entrega"],
  }).toEqual({ profit: noted.profit, capital: noted.capital, carrier: noted.carrier });
  expect(balances).toMatchObject({
    ...{ Efectivo: cash, "Tarjeta / pasarela": card, "Transferencia general": transfers, Banco: bank },
    "Contra entrega": noted.carrier,
  });
});
