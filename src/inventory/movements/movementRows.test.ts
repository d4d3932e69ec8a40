/*
 * Checks which movements the report tells for given products, sales, orders and purchases, and
 * with what stock around them. Small builders make records that share one product and one day, and
 * each test changes the fields that matter to it. The sliced work is run to its end at once, and
 * its rows are usually shortened to texts that hold source, product, quantity and balance.
 * Balances are calculated backwards from the stock in `products`, so the expected figures are
 * easiest to follow from the last row to the first.
 */
import { expect, test } from "vitest";
import { workAtOnce } from "../../core/runtime/slices";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { summarizeInventoryMovements } from "./movementBalances";
import { buildInventoryMovementRows } from "./movementRows";

/**
 * Gives an hour of one fixed day in UTC, so records can be ordered by hour alone. Tests that
 * depend on the device's calendar build their dates in another way.
 */
const at = (hour: number) => `2026-03-05T${String(hour).padStart(2, "0")}:00:00.000Z`;

/**
 * The rows come from sliced work, and `workAtOnce` returns its result without waiting, so the
 * tests need no async code.
 */
const report = (request: Parameters<typeof buildInventoryMovementRows>[0]) =>
  workAtOnce(buildInventoryMovementRows(request));

/** Describes the rows with texts such as "Venta rice -2: 9 → 7", oldest first. */
const tell = (request: Parameters<typeof buildInventoryMovementRows>[0]) =>
  report(request).map(
    ({ source, productId, signedQuantity, stockBefore, stockAfter }) =>
      `${source} ${productId} ${signedQuantity}: ${stockBefore} → ${stockAfter}`,
  );

/**
 * `stock` is what the shelf holds today, after all the movements of the case. With rice(8) and one
 * sale of 2, the row must say 10 → 8.
 */
const rice = (stock: number, change: Partial<InventoryProduct> = {}): InventoryProduct => ({
  id: "rice",
  name: "Arroz",
  barcode: "770",
  stock,
  ...change,
});
/**
 * `change` is spread last, so it can replace the product as well as add fields such as a weight or
 * a backorder.
 */
const line = (quantity: number, change: object = {}) => ({ productId: "rice", name: "Arroz", quantity, ...change });
/**
 * The hour also makes the id and the order number: sale(9, 2) is "s9" with reference "V-9". Orders
 * name a sale by that id, so changing the hour of a sale can break its link. When `change` has its
 * own `items`, the quantity given here is not used.
 */
const sale = (hour: number, quantity: number, change: object = {}) => ({
  id: `s${hour}`,
  orderNumber: `V-${hour}`,
  date: at(hour),
  items: [line(quantity)],
  ...change,
});
/**
 * A plan with the stock before and after, for either direction. movedRice(10, 8) takes 2 units
 * away as a dispatch, and movedRice(8, 10) brings them back as a rollback.
 */
const movedRice = (before: number, after: number) => [
  { productId: "rice", before: { stock: before }, after: { stock: after } },
];

/**
 * A group with two components. Its own stock is their sum, so kitchen(17) has 21, but the balances
 * told are those of the orange. The group still needs a number in `stock`, because a plan entry
 * without one before and after is skipped and its components with it. The milk stays at 4, so a
 * plan between two kitchens gives no row for it.
 */
const kitchen = (orange: number) => ({
  id: "kitchen",
  name: "Cocina",
  componentGroup: true,
  stock: orange + 4,
  componentItems: [
    { id: "orange", name: "Naranja", stock: orange },
    { id: "milk", name: "Leche", stock: 4 },
  ],
});
/**
 * One dish takes 3 oranges, so dish(2) must lower the orange by 6. The rows name the group
 * "kitchen" as the product, since a component's row has its group's id there.
 */
const dish = (quantity: number) =>
  line(quantity, {
    componentStockEnabled: true,
    componentRequirements: [{ groupId: "kitchen", componentId: "orange", quantity: 3 }],
  });
/**
 * The plan returns 17 - 11 = 6 oranges, the same 2 × 3 that the dish took. If the quantity of the
 * dish or its recipe changes, the plan must change with it, or the balances of the exit and the
 * return no longer meet.
 */
const voidedDish = {
  status: "canceled",
  canceledAt: at(10),
  items: [dish(2)],
  inventoryRollbackPlan: [{ productId: "kitchen", before: kitchen(11), after: kitchen(17) }],
};

