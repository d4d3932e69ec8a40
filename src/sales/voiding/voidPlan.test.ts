/*
 * Checks what undoing a sale or voiding an order brings about: which goods return to the stock,
 * which linked order or store credit changes, and which finance rows go along. Stock expectations
 * pass the planned lines through `buildInventoryPlan`, so they compare resulting stock and not the
 * lines themselves. Voided orders enter as list entries, from which partners are found first; the
 * last test hands the store credit found that way to the search for its money. The fixtures at the
 * top are shared, and cases vary them by spreading copies.
 */
import { describe, expect, test } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import type { OrderSourceType } from "../../core/rules/transactionLinks";
import { buildInventoryPlan } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import { OrderRow } from "../../orders/list/orderRow";
import type { OrderListEntry } from "../records/orderListEntry";
import { findLinkedFinanceIds } from "./linkedMoney";
import { buildCanceledCustomOrder, buildMadeToOrderStockReturn, isMadeToOrderItem } from "./madeToOrderGoods";
import { buildCancellationPlan, findRelatedLayaway, findRelatedSale, planSaleUndo } from "./voidPlan";

/**
 * The entry is taken from a real `OrderRow` instead of being written out, so these tests also
 * depend on how the list reads a stored record.
 */
const entryOf = (sourceType: OrderSourceType, record: StoreRow): OrderListEntry =>
  new OrderRow(sourceType, record).entry;
const rice = { productId: "rice", name: "Arroz", quantity: 2 };
const cake = { productId: "cake", name: "Torta", quantity: 3 };
/**
 * Every expected stock builds on these numbers. Rice starts at 3, so an expected 5 means that two
 * units came back; cake starts at 0.
 */
const activeInventory = [
  { id: "rice", name: "Arroz", stock: 3 },
  { id: "cake", name: "Torta", stock: 0 },
];
/** The stock of each product that gets something back. */
const returnItems = (itemsToRestore: readonly StockLine[]) =>
  buildInventoryPlan({ itemsToRestore, activeInventory }).map(({ productId, after }) => [productId, after.stock]);

describe("a sale that was a mistake", () => {
  const sale = { id: "v", layawayId: "", items: [rice, { ...cake, madeToOrder: true, backorderQuantity: 2 }] };
  const order = { id: "o", saleId: "v", status: "pending_shipping" };
  const shipping = { enabled: true, amount: 7_000, providerAmount: 7_000 };
  // Its shipping names no carrier, which is what lets the order end below. The case after it adds
  // just `carrierName` and expects the order to be left alone.
  const brought = { ...order, status: "delivered", paymentMethod: "Contra entrega", shipping };
  // It says that it is paid but holds no amounts. The case where nothing is owed adds them, 90 of
  // 90 with 0 remaining, and expects it to stay paid.
  const layaway = { id: "f", status: "paid" };

  // Rice goes from 3 to 5. Of three cakes two were still to be made, so one returns: 0 + 3 - 2 =
  // 1.
  test("gives back what it took, and nothing that was still to be made", () => {
    expect(returnItems(planSaleUndo(sale, {}).itemsToRestore)).toEqual([
      ["rice", 5],
      ["cake", 1],
    ]);
  });

  // `goes` holds the ids of the records that the plan changes. An empty list means that neither
  // the order nor the store credit may be touched.
  test.each<{ what: string; change?: object; partners: object; goes: string[] }>([
    { what: "its order ends", partners: { order }, goes: ["o"] },
    {
      what: "a parcel is for a person to stop",
      partners: { order: { ...order, shipping: { guideNumber: "7" } } },
      goes: [],
    },
    { what: "so does one that the store's own courier brought", partners: { order: brought }, goes: ["o"] },
    {
      what: "a person says whether its carrier was paid at the door",
      partners: { order: { ...brought, shipping: { ...brought.shipping, carrierName: "Envia" } } },
      goes: [],
    },
    { what: "an advance is for a person to give back", partners: { order: { ...order, paidAmount: 5_000 } }, goes: [] },
    {
      what: "what it paid off is owed again, with its order",
      partners: { order: { ...order, layawayId: "f" }, layaway },
      goes: ["f"],
    },
    {
      what: "store credit of which nothing is owed stays paid, whatever sale names it",
      partners: { layaway: { ...layaway, total: 90, paidAmount: 90, remainingBalance: 0 } },
      goes: [],
    },
    { what: "store credit that is void stays so", partners: { layaway: { ...layaway, status: "anulado" } }, goes: [] },
    {
      what: "voided before, it changes no store credit",
      change: { status: "canceled" },
      partners: { layaway },
      goes: [],
    },
  ])("$what", ({ change, partners, goes }) => {
    const { endedOrder, reopenedLayaway } = planSaleUndo({ ...sale, ...change }, partners);
    // A missing record becomes an empty list, which `flatMap` drops, so one comparison covers both
    // results. The ended order's id would come first.
    expect([endedOrder, reopenedLayaway].flatMap((record) => record?.id ?? [])).toEqual(goes);
  });
});

