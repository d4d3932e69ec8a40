/*
 * Checks the rules that turn loosely typed suppliers, purchases and form rows into stored records,
 * choices, error codes and totals. The tests hand plain values to the functions and compare what
 * comes back, with no device store or cloud set up. One small inventory serves the tests of
 * choices, lines, purchases and form rows, and `suppliers` serves both the purchases and the
 * summary. A change to such a shared value therefore shifts expected results in several tests at
 * once.
 */
import { expect, test } from "vitest";
import { getCurrencySettings, inCurrency } from "../core/rules/money";
import type { InventoryProduct } from "../goods/model/productRecord";
import { listPurchaseChoices } from "./purchaseChoices";
import { validateSupplierPurchaseLines } from "./purchaseLines";
import { normalizeSupplierPurchase, normalizeSupplierPurchaseLine, type SupplierPurchaseInput } from "./purchases";
import { getSupplierName, normalizeSupplier, type SupplierInput, toSafePathSegment } from "./supplierRecord";
import { summarizeSuppliers } from "./supplierSummary";

// Covers the clean-up on saving: the name comes from `businessName` when `name` is missing, with
// its runs of spaces reduced to one.
test("a supplier is stored as people find it again", () => {
  const given: SupplierInput = {
    businessName: "  Café   del  Sur ",
    phone: "+57 300-123.4567",
    productIds: [" tea ", "tea", "", "milk"],
  };
  // The store comes from the second argument because the input names none. The phone keeps digits,
  // plus signs, brackets, spaces and hyphens, so only the dot in "123.4567" drops out.
  const normalized = normalizeSupplier(given, "s1");
  expect(normalized).toMatchObject({ name: "Café del Sur", phone: "+57 300-1234567", storeId: "s1", status: "active" });
  // Ids are trimmed before duplicates are removed. In the other order, " tea " and "tea" would
  // both stay.
  expect(normalized.productIds).toEqual(["tea", "milk"]);
  // A missing name stays empty in the record, which lets `saveSupplier` refuse it. The word
  // "Proveedor" appears only when `getSupplierName` reads the name for display.
  const nameless = normalizeSupplier({});
  expect([nameless.name, getSupplierName(nameless)]).toEqual(["", "Proveedor"]);
  expect([" ", "Café & Té / Norte"].map((name) => toSafePathSegment(name))).toEqual(["proveedor", "Cafe-Te-Norte"]);
});

/**
 * Four shapes of product: a plain one, one with variants, a group with a component that has its
 * own stock, and one without any stock figure. Variant "s" has no cost or price of its own, while
 * "m" is marked as different and has both.
 */
const inventory: InventoryProduct[] = [
  { id: "tea", name: "Té", cost: 500, price: 900, stock: 2 },
  {
    id: "shirt",
    name: "Camisa",
    cost: 20_000,
    price: 35_000,
    stock: 4,
    variants: [
      { id: "s", name: "S", stock: 1 },
      { id: "m", name: "M", stock: 3, hasDifferentCost: true, cost: 25_000, price: 40_000 },
    ],
  },
  { id: "group", name: "Cocina", componentGroup: true, componentItems: [{ id: "rice", name: "Arroz", stock: 7 }] },
  { id: "menu", name: "Almuerzo", componentStockEnabled: true },
];

test("a store buys what holds stock of its own", () => {
  // `flatMap` fits because a product can give no choice, one or several: the shirt gives one for
  // each variant, and the menu gives none. Variant "s" falls back on the shirt's 20,000 and
  // 35,000, and the rice, which has no cost or price, gets 0.
  expect(inventory.flatMap(listPurchaseChoices)).toEqual([
    { key: "tea", productId: "tea", name: "Té", cost: 500, price: 900, stock: 2 },
    { key: "shirt:s", productId: "shirt", variantId: "s", name: "Camisa (S)", cost: 20_000, price: 35_000, stock: 1 },
    { key: "shirt:m", productId: "shirt", variantId: "m", name: "Camisa (M)", cost: 25_000, price: 40_000, stock: 3 },
    { key: "group:rice", productId: "group", componentId: "rice", name: "Arroz (Cocina)", cost: 0, price: 0, stock: 7 },
  ]);
});

