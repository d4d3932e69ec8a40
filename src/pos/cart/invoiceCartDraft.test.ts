/*
 * Checks how a scanned invoice, with its lines matched to products, becomes lines of the cart. The
 * first table follows prices, costs, stock and weight into a built line, the second the code with
 * which a line is refused, and the last test lays invoices into an open sale and looks at merging,
 * the note and the discount. All of them share one small inventory.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { PosDraftRequest } from "../../suppliers/invoiceScanner/scannerPanel";
import { createPosSaleStore } from "../sale/posSaleState";
import { addInvoiceToCart, buildInvoiceCart } from "./invoiceCartDraft";

/**
 * Each product stands for one case: soap is plain, cake may be sold beyond its stock, shirt has
 * variants, cheese is priced by weight, and coffee takes its stock from the beans. Size M has a
 * blank price and cost, so the shirt's own must fill in.
 */
const inventory: InventoryProduct[] = [
  { id: "soap", name: "Jabón", price: 3_000, cost: 1_000, stock: 10 },
  { id: "cake", name: "Torta", price: 50_000, stock: 10, madeToOrder: true, allowSaleWithoutStock: true },
  {
    id: "shirt",
    name: "Camisa",
    price: 40_000,
    cost: 15_000,
    image: "camisa.webp",
    variants: [
      { id: "m", name: "M", price: "", cost: "", stock: 4 },
      { id: "l", name: "L", price: 45_000, image: "l.webp", stock: 4 },
    ],
  },
  {
    id: "cheese",
    name: "Queso",
    price: 20_000,
    cost: 9_000,
    stock: 5,
    weightPricingEnabled: true,
    weightPricingUnit: "kg",
  },
  { id: "beans", name: "Granos", componentGroup: true, componentItems: [{ id: "red", name: "Rojo", stock: 6 }] },
  {
    id: "coffee",
    name: "Café",
    price: 5_000,
    componentStockEnabled: true,
    componentGroupIds: ["beans"],
    componentRequirements: [{ groupId: "beans", componentId: "red", quantity: 2 }],
  },
];

type Line = [productId: string, quantity: number, more?: { variantId?: string; barcode?: string; sku?: string }];

/**
 * Builds the draft and its mappings from the same tuples, so that both lists have the same order;
 * buildInvoiceCart pairs them by position.
 */
function prepare(...lines: Line[]) {
  const request: PosDraftRequest = {
    draft: {
      documentNumber: "FE-1001",
      lines: lines.map(([, quantity, { barcode = "", sku = "" } = {}]) => ({ quantity, barcode, sku })),
    },
    mappings: lines.map(([productId, , { variantId = "" } = {}]) => ({
      productId,
      variantId,
      createNewExplicit: false,
    })),
  };
  return buildInvoiceCart(request, inventory);
}

// Twelve cakes with ten in stock leave two to be made. 1.5 kg of cheese is one unit at 1.5 ×
// 20,000 = 30,000, with a cost of 1.5 × 9,000 = 13,500. Six red beans at two for each coffee make
// a stock of three. An sku stands in where there is no barcode, without its spaces.
test.each<{ line: Line; built: object }>([
  { line: ["soap", 3], built: { price: 3_000, cost: 1_000, quantity: 3, stock: 10, cartKey: "soap::::::::" } },
  {
    line: ["shirt", 1, { variantId: "m" }],
    built: { price: 40_000, cost: 15_000, image: "camisa.webp", variantName: "M" },
  },
  { line: ["shirt", 1, { variantId: "l" }], built: { price: 45_000, cost: 15_000, image: "l.webp" } },
  {
    line: ["soap", 1, { sku: " J-1 " }],
    built: { barcodeCode: "J-1", scannedBarcode: "", barcodeStockManaged: false },
  },
  { line: ["cake", 12], built: { stock: 999_999, availableStockSnapshot: 10, backorderQuantity: 2 } },
  { line: ["cheese", 1.5], built: { quantity: 1, price: 30_000, cost: 13_500, weightQuantity: 1.5 } },
  { line: ["coffee", 3], built: { stock: 3, componentGroupId: "beans", componentRequirements: [{ quantity: 2 }] } },
])("an invoice's line $line becomes one of the cart", ({ line, built }) => {
  expect(prepare(line).lines).toMatchObject([built]);
});

// The soap has 10 in stock, so 12 are too many; the beans suffice for three coffees, so the fourth
// is refused.
test.each<{ line: Line; code: string }>([
  { line: ["", 1], code: "existing-product-required" },
  { line: ["gone", 1], code: "product-missing" },
  { line: ["shirt", 1], code: "variant-required" },
  { line: ["soap", 0], code: "quantity-invalid" },
  { line: ["soap", Number.NaN], code: "quantity-invalid" },
  { line: ["soap", 12], code: "insufficient-stock" },
  { line: ["coffee", 4], code: "insufficient-stock" },
])("a line $line can't be sold: $code", ({ line, code }) => {
  // A good line goes first, which shows that one bad line refuses the whole invoice.
  expect(() => prepare(["soap", 1], line)).toThrow(`invoice-scanner-pos-${code}`);
});

test("equal lines merge, and the note says which invoice they are from", () => {
  const sale = createPosSaleStore({ orderNote: "Entregar temprano", discountPercent: 20 });
  const add = (...lines: Line[]) => sale.setState((state) => addInvoiceToCart(state, prepare(...lines)));
  // The two lines with barcode 770 become one of 1 + 2 = 3. The four without a barcode have
  // another key and stay apart.
  add(["soap", 1, { barcode: "770" }], ["soap", 2, { barcode: "770" }], ["soap", 4]);
  expect(sale.getState()).toMatchObject({
    cart: [{ quantity: 3 }, { quantity: 4 }],
    orderNote: "Entregar temprano · Preparado desde factura FE-1001",
    // It was given for another cart.
    discountPercent: 0,
  });
  sale.setState({ orderNote: "" });
  // This soap has no barcode either, so it joins the line of four and makes it five. With the note
  // emptied before, no separator is left in front of the new text.
  add(["soap", 1]);
  expect(sale.getState()).toMatchObject({
    cart: [{ quantity: 3 }, { quantity: 5 }],
    orderNote: "Preparado desde factura FE-1001",
  });
});
