import { expect, test } from "vitest";
import { applyStockDelta } from "../../backend/stock/stockDelta";
import type { InventoryProduct } from "../goods/model/productRecord";
import { buildPurchaseDeltas, buildPurchasedProductPatch, receivePurchase } from "./purchasedStock";
import type { SupplierPurchaseLine } from "./purchases";

const DAY = "2026-05-04T15:00:00.000Z";
const lot = { id: "old", variantId: "", quantity: 5, remaining: 5, cost: 50, price: 100, createdAt: "2026-05-01" };

test.each<{ what: string; product: Partial<InventoryProduct>; line: Partial<SupplierPurchaseLine>; after: object }>([
  {
    what: "a plain product whose units are gone has the new cost",
    product: { stock: 0, cost: 50 },
    line: {},
    after: { stock: 3, cost: 70, primarySupplierId: "sup", supplierIds: ["sup"], supplierNameSnapshot: "Café del Sur" },
  },
  {
    what: "units that are left keep their cost, and the price is the product's",
    product: { stock: 5, cost: 50, price: 100 },
    line: {},
    after: { stock: 8, cost: 50, price: 100, stockLots: [{ remaining: 3, cost: 70 }] },
  },
  {
    what: "units whose cost nobody has noted take the new one",
    product: { stock: 5 },
    line: {},
    after: { stock: 8, cost: 70 },
  },
  {
    what: "what came for nothing costs what it did",
    product: { stock: 5, cost: 50, primarySupplierId: "first", supplierIds: ["first"] },
    line: { unitCost: 0 },
    after: { stock: 8, cost: 50, primarySupplierId: "first", supplierIds: ["first", "sup"] },
  },
  {
    what: "where lots are sold one by one, the cost waits for the older ones to be gone",
    product: { stock: 5, cost: 50, price: 100, stockLots: [lot] },
    line: {},
    after: { stock: 8, cost: 50, stockLots: [lot, { id: "purchase-p1-1", remaining: 3, cost: 70 }] },
  },
  {
    what: "and comes at once where none is left",
    product: { stock: 0, cost: 50, price: 100, stockLots: [{ ...lot, remaining: 0 }] },
    line: {},
    after: { stock: 3, cost: 70, price: 100, stockPriceLotActiveId: "purchase-p1-1" },
  },
  {
    what: "the variant that came has more units, and the product's cost is its own",
    product: {
      stock: 4,
      cost: 50,
      variants: [
        { id: "s", name: "S", stock: 1 },
        { id: "m", name: "M", stock: 3 },
      ],
    },
    line: { variantId: "m" },
    after: { stock: 7, cost: 70, variants: [{ stock: 1 }, { stock: 6 }] },
  },
  {
    what: "a variant with a cost of its own keeps it for the units that were there",
    product: { stock: 1, cost: 50, variants: [{ id: "m", name: "M", stock: 1, hasDifferentCost: true, cost: 60 }] },
    line: { variantId: "m" },
    after: { stock: 4, cost: 50, variants: [{ stock: 4, cost: 60 }], stockLots: [{ variantId: "m", cost: 70 }] },
  },
  {
    what: "of a group of supplies, the one that came has more",
    product: {
      stock: 3,
      componentGroup: true,
      componentItems: [
        { id: "rice", stock: 2 },
        { id: "oil", quantity: 1 },
      ],
    },
    line: { componentId: "oil" },
    after: { stock: 6, componentItems: [{ stock: 2 }, { stock: 4 }] },
  },
  {
    what: "a line that doesn't say which variant came adds none",
    product: { stock: 1, cost: 50, variants: [{ id: "m", name: "M", stock: 1 }] },
    line: {},
    after: { stock: 1, cost: 70 },
  },
])("$what, on the device as in the cloud", ({ product: given, line, after }) => {
  const product: InventoryProduct = { id: "p", name: "Café", ...given };
  const items = [{ productId: "p", quantity: 3, unitCost: 70, ...line }];
  const purchase = { id: "p1", items, supplierId: "sup", supplierNameSnapshot: "Café del Sur", createdAt: DAY };
  expect(receivePurchase(product, purchase)).toMatchObject(after);

  const patched = { ...product, ...buildPurchasedProductPatch(product, purchase) };
  const [delta] = buildPurchaseDeltas(purchase, [product]);
  const moved = delta && applyStockDelta({ ...patched }, { ...delta }, DAY);
  expect({ ...patched, ...moved }).toMatchObject(after);
});
