import { afterAll, expect, test } from "vitest";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { asInCloud } from "../asInCloud";
import { Database } from "../database";
import { readRecords } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import { returnStock, takeStock } from "./orderStock";

const database = await Database.open();
afterAll(() => database.close());

const now = "2026-03-05T15:00:00.000Z";
const flour = { groupId: "Despensa", componentId: "flour", quantity: 2 };

test.each([
  { goods: "of a line that has their code alone", line: { barcode: "7701234", name: "Jabón viejo" } },
  { goods: "of a line that has their name alone", line: { name: "Jabón" } },
  { goods: "whose product was deleted and made anew", line: { productId: "gone", name: "Jabón" } },
  {
    goods: "that went into a dish which is gone",
    line: { productId: "cake", name: "Torta", componentStockEnabled: true, componentRequirements: [flour] },
    expected: { soap: 3, flour: 7 },
  },
])("goods $goods return to the shelf", async ({ line, expected = { soap: 5, flour: 3 } }) => {
  const stock = await database.change(
    asInCloud((draft) => {
      const account = new PlainDocuments(draft, "");
      account.set("inventory", "soap", { storeId: "s1", name: "Jabón", barcode: "7701234", stock: 3 });
      const componentItems = [{ id: "flour", name: "Harina", stock: 3 }];
      account.set("inventory", "pantry", { storeId: "s1", name: "Despensa", componentItems });
      account.set("inventory", "elsewhere", { storeId: "s2", name: "Jabón", barcode: "7701234", stock: 3 });
      returnStock({ account, storeId: "s1", now }, [{ ...line, quantity: 2 }]);
      const [soap = {}, pantry = {}] = ["soap", "pantry"].map((id) => account.get("inventory", id));
      return { soap: soap.stock, flour: readRecords(pantry, "componentItems")[0]?.stock };
    }),
  );
  expect(stock).toEqual(expected);
});

test.each([
  { what: "as the shelf is", isRead: false },
  { what: "of the products that were read for its price", isRead: true },
])(
  "a buyer's order takes stock from its own store, not from a branch with the same code: $what",
  async ({ isRead }) => {
    const taking = database.change(
      asInCloud((draft) => {
        const account = new PlainDocuments(draft, "");
        const soap = { name: "Jabón", barcode: "7701234", stock: 3 };
        account.set("inventory", "branch", { ...soap, storeId: "s2", stock: 9 });
        account.set("inventory", "soap", { ...soap, storeId: "s1" });
        const both = ["branch", "soap"].map((id) => ({ ...account.get("inventory", id), id }) as InventoryProduct);
        const shelf = { account, storeId: "s1", now, ...(isRead && { listProducts: () => both }) };
        // The product was deleted and created again since the buyer's page was opened.
        const line = { productId: "gone", name: "Jabón", barcode: "7701234" };
        expect(() => takeStock(shelf, [{ ...line, quantity: 4 }])).toThrow("Ya no hay unidades suficientes de Jabón.");
        takeStock(shelf, [{ ...line, quantity: 2 }]);
        return ["soap", "branch"].map((id) => account.get("inventory", id)?.stock);
      }),
    );
    expect(await taking).toEqual([1, 9]);
  },
);