describe("what a voided order gives back", () => {
  // This cake has no `backorderQuantity`, unlike the one in the sale above, so all three units
  // count as made for the buyer and stay gone. Only the rice returns.
  const order = { id: "o", saleId: "v", items: [rice, { ...cake, madeToOrder: true }] };
  const sold = { id: "v", orderNumber: "QV-1" };
  // `stock` is the rice expected afterwards, left out where nothing comes back. With five ordered
  // and three still to be made, two return: 3 + 2 = 5. In the combo, one drink is served with each
  // of three units: 3 + 1 × 3 = 6; the second combo names no served units and adds nothing.
  test.each<{ what: string; order: StoreRow; sales?: StoreRow[]; layaways?: StoreRow[]; stock?: number }>([
    { what: "its ready goods", order, sales: [sold], stock: 5 },
    {
      what: "of what is made to order, the units that were ready",
      order: { ...order, items: [{ ...rice, quantity: 5, madeToOrder: true, backorderQuantity: 3 }] },
      stock: 5,
    },
    {
      what: "no supplies of a dish that was cooked",
      order: { ...order, items: [{ ...rice, madeToOrder: true, backorderQuantity: 0, componentStockEnabled: true }] },
    },
    {
      what: "the drinks of a combo that was cooked",
      order: {
        ...order,
        items: [
          { ...cake, madeToOrder: true, componentStockEnabled: true, servedUnits: [{ ...rice, quantity: 1 }] },
          { ...cake, madeToOrder: true, componentStockEnabled: true },
        ],
      },
      stock: 6,
    },
    { what: "nothing before it left the shelf", order: { ...order, inventoryDispatch: { policyVersion: 1 } } },
    { what: "nothing after its sale was voided", order, sales: [{ ...sold, status: "canceled" }] },
    {
      what: "nothing after its store credit gave it back",
      order: { ...order, saleId: "", layawayId: "f" },
      layaways: [{ id: "f", stockAdjusted: false }],
    },
    { what: "nothing when all of it is to be made", order: { ...order, customOrder: { enabled: true, products: [] } } },
  ])("$what", ({ order, sales = [], layaways = [], stock }) => {
    const { itemsToRestore } = buildCancellationPlan(entryOf("order", order), { sales, layaways });
    // The whole list is compared, so a cake that came back by mistake would fail the case as well.
    expect(returnItems(itemsToRestore)).toEqual(stock ? [["rice", stock]] : []);
  });

  test.each([true, false])("the supplies of a cake that nobody has begun with: %s", (areSuppliesUnused) => {
    // `componentStockEnabled` keeps the line from counting as goods off the shelf, although it
    // says its `backorderQuantity`. Whether it returns then hangs on `areSuppliesUnused` alone.
    const item = { ...rice, madeToOrder: true, backorderQuantity: 2, componentStockEnabled: true };
    const entry = entryOf("order", { ...order, items: [item], customOrder: { enabled: true } });
    const plan = buildCancellationPlan(entry, { sales: [], layaways: [] }, areSuppliesUnused);
    // The single line has to be on one side or the other: restored, or counted as staying gone. On
    // both sides its stock and the note would contradict each other.
    expect(plan.itemsToRestore).toHaveLength(Number(areSuppliesUnused));
    expect(plan.madeToOrderSummary.itemCount).toBe(Number(!areSuppliesUnused));
  });

  test("what was made for the buyer is noted, and its work is over", () => {
    // The summary counts lines and units apart: the cake is one item of quantity 3, and the rice
    // isn't in it because it goes back.
    const { madeToOrderSummary } = buildCancellationPlan(entryOf("order", order), { sales: [], layaways: [] });
    expect(buildMadeToOrderStockReturn(madeToOrderSummary, "now")).toEqual({
      decision: "skip",
      returnedToStock: false,
      itemCount: 1,
      quantity: 3,
      decidedAt: "now",
    });
    // `completedAt` is kept since the work already had one, while `updatedAt` takes the new time.
    // The note shows that other fields are carried over.
    const customOrder = { enabled: true, completedAt: "before", note: "Sin azúcar" };
    expect(buildCanceledCustomOrder({ customOrder }, "now")).toMatchObject({
      statusId: "canceled",
      isCompleted: true,
      completedAt: "before",
      updatedAt: "now",
      note: "Sin azúcar",
    });
    expect(buildCanceledCustomOrder({}, "now")).toBeNull();
  });
});