// Compares whole rows, where the other tests compare a few fields.
test("a movement says what moved, why, and by whom", () => {
  // The line has no name or code of its own, so "Arroz" and "770" in the result must come from the
  // product. The variant and the note come from the line.
  const sales = [
    sale(9, 2, {
      sellerName: "Ana",
      items: [{ productId: "rice", quantity: 2, variantName: "Integral", note: "Regalo" }],
    }),
  ];
  // The id joins the sale's id and the place of the line in it, so the same records give the same
  // id again. The stock before is 8 + 2 = 10.
  expect(report({ products: [rice(8)], sales })).toEqual([
    {
      id: "sale:s9:0",
      dateIso: at(9),
      productId: "rice",
      productName: "Arroz",
      sku: "770",
      variantName: "Integral",
      type: "exit",
      source: "Venta",
      reference: "V-9",
      responsible: "Ana",
      quantity: 2,
      signedQuantity: -2,
      stockBefore: 10,
      stockAfter: 8,
      notes: "Regalo",
    },
  ]);
});

// Each case lists records in `given` and the full report in `told`, oldest first. In the first
// case rice has 3 today, so the sale of 1 began at 4, the order of 2 at 6, the order of 3 at 9 and
// the credit of 2 at 11. The order "waiting" has no row, because its stock was not applied. "null
// → null" means that the movement is told but its balance can't be known, for example for a dish
// that has no stock of its own.
test.each([
  {
    what: "goods on credit, reserved by a buyer, or paid in part are gone since their order",
    given: {
      products: [rice(3)],
      sales: [sale(12, 1)],
      orders: [
        { id: "credit", layawayId: "l1", date: at(9), items: [line(2)] },
        { id: "buyer", inventoryDispatch: { policyVersion: 1, stockApplied: true }, date: at(10), items: [line(3)] },
        { id: "advance", madeToOrderDownPayment: { enabled: true }, date: at(11), items: [line(2)] },
        { id: "waiting", inventoryDispatch: { policyVersion: 1, stockApplied: false }, date: at(11), items: [line(9)] },
      ],
    },
    told: ["Fiado rice -2: 11 → 9", "Pedido rice -3: 9 → 6", "Pedido rice -2: 6 → 4", "Venta rice -1: 4 → 3"],
  },
  {
    what: "no balance is told from before the sales that went with a closed year",
    given: {
      products: [rice(3)],
      booksClosedAt: at(10),
      purchases: [{ id: "old", purchaseDate: at(9), items: [line(2)] }],
      sales: [sale(12, 1)],
    },
    told: ["Compra a proveedor rice 2: null → null", "Venta rice -1: 4 → 3"],
  },
  {
    what: "a sale tells what its order would tell again",
    given: {
      products: [rice(5)],
      sales: [sale(9, 2, { orderId: "buyer" })],
      orders: [
        { id: "buyer", saleId: "s9", inventoryDispatch: { stockApplied: true }, date: at(8), items: [line(2)] },
        { id: "voided", saleId: "gone", layawayId: "l1", date: at(8), items: [line(2)] },
      ],
    },
    told: ["Venta rice -2: 7 → 5"],
  },
  {
    what: "a table's kitchen used what was ordered, though its guests paid for a part, and got some of that back",
    given: {
      products: [rice(5)],
      sales: [
        sale(11, 0.6, { orderId: "table", restaurantAccountId: "table" }),
        sale(12, 0.2, { orderId: "table", restaurantAccountId: "table", status: "canceled" }),
      ],
      orders: ["table", "later"].map((id, place) => ({
        id,
        restaurantAccountId: "table",
        saleId: "s12",
        date: at(8 + place),
        inventoryDispatch: { stockApplied: true, source: "restaurant" },
        items: [line(2)],
      })),
    },
    told: ["Pedido rice -2: 9 → 7", "Pedido rice -2: 7 → 5"],
  },
  {
    what: "what a combo was served with left with it, as far as it was there",
    given: {
      products: [rice(5)],
      sales: [
        sale(9, 2, {
          items: [
            {
              productId: "lunch",
              quantity: 2,
              servedUnits: [{ productId: "rice", quantity: 2, backorderQuantity: 1 }],
            },
          ],
        }),
      ],
    },
    told: ["Venta lunch -2: null → null", "Venta rice -3: 8 → 5"],
  },
  {
    what: "a dish that nobody came for stays used, though its order was called off",
    given: {
      products: [rice(5)],
      orders: [
        {
          id: "takeaway",
          status: "canceled",
          date: at(9),
          inventoryDispatch: { stockApplied: true, source: "restaurant" },
          inventoryRollbackPlan: [],
          items: [line(2)],
        },
      ],
    },
    told: ["Pedido rice -2: 7 → 5"],
  },
  {
    what: "what was paid at the door left with its parcel, and came back when the order was voided",
    given: {
      products: [rice(10)],
      sales: [sale(12, 2, { deliveredFromOrderId: "door" })],
      orders: [
        {
          id: "door",
          saleId: "s12",
          status: "canceled",
          canceledAt: at(14),
          items: [line(2)],
          inventoryDispatch: { stockApplied: true, appliedAt: at(9), inventoryPlan: movedRice(10, 8) },
          inventoryRollbackPlan: movedRice(8, 10),
        },
      ],
    },
    told: ["Despacho contra entrega rice -2: 10 → 8", "Anulacion de pedido rice 2: 8 → 10"],
  },
  {
    what: "finished work that is paid at the door takes no stock with its sale: it left with the parcel, or hasn't left",
    given: {
      products: [rice(8)],
      sales: ["sent", "waiting"].map((id) => sale(12, 2, { id, orderId: id, sourceType: "custom_order" })),
      orders: [
        {
          id: "sent",
          saleId: "sent",
          items: [line(2)],
          inventoryDispatch: {
            policyVersion: 1,
            stockApplied: true,
            appliedAt: at(9),
            inventoryPlan: movedRice(10, 8),
          },
        },
        { id: "waiting", saleId: "waiting", inventoryDispatch: { policyVersion: 1 }, items: [line(2)] },
      ],
    },
    told: ["Despacho contra entrega rice -2: 10 → 8"],
  },
  {
    what: "what was paid in part has left with its order, also once the parcel is sent",
    given: {
      products: [rice(8)],
      orders: [
        {
          id: "advance",
          date: at(9),
          downPayment: 5_000,
          items: [line(2)],
          inventoryDispatch: { stockApplied: true, appliedAt: at(14), source: "legacy_order_creation" },
        },
      ],
      purchases: [{ id: "p1", purchaseDate: at(10), items: [line(3)] }],
    },
    told: ["Pedido rice -2: 7 → 5", "Compra a proveedor rice 3: 5 → 8"],
  },
  {
    what: "of a voided order that was paid, what had been made for its buyer stays gone",
    given: {
      products: [rice(8)],
      orders: [
        {
          id: "cake",
          saleId: "voided",
          status: "canceled",
          date: at(9),
          canceledAt: at(10),
          items: [line(2), line(1, { productId: "oil" })],
          madeToOrderStockReturn: { returnedToStock: false },
          inventoryRollbackPlan: [{ productId: "oil", before: { stock: 4 }, after: { stock: 5 } }],
        },
      ],
    },
    told: ["Pedido rice -2: 10 → 8", "Pedido oil -1: 5 → 4", "Anulacion de pedido oil 1: 4 → 5"],
  },
  {
    what: "a reserved order that is sold at the door is told once, by the order",
    given: {
      products: [rice(8)],
      sales: [sale(12, 2, { deliveredFromOrderId: "door" })],
      orders: [{ id: "door", saleId: "s12", inventoryDispatch: { stockApplied: true }, date: at(9), items: [line(2)] }],
    },
    told: ["Pedido rice -2: 10 → 8"],
  },
  {
    what: "a voided order on credit gives back what its plan says, and one without a plan has moved nothing",
    given: {
      products: [rice(10)],
      orders: [
        {
          id: "credit",
          layawayId: "l1",
          date: at(9),
          items: [line(2)],
          status: "canceled",
          canceledAt: at(10),
          inventoryRollbackPlan: movedRice(8, 10),
        },
        { id: "buyer", status: "canceled", inventoryDispatch: { stockApplied: true }, date: at(9), items: [line(2)] },
      ],
    },
    told: ["Fiado rice -2: 10 → 8", "Anulacion de pedido rice 2: 8 → 10"],
  },
  {
    what: "a voided sale keeps its exit; without a usable plan each line comes back",
    given: {
      products: [rice(10)],
      sales: [sale(9, 2, { status: "void", canceledAt: at(10), inventoryRollbackPlan: [] })],
    },
    told: ["Venta rice -2: 10 → 8", "Anulacion de venta rice 2: 8 → 10"],
  },
  {
    what: "what was made for the buyer comes back to no shelf",
    given: {
      products: [rice(8)],
      sales: [sale(9, 2, { status: "void", canceledAt: at(10), madeToOrderStockReturn: { returnedToStock: false } })],
    },
    told: ["Venta rice -2: 10 → 8"],
  },
  {
    what: "weighed goods count by weight, without what wasn't there",
    given: {
      products: [rice(1)],
      sales: [
        sale(9, 1, { items: [line(1, { weightPricingEnabled: true, weightQuantity: 2.5, backorderQuantity: 0.5 })] }),
        sale(10, 3, { items: [line(3, { backorderQuantity: 3 }), line(1, { manual: true }), { quantity: 4 }] }),
      ],
    },
    told: ["Venta rice -2: 3 → 1"],
  },
  {
    what: "stock below nothing ends what can be told of older movements",
    given: {
      products: [rice(5)],
      sales: [sale(8, 1), sale(10, 3)],
      purchases: [
        { id: "p1", purchaseDate: at(9), items: [line(10)] },
        { id: "paper", invoiceOnly: true, purchaseDate: at(9), items: [line(10)] },
      ],
    },
    told: ["Venta rice -1: null → null", "Compra a proveedor rice 10: null → null", "Venta rice -3: 8 → 5"],
  },
  {
    what: "a purchase that was taken back leaves again, unless it doesn't say when",
    given: {
      products: [rice(4)],
      sales: [sale(10, 1)],
      purchases: [
        { id: "p1", purchaseDate: at(9), items: [line(10)], status: "cancelled", canceledAt: at(11) },
        { id: "p2", purchaseDate: at(9), items: [line(10)], status: "cancelled" },
      ],
    },
    told: ["Compra a proveedor rice 10: 5 → 15", "Venta rice -1: 15 → 14", "Anulacion de compra rice -10: 14 → 4"],
  },
  {
    what: "what a record has stored is where older movements go on",
    given: { products: [rice(99)], sales: [sale(8, 1), sale(9, 2, { items: [line(2, { stockBefore: "12" })] })] },
    told: ["Venta rice -1: 13 → 12", "Venta rice -2: 12 → 10"],
  },
  {
    what: "a dish takes its supplies out of their group, and a void brings them back",
    given: {
      products: [rice(0, { componentStockEnabled: true }), kitchen(17)],
      sales: [sale(8, 1, { items: [dish(1)] }), sale(9, 2, voidedDish)],
    },
    told: [
      "Venta rice -1: null → null",
      "Venta kitchen -3: 20 → 17",
      "Venta rice -2: null → null",
      "Venta kitchen -6: 17 → 11",
      "Anulacion de venta rice 2: null → null",
      "Anulacion de venta kitchen 6: 11 → 17",
    ],
  },
  {
    what: "supplies that were bought came in by themselves, and not as their group",
    given: {
      products: [rice(0, { componentStockEnabled: true }), kitchen(17)],
      sales: [sale(9, 1, { items: [dish(1)] })],
      purchases: [
        { id: "p1", purchaseDate: at(8), items: [{ productId: "kitchen", componentId: "orange", quantity: 5 }] },
      ],
    },
    told: ["Compra a proveedor kitchen 5: 15 → 20", "Venta kitchen -3: 20 → 17", "Venta rice -1: null → null"],
  },
  {
    what: "what is made of components has no stock of its own",
    given: { products: [rice(0, { componentStockEnabled: true })], sales: [sale(8, 1)] },
    told: ["Venta rice -1: null → null"],
  },
])("$what", ({ given, told }) => {
  // The whole list is compared, so an extra row fails as well as a lacking one. A record in
  // `given` that has no text in `told` is there to prove that it moves nothing.
  expect(tell(given)).toEqual(told);
});

