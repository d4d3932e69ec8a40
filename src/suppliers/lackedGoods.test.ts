/*
 * Checks the sentence that a purchase adds about goods sold before they were entered, from the
 * orders and sales on the device to the Spanish text. A table feeds small histories of wine and
 * beer to `describeLackedGoods` through a shell with just the two readers it uses. The last two
 * tests are about time: the count is split into steps, and the purchase's own notice doesn't wait
 * for the answer.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import type { InventoryProduct } from "../goods/model/productRecord";
import { countLackedUnits, type SoldGoods } from "../inventory/movements/lackedUnits";
import { describeLackedGoods } from "./lackedGoods";
import { recordPurchase } from "./recordPurchase";
import { normalizeSupplier } from "./supplierRecord";
import type { SupplierShell } from "./supplierShell";

const at = (hour: number) => `2026-03-05T${String(hour).padStart(2, "0")}:00:00.000Z`;
const wine: InventoryProduct = { id: "wine", name: "Vino", stock: 0 };
const beer: InventoryProduct = { id: "beer", name: "Cerveza", stock: 0 };
/**
 * `details` is spread last, so a case can replace the items or add a status, an account or a sale.
 */
const order = (hour: number, quantity: number, backorderQuantity: number, details: object = {}) => ({
  id: `o${hour}`,
  date: at(hour),
  inventoryDispatch: { stockApplied: true, source: "restaurant" },
  items: [{ productId: "wine", quantity, backorderQuantity }],
  ...details,
});

const glass = { productId: "wine", quantity: 1, backorderQuantity: 1 };

interface Given extends Partial<SoldGoods> {
  goods?: InventoryProduct[];
  restaurantMode?: boolean;
}

/**
 * `sold` comes after the empty lists, so a case names only the orders or sales it needs. The
 * defaults, a wine without stock in restaurant mode, are what lets the sales be read at all: for
 * goods still in stock the text is empty before that.
 */
function tell({ goods = [wine], restaurantMode = true, ...sold }: Given): Promise<string> {
  const items = goods.map(({ id }) => ({ productId: id }));
  const shell = {
    readSoldGoods: async () => ({ orders: [], sales: [], ...sold }),
    readSituation: () => ({ restaurantMode }) as ReturnType<SupplierShell["readSituation"]>,
  };
  return describeLackedGoods(items, goods, shell);
}

// In the first case the 10 are 3 + 2 + 5 from 10:00 on; the 7 of 8:00 are left out, as they came
// before 60 were sold at 9:00 with none lacking. A count at 10:00 likewise leaves just the 1 sold
// at 11:00. The canceled order adds nothing. A single purchased product is told by its number
// alone, several with their names.
test.each<{ what: string; given: Given; told: string }>([
  {
    what: "sold before they were entered, on two orders and at the counter",
    given: {
      orders: [order(8, 7, 7), order(9, 60, 0), order(10, 5, 3), order(12, 5, 5)],
      sales: [{ id: "s", date: at(11), items: [{ productId: "wine", quantity: 2, backorderQuantity: 2 }] }],
    },
    told: " Se vendieron 10 que no estaban en el inventario: cuenta lo que hay.",
  },
  {
    what: "served with a dinner",
    given: { orders: [order(9, 1, 0, { items: [{ productId: "dinner", quantity: 1, servedUnits: [glass] }] })] },
    told: " Se vendió 1 que no estaba en el inventario: cuenta lo que hay.",
  },
  {
    what: "paid by a sale that names no dishes",
    given: {
      orders: [order(9, 8, 2, { restaurantAccountId: "a", saleId: "s" })],
      sales: [{ id: "s", date: at(11), restaurantAccountId: "a", items: [] }],
    },
    told: " Se vendieron 2 que no estaban en el inventario: cuenta lo que hay.",
  },
  {
    what: "paid in two parts, and called off",
    given: {
      orders: [order(9, 4, 4, { restaurantAccountId: "a" }), order(10, 5, 5, { status: "canceled" })],
      sales: [1, 2].map((id) => ({ ...order(11, 2, 4), id: `${id}`, restaurantAccountId: "a" })),
    },
    told: " Se vendieron 4 que no estaban en el inventario: cuenta lo que hay.",
  },
  {
    what: "counted since",
    given: {
      goods: [{ ...wine, stockCounts: { stock: { correction: 0, countedAt: at(10) } } }],
      orders: [order(9, 4, 4), order(11, 1, 1)],
    },
    told: " Se vendió 1 que no estaba en el inventario: cuenta lo que hay.",
  },
  {
    what: "bought with others",
    given: {
      goods: [wine, beer],
      orders: [
        order(9, 4, 4),
        order(10, 1, 0, {
          items: [
            {
              productId: "combo",
              quantity: 2,
              servedUnits: [{ productId: "beer", quantity: 1, backorderQuantity: 2 }],
            },
          ],
        }),
      ],
    },
    told: " Se vendieron 4 de Vino y 2 de Cerveza que no estaban en el inventario: cuenta lo que hay.",
  },
  { what: "still there", given: { goods: [{ ...wine, stock: 3 }], orders: [order(9, 4, 4)] }, told: "" },
  { what: "never sold without stock", given: { restaurantMode: false, orders: [order(9, 4, 4)] }, told: "" },
])("of goods that were $what, a purchase says «$told»", async ({ given, told }) => {
  expect(await tell(given)).toBe(told);
});

test("the page goes on answering while the device looks through its sales", () => {
  const sales = Array.from({ length: 5_000 }, (_, hour) => order(0, 1, 0, { id: `s${hour}` }));
  const work = countLackedUnits([{ product: wine }], { sales, orders: [] });
  // Each `next()` that isn't done is a point where the caller can pause. 100 of them for 5,000
  // sales means one for every 50 on average.
  let pauses = 0;
  while (!work.next().done) pauses++;
  expect(pauses).toBeGreaterThanOrEqual(100);
});

test("a purchase is entered at once, while the device still looks through its sales", async () => {
  // The promise's executor runs at once, so this holds the real resolver before the purchase
  // starts. Until it is called, the sales stay unread.
  let findSales = (_sold: SoldGoods) => {};
  const sold = new Promise<SoldGoods>((resolve) => {
    findSales = resolve;
  });
  // Both ways of telling fill this one list, so it shows their order: the purchase's notice first,
  // the late answer second.
  const notices: string[] = [];
  const situation = {
    suppliers: [normalizeSupplier({ id: "cellar", name: "Bodega" })],
    inventory: [wine],
    payables: [],
    payouts: [],
    payer: { profileId: "ana", profileNameSnapshot: "Ana" },
    restaurantMode: true,
  };
  const shell = {
    beginLocalChange: () => ({ storeId: "s1", author: {}, show() {}, sendRestored: async () => false }),
    readSituation: () => situation,
    readSoldGoods: () => sold,
    sendNow() {},
    showNotification: (message: string) => void notices.push(message),
    showLateAnswer: (message: string) => void notices.push(message),
  } as unknown as SupplierShell;
  await recordPurchase(shell, { supplierId: "cellar", items: [{ productId: "wine", quantity: 6, unitCost: 9_000 }] });
  expect(notices).toHaveLength(1);
  findSales({ orders: [order(9, 4, 4)], sales: [] });
  // `recordPurchase` has already returned and leaves nothing to await for the late answer, so the
  // list is polled.
  await expect
    .poll(() => notices[1])
    .toBe(`${notices[0]} Se vendieron 4 que no estaban en el inventario: cuenta lo que hay.`);
});