// The first two rows have no custom order, so the item's own fields decide. A product without a
// variant matches any variant of that name, but one that says "Grande" doesn't match an item that
// names none. An empty list of products makes every item count, yet a bare text is no item at all.
test.each<{ item: unknown; products?: Fields[]; isMade: boolean }>([
  { item: { allowSaleWithoutStock: true, backorderQuantity: 1 }, isMade: true },
  { item: { allowSaleWithoutStock: true }, isMade: false },
  { item: { id: "cake" }, products: [{ productId: "cake" }], isMade: true },
  { item: { name: "Torta ", variantName: "Grande" }, products: [{ name: "torta" }], isMade: true },
  { item: { name: "Torta" }, products: [{ name: "Torta", variantName: "Grande" }], isMade: false },
  { item: { name: "Pan" }, products: [], isMade: true },
  { item: "Pan", products: [], isMade: false },
])("$item is made to order among $products: $isMade", ({ item, products, isMade }) => {
  expect(isMadeToOrderItem(item, { customOrder: products && { enabled: true, products } })).toBe(isMade);
});

describe("the records that go with a row", () => {
  // The stranger's sale comes first and shares its number with `v`, so taking the first sale with
  // the right number would fail. `old` has no `clientMutationId`, which leaves its number to
  // decide.
  const sales = [
    { id: "stranger", orderNumber: "QV-1", clientMutationId: "x" },
    { id: "old", orderNumber: "QV-2" },
    { id: "v", orderNumber: "QV-1", clientMutationId: "v" },
  ];
  test.each<{ what: string; sourceType: OrderSourceType; record: StoreRow; sale: string | undefined }>([
    {
      what: "its sale and not a stranger's with its number",
      sourceType: "order",
      record: { id: "o", saleId: "v", orderNumber: "QV-1" },
      sale: "v",
    },
    {
      what: "no stranger's sale when it has none",
      sourceType: "order",
      record: { id: "o", orderNumber: "QV-1", clientMutationId: "o" },
      sale: undefined,
    },
    { what: "a sale of old by its number", sourceType: "order", record: { id: "o", orderNumber: "QV-2" }, sale: "old" },
    { what: "the sale that the row is", sourceType: "sale", record: { id: "v" }, sale: "v" },
  ])("$what", ({ sourceType, record, sale }) => {
    expect(findRelatedSale(entryOf(sourceType, record), sales)?.id).toBe(sale);
  });

  test("no debt or sale that belongs to another order, whatever the row says", () => {
    const entry = entryOf("order", { id: "o", saleId: "v", layawayId: "f" });
    const [debt, sale] = [{ id: "f" }, { id: "v" }];
    // The row names both records by id, and only their own `orderId` varies. An empty one
    // contradicts nothing and is accepted; one that names another order outweighs what the row
    // says.
    const find = (orderId: string) => [
      findRelatedLayaway(entry, [{ ...debt, orderId }])?.id,
      findRelatedSale(entry, [{ ...sale, orderId }])?.id,
    ];
    expect(["o", "", "another"].map(find)).toEqual([
      ["f", "v"],
      ["f", "v"],
      [undefined, undefined],
    ]);
    // Naming the sale by id isn't enough when both have a number and the numbers differ.
    const numbered = entryOf("order", { id: "o", saleId: "v", orderNumber: "QV-1" });
    expect(findRelatedSale(numbered, [{ ...sale, orderNumber: "QV-2" }])).toBeNull();
  });

  test("store credit, and its money here and in the cloud", async () => {
    const entry = entryOf("layaway", { id: "f", orderNumber: "QV-1" });
    // `e` has the row's number and stands first, yet the record with the row's own id must win.
    const relatedLayaway = findRelatedLayaway(entry, [{ id: "e", orderNumber: "QV-1" }, { id: "f" }]);
    expect(relatedLayaway?.id).toBe("f");
    // The search by number finds `strange` too. It is dropped afterwards, because it names a sale
    // that isn't the row's, and a number counts only for money that names nothing.
    const cloud = [
      { id: "m1", relatedLayawayId: "f" },
      { id: "m2", orderNumber: "QV-1" },
      { id: "strange", orderNumber: "QV-1", saleId: "stranger" },
    ];
    const ids = await findLinkedFinanceIds(
      entry,
      { relatedSale: null, relatedLayaway },
      {
        finances: [{ id: "m3", layawayId: "f" }],
        // Answers like a lookup by one field, so `m1` turns up only if `relatedLayawayId` is among
        // the fields asked for.
        findInCloud: async ({ field, value }) => cloud.filter((row: Fields) => row[field] === value),
      },
    );
    // Sorted because the device's rows are put before those of the cloud, which would give `m3`
    // first.
    expect(ids.sort()).toEqual(["m1", "m2", "m3"]);
  });
});