// A missing unit cost falls back on the product's 500, but an empty one counts as 0. The first
// line comes to 3 × 1333.5 = 4000.5 and is rounded to 4001, while its unit cost keeps the half.
// Negative figures end at 0 instead of lowering a total.
test.each([
  { line: { quantity: 3, unitCost: 1333.5 }, unitCost: 1333.5, subtotal: 4001 },
  { line: { quantity: 2 }, unitCost: 500, subtotal: 1000 },
  { line: { quantity: 2, unitCost: "" }, unitCost: 0, subtotal: 0 },
  { line: { quantity: "1.5", cost: 10 }, unitCost: 10, subtotal: 15 },
  { line: { quantity: -1, unitCost: -5 }, unitCost: 0, subtotal: 0 },
])("a line of $line costs $subtotal", ({ line, unitCost, subtotal }) => {
  const normalized = normalizeSupplierPurchaseLine({ productId: " tea ", ...line }, inventory);
  expect(normalized).toMatchObject({ productId: "tea", productName: "Té", unitCost, subtotal });
});

test("a purchase in cents adds up to the cent", () => {
  // The decimals apply to what runs inside the `inCurrency` callback, so the purchase has to be
  // normalized in there. With cents, 0.333 × 12.35 = 4.11255 becomes 4.11, and the three lines
  // give 53.51.
  const inCents = { ...getCurrencySettings(), decimalsEnabled: true, decimalPlaces: 2 };
  const lines = [3, 1, 0.333].map((quantity) => ({ productId: "tea", quantity, unitCost: 12.35 }));
  const { items, total } = inCurrency(inCents, () => normalizeSupplierPurchase({ supplierId: "sup", items: lines }));
  expect([...items.map(({ subtotal }) => subtotal), total]).toEqual([37.05, 12.35, 4.11, 53.51]);
});

const suppliers = [normalizeSupplier({ id: "sup", name: "Café del Sur" })];
const bought: SupplierPurchaseInput = { supplierId: "sup", items: [{ productId: "tea", quantity: 2, unitCost: 600 }] };

// The cases check only the fields they list. Spaces around "credit" do no harm, but "CREDIT" and
// "partial" both end as "paid". Without valid lines the given total of 900 stands, whereas with
// lines it is computed: 2 × 600 = 1200.
test.each<{ what: string; given: SupplierPurchaseInput; expected: object }>([
  {
    what: "takes the supplier's name of today",
    given: { ...bought, supplierNameSnapshot: "Café viejo" },
    expected: { supplierNameSnapshot: "Café del Sur", total: 1200, paymentStatus: "paid", storeId: "s1" },
  },
  {
    what: "keeps the name of a supplier that is gone",
    given: { ...bought, supplierId: "gone", supplierNameSnapshot: "Café viejo", paymentStatus: "partial" },
    expected: { supplierNameSnapshot: "Café viejo", paymentStatus: "paid" },
  },
  {
    what: "is on credit only when it says so exactly",
    given: { ...bought, purchaseType: " credit " },
    expected: { paymentStatus: "credit" },
  },
  {
    what: "without units has no lines",
    given: { ...bought, items: [{ productId: "tea", quantity: 0 }], paymentStatus: "CREDIT", total: 900 },
    expected: { items: [], total: 900, paymentStatus: "paid" },
  },
  {
    what: "that only keeps an invoice has neither supplier nor goods",
    given: { ...bought, invoiceOnly: true, notes: "Arriendo", createdAt: "2026-03-05" },
    expected: {
      supplierId: "",
      supplierNameSnapshot: "Factura sin proveedor",
      items: [],
      total: 0,
      contains: "Arriendo",
      purchaseDate: "2026-03-05",
      standaloneInvoice: true,
      invoiceOnly: true,
    },
  },
])("a purchase $what", ({ given, expected }) => {
  expect(normalizeSupplierPurchase(given, { suppliers, inventory, fallbackStoreId: "s1" })).toMatchObject(expected);
});

