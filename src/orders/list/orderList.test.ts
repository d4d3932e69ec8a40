import { describe, expect, test } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import { workAtOnce } from "../../core/runtime/slices";
import { createOrderList, mergeAtOnce, type StoreTransactions } from "./orderList";
import { createOrderSorting, sortOrders } from "./orderSorting";

const merge = (shop: Partial<StoreTransactions>) =>
  mergeAtOnce({ orders: [], sales: [], layaways: [], ...shop }).map(({ id }) => id);

describe("a transaction is listed once", () => {
  test.each<{ what: string; shop: Partial<StoreTransactions>; listed: string[] }>([
    {
      what: "an order names its sale",
      shop: { orders: [{ id: "o", saleId: "sale-v" }], sales: [{ id: "v" }, { id: "w" }] },
      listed: ["o", "sale-w"],
    },
    {
      what: "a sale names the order that it was",
      shop: { orders: [{ id: "o" }], sales: [{ id: "v", deliveredFromOrderId: "o" }] },
      listed: ["o"],
    },
    {
      what: "an order and a sale of old have only a number in common",
      shop: { orders: [{ id: "o", orderNumber: "QV-1 " }], sales: [{ id: "v", orderNumber: "qv-1" }] },
      listed: ["o"],
    },
    {
      what: "a sale has the number of an order that has another sale",
      shop: {
        orders: [{ id: "o", saleId: "v", orderNumber: "QV-1" }],
        sales: [
          { id: "v", orderNumber: "QV-1", clientMutationId: "v" },
          { id: "stranger", orderNumber: "QV-1", clientMutationId: "x" },
        ],
      },
      listed: ["o", "sale-stranger"],
    },
    {
      what: "an order names a sale over the counter that isn't its own",
      shop: { orders: [{ id: "o", saleId: "v", orderNumber: "QV-1" }], sales: [{ id: "v", orderNumber: "QV-2" }] },
      listed: ["o", "sale-v"],
    },
    {
      what: "a sale has the number of an order from another attempt",
      shop: {
        orders: [{ id: "o", orderNumber: "QV-1", clientMutationId: "o" }],
        sales: [{ id: "v", orderNumber: "QV-1", clientMutationId: "v" }],
      },
      listed: ["o", "sale-v"],
    },
    {
      what: "two copies of a sale belong to an order that names one of them",
      shop: {
        orders: [{ id: "o", saleId: "v", orderNumber: "QV-1" }],
        sales: [
          { id: "v", orderNumber: "QV-1" },
          { id: "w", orderNumber: "QV-1", updatedAt: "2026-03-05" },
        ],
      },
      listed: ["o"],
    },
    {
      what: "an order has a copy that was edited last",
      shop: {
        orders: [
          { id: "old", orderNumber: "QV-1" },
          { id: "new", orderNumber: " qv-1", editedAt: "2026-03-05" },
        ],
      },
      listed: ["new"],
    },
    {
      what: "store credit has an order, and another became a sale",
      shop: {
        orders: [{ id: "o", layawayId: "f" }],
        layaways: [{ id: "f" }, { id: "g" }],
        sales: [{ id: "v", layawayId: "g" }],
      },
      listed: ["o", "layaway-g"],
    },
  ])("when $what", ({ shop, listed }) => {
    expect(merge(shop)).toEqual(listed);
  });
});

test("sales and store credit read as orders", () => {
  const [voided, sold, owed, paid] = mergeAtOnce({
    orders: [],
    sales: [
      { id: "v", status: "Anulado", date: "2026-03-05" },
      { id: "w", total: 5 },
    ],
    layaways: [
      { id: "f", status: "con_saldo", paymentMethod: "Efectivo" },
      { id: "g", status: "paid" },
    ],
  }).map(({ entry }) => entry);
  expect(voided).toMatchObject({ id: "sale-v", saleId: "v", status: "canceled", createdAt: "2026-03-05" });
  expect(sold).toMatchObject({ sourceType: "sale", status: "delivered", paymentStatus: "paid", total: 5 });
  expect(owed).toMatchObject({ layawayId: "f", status: "pending_payment", paymentStatus: "pending" });
  expect(owed?.paymentMethod).toBe("Fiado");
  expect(paid).toMatchObject({ id: "layaway-g", status: "delivered", paymentStatus: "paid" });
});

test("a new sale leaves all other rows as they are", () => {
  const follow = createOrderList();
  const list = (now: StoreTransactions) => workAtOnce(follow(now));
  const shop = { orders: [{ id: "o", saleId: "v" }], sales: [{ id: "v" }, { id: "w" }], layaways: [{ id: "f" }] };
  const before = list(shop);
  const after = list({ ...shop, sales: [...shop.sales, { id: "x" }] });
  expect(after.map(({ id }) => id)).toEqual(["o", "sale-w", "sale-x", "layaway-f"]);
  expect(after.filter((row) => !before.includes(row))).toHaveLength(1);
  expect(list(shop).map(({ id }) => id)).toEqual(before.map(({ id }) => id));
});

/** The same numbers at every run. */
function createDice(seed: number) {
  let state = seed;
  return (sides: number) => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * sides);
  };
}

test("a list that follows hundreds of changes is the one that is merged anew", () => {
  const dice = createDice(7);
  const pick = (...values: string[]) => values[dice(values.length)] ?? "";
  const few = () => pick("", "", "1", "2", "3", "4");
  const rollRecord = (id: string): StoreRow => ({
    id,
    orderNumber: few(),
    clientMutationId: pick("", "", "a", "b"),
    saleId: few(),
    orderId: few(),
    layawayId: pick("", "", few()),
    updatedAt: `2026-03-0${1 + dice(9)}`,
    date: pick("", new Date(dice(1_000_000)).toISOString()),
  });
  let shop: StoreTransactions = { orders: [], sales: [], layaways: [] };
  const follow = createOrderList();
  const list = (now: StoreTransactions) => workAtOnce(follow(now));
  const sort = createOrderSorting();
  for (let round = 0; round < 600; round++) {
    const name = pick("orders", "sales", "layaways") as keyof StoreTransactions;
    const place = dice(Math.min(6, shop[name].length + 1));
    const records = shop[name].toSpliced(place, 1, rollRecord(String(place + 1)));
    shop = { ...shop, [name]: dice(20) ? records : records.slice(1) };
    const rows = list(shop);
    expect(rows.map(({ id }) => id)).toEqual(merge(shop));
    const mode = dice(9) ? "recent" : "oldest";
    expect(workAtOnce(sort(rows, mode))).toEqual(sortOrders(rows, mode));
  }
});