// The same records are told twice, and just the year in which the orders were created differs. For
// orders of 2026, a link in the sale is enough to tell the goods once. For orders of 2027 the
// order must name the sale too, so the credit of 2 and the sale of 5 both appear.
test.each([
  {
    age: "newer",
    year: 2027,
    told: ["Fiado -2", "Despacho contra entrega -1", "Venta -5", "Despacho contra entrega -3"],
  },
  { age: "older", year: 2026, told: ["Despacho contra entrega -1", "Despacho contra entrega -3"] },
])("of $age orders, a sale hides no goods unless the order names it: $told", ({ year, told }) => {
  const createdAt = `${year}-03-05T08:00:00.000Z`;
  // The plan goes from `quantity` to 0, so the dispatch row has exactly that quantity.
  const sent = (appliedAt: string, quantity: number) => ({
    createdAt,
    items: [line(quantity)],
    inventoryDispatch: { stockApplied: true, appliedAt, inventoryPlan: movedRice(quantity, 0) },
  });
  // The order "door" is the one that names its sale, so the sale of 3 is hidden in both years and
  // its dispatch is told instead. The quantities 2, 1, 5 and 3 all differ, which shows from a
  // number alone which record a row came from.
  const orders = [
    { id: "credit", createdAt, layawayId: "l1", date: at(8), items: [line(2)] },
    { id: "friend's", ...sent(at(9), 1) },
    { id: "door", saleId: "s12", ...sent(at(11), 3) },
  ];
  // The first sale points at the credit order but has no lines, so it can't give a row itself. It
  // can just hide the order's row, as it does for the older orders. The second points at an order
  // that doesn't point back.
  const sales = [
    sale(7, 0, { orderId: "credit", layawayId: "l1", items: [] }),
    sale(10, 5, { deliveredFromOrderId: "friend's" }),
    sale(12, 3, { deliveredFromOrderId: "door" }),
  ];
  const rows = report({ products: [rice(0)], sales, orders });
  // Balances are left out here, since the test is about which records are told.
  expect(rows.map(({ source, signedQuantity }) => `${source} ${signedQuantity}`)).toEqual(told);
});

