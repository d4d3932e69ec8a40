import { expect, test } from "vitest";
import { formatMoney } from "../../core/rules/money";
import { describeLastCounts, getProfileCashBalances, listDrawerGuests } from "./profileCashBalances";

test("open tills hold their base and the cash of their sales, and a closed one isn't counted", () => {
  const shifts = [
    { id: "t1", profileId: "rosa", status: "open", baseAmount: 50_000 },
    { id: "t2", profileId: "luis", status: "closed", baseAmount: 20_000 },
    // Whoever opens a till writes its base. A record like this one can't be asked for a number.
    { id: "t3", profileId: "eva", status: "open", baseAmount: { toString: "" } },
    { id: "t4", profileId: "rosa", status: "open", baseAmount: 1_000 },
  ];
  const sales = [
    { id: "1", shiftId: "t1", paymentMethod: "Efectivo", total: 12_000 },
    { id: "2", shiftId: "t1", paymentMethod: "Tarjeta", total: 9_000 },
    {
      id: "3",
      shiftId: "t1",
      total: 10_000,
      paymentBreakdown: [
        { method: "Efectivo", baseAmount: 4_000 },
        { method: "Tarjeta", baseAmount: 6_000 },
      ],
    },
    { id: "4", shiftId: "t2", paymentMethod: "Efectivo", total: 7_000 },
  ];
  const advance = { enabled: true, amount: 5_000 };
  const cake = { id: "cake", advanceShiftId: "t1", paymentMethod: "Efectivo", madeToOrderDownPayment: advance };
  const credit = { id: "credit", payments: [{ amount: 3_000, shiftId: "t1" }] };
  expect([
    ...getProfileCashBalances(shifts, {
      storeSales: sales,
      allSales: [],
      orders: [cake],
      layaways: [credit],
      storeFinances: [],
    }),
  ]).toEqual([
    ["rosa", 75_000],
    ["eva", 0],
  ]);
});

test("a count says by how much it was off, until somebody notes what the drawer had paid", () => {
  const endTime = new Date().toISOString();
  const count = { id: "t1", profileId: "rosa", status: "closed", baseAmount: 50_000, endTime };
  const describe = (actualCash: number, storeFinances: object[] = []) => {
    const sold = { storeSales: [], allSales: [], orders: [], layaways: [], storeFinances: storeFinances as never };
    return describeLastCounts([{ ...count, actualCash } as never], sold).get("rosa");
  };
  const baker = { id: "bread", type: "expense", amount: 15_000, walletId: "cash", shiftId: "t1" };
  expect(describe(35_000)).toMatch(/^Último cierre, .*: contó/);
  expect(describe(35_000)).toContain(`contó ${formatMoney(35_000)}, faltaron ${formatMoney(15_000)}`);
  expect(describe(35_000, [baker])).toContain(`contó ${formatMoney(35_000)}, cuadró`);
  expect(describe(52_000)).toContain(`sobraron ${formatMoney(2_000)}`);
  const nothing = { storeSales: [], allSales: [], orders: [], layaways: [], storeFinances: [] };
  const beforeYearsEnd = { ...count, actualCash: 9_000, updatedAt: endTime };
  expect(describeLastCounts([beforeYearsEnd], nothing, new Date(Date.now() + 1_000).toISOString()).size).toBe(0);
});

test("who has an open drawer and no profile here is listed once, by the name that they had then", () => {
  const shifts = ["open", "open", "closed"].map((status, place) => {
    return { id: `t${place}`, profileId: place < 2 ? "nancy" : "rosa", profileName: "Nancy", status };
  });
  const own = { id: "t4", profileId: "luis", profileName: "Luis", status: "open" };
  const list = (isTeamKnown: boolean) => listDrawerGuests([...shifts, own], [{ id: "luis" }], isTeamKnown);
  expect(list(true)).toEqual([{ id: "nancy", name: "Nancy", job: "Caja abierta, sin perfil en esta tienda" }]);
  // A manager's phone, in another store than their own, doesn't know who works there.
  expect(list(false)).toMatchObject([{ name: "Nancy", job: "Caja abierta" }]);
});