/**
 * Figures are text, as in form fields. A cost of "0" is valid, unlike the blank one below.
 */
const tea = { productId: "tea", quantity: "2", unitCost: "0" };
// Each code follows the index of its row, and -1 stands for the form as a whole. Two variants of
// one shirt are no duplicates, but the shirt without a variant can't be bought. One row can
// collect several errors.
test.each([
  { rows: [], codes: ["-1 items_required"] },
  {
    rows: [tea, { ...tea, productId: "shirt", variantId: "m" }, { ...tea, productId: "shirt", variantId: "s" }],
    codes: [],
  },
  { rows: [tea, { ...tea, productId: "shirt" }, tea], codes: ["1 product_unavailable", "2 duplicate_product"] },
  {
    rows: [{ productId: "", quantity: 0, unitCost: -1 }],
    codes: ["0 product_required", "0 quantity_invalid", "0 unit_cost_invalid"],
  },
  { rows: [{ ...tea, quantity: "1,5", unitCost: " " }], codes: ["0 quantity_invalid", "0 unit_cost_invalid"] },
])("a form finds $codes", ({ rows, codes }) => {
  // A single error empties `items`, so nothing is half accepted, while `previewItems` still has an
  // entry for each row.
  const { valid, errors, items, previewItems } = validateSupplierPurchaseLines(rows, inventory);
  expect(errors.map(({ index, code }) => `${index} ${code}`)).toEqual(codes);
  expect([valid, items.length, previewItems.length]).toEqual([
    !codes.length,
    codes.length ? 0 : rows.length,
    rows.length,
  ]);
});

test("a purchase has room for 80 lines", () => {
  // All 81 ids differ, so the limit is the only error that can arise.
  const stock = Array.from({ length: 81 }, (_, place) => ({ id: `p${place}`, name: "Té" }));
  const rows = stock.map(({ id }) => ({ ...tea, productId: id }));
  const { errors, previewItems } = validateSupplierPurchaseLines(rows, stock);
  expect([errors.map(({ code }) => code), previewItems.length]).toEqual([["items_limit"], 81]);
});

test("the summary counts what is still owed, and the newest purchases", () => {
  const purchases = ["01", "03", "02", "04", "05", "06", "07"].map((day) =>
    normalizeSupplierPurchase({ id: day, createdAt: `2026-05-${day}` }),
  );
  // This invoice and the cancelled purchase are dated after all the others, so they would head the
  // list if they counted.
  const loose = normalizeSupplierPurchase({ id: "loose", createdAt: "2026-05-09", standaloneInvoice: true });
  const takenBack = { ...normalizeSupplierPurchase({ id: "back", createdAt: "2026-05-09" }), status: "cancelled" };
  const payables = [
    { id: "a", status: " PAID ", balance: 50 },
    { id: "b", status: "open", balance: -10 },
    { id: "c", status: "partial", remainingBalance: 30, amount: 90 },
    { id: "d", status: "cancelled", balance: 70 },
  ];
  // Debts "b" and "c" are active: "b" adds 0 despite its -10, and "c" adds its remaining 30, not
  // its 90. " PAID " is recognized despite its spaces and capitals.
  const summary = summarizeSuppliers({
    suppliers,
    purchases: [loose, takenBack, ...purchases],
    payables,
    payments: [{}],
  });
  expect(summary).toMatchObject({ supplierCount: 1, activeDebtCount: 2, totalDebt: 30, paymentCount: 1 });
  // Six purchases fit, sorted by date and not by the order given, so day "01" falls off.
  expect(summary.recentPurchases.map(({ id }) => id)).toEqual(["07", "06", "05", "04", "03", "02"]);
});