// The period covers one day, and the sale on the day after lies outside it.
test("a period has all of its last day, and figures that know what came after it", () => {
  // Builds the time from the device's own calendar, where month 2 is March, so the limits of the
  // day hold in any time zone. Without a time it is midnight, the first moment of the day.
  const moment = (day: number, ...time: number[]) => new Date(2026, 2, day, ...time).toISOString();
  // These stand at the first moment of the day, at its last millisecond, and at the first moment
  // of the next day. `date` replaces the hour, which then serves just for the id.
  const sales = [
    sale(1, 1, { date: moment(5) }),
    sale(2, 1, { date: moment(5, 23, 59, 59, 999) }),
    sale(3, 1, { date: moment(6) }),
  ];
  const products = [rice(7)];
  const period = { dateFrom: "2026-03-05", dateTo: "2026-03-05" };
  // From 7 today, the sale of the 6th goes back to 8 and the two of the 5th to 9 and 10. If rows
  // were cut to the period before the balances are calculated, the last row would wrongly end at
  // 7.
  expect(tell({ products, sales, ...period })).toEqual(["Venta rice -1: 10 → 9", "Venta rice -1: 9 → 8"]);
  // Without dates all three are told.
  expect(report({ products, sales })).toHaveLength(3);
  // Rice is the product that moved, so choosing another one gives an empty report.
  expect(report({ products, sales, includeAllProducts: false, productIds: ["oil"] })).toEqual([]);
});

// A day alone is read as noon on the device's calendar. Read as midnight UTC, it would fall on
// March 4 west of Greenwich, and the period would lose the purchase.
test("a purchase of which only the day is known counts for that day, wherever the shop is", () => {
  const purchases = [{ id: "p1", purchaseDate: "2026-03-05", items: [line(10)] }];
  // No products are given, so the row has to be built from the purchase alone.
  const [row] = report({ purchases, dateFrom: "2026-03-05", dateTo: "2026-03-05" });
  expect(row?.dateIso).toBe(new Date(2026, 2, 5, 12).toISOString());
});

// The sale at 9 names "b" before "a", and it is also given first. But "a" had already moved at 8,
// so at 9 it comes before "b" as well.
test("of one time, products come in the order in which they first moved", () => {
  const both = sale(9, 1, { items: [line(1, { productId: "b" }), line(1, { productId: "a" })] });
  const rows = report({ sales: [both, sale(8, 1, { items: [line(1, { productId: "a" })] })], dateFrom: "2026-03-01" });
  expect(rows.map(({ productId }) => productId)).toEqual(["a", "a", "b"]);
  // The three exits of 1 add up to 3 and the net is negative. The product that moved twice counts
  // once among the products but twice among the movements.
  expect(summarizeInventoryMovements(rows)).toEqual({
    entries: 0,
    exits: 3,
    net: -3,
    movementCount: 3,
    productIds: new Set(["a", "b"]),
  });
});
