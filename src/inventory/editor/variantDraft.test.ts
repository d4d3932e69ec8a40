/*
 * Checks how a typed variant gets into a product's form and which problems stop it. The cases run
 * the real draft functions on plain forms, mostly through one helper that builds a draft, puts the
 * typed fields over it and applies it.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { blankProductForm, type ProductForm } from "./productForm";
import {
  applyVariantDraft,
  buildVariantDraft,
  changeVariants,
  findVariantProblem,
  openVariantDraft,
  type VariantDraft,
} from "./variantDraft";

const fabrics: InventoryProduct = { id: "telas", name: "Telas", inventoryItemType: "component_group" };
const made = { componentStockEnabled: true, componentGroupIds: ["telas"] };

/** Returns the form after a variant was typed and applied. */
function apply(typed: Partial<VariantDraft>, form: Partial<ProductForm> = {}) {
  // Later spreads win: the given fields replace the blank ones, and the applied draft replaces the
  // product's fields.
  const product = { ...blankProductForm, ...form };
  return { ...product, ...applyVariantDraft(product, { ...buildVariantDraft(product), ...typed }) };
}

/**
 * The quantities add up to 5, which the second case below expects as stock instead of the typed 9.
 */
const codes = [2, 3].map((quantity) => ({ code: `c${quantity}`, quantity }));

// Prices count just with a different cost: "12000" alone is dropped, while with the mark a missing
// cost becomes 0. A variant made of components has a stock of 0, whatever was typed.
test.each<{ typed: Partial<VariantDraft>; variant: Partial<ProductVariant> }>([
  { typed: { name: "rojo m", stock: "4" }, variant: { name: "Rojo M", type: "Talla", stock: 4, price: "", cost: "" } },
  { typed: { name: "M", stock: "9", barcodes: codes }, variant: { stock: 5 } },
  { typed: { name: "M", stock: "9", ...made }, variant: { stock: 0, componentStockEnabled: true } },
  { typed: { name: "M", hasDifferentCost: true, price: "12000.5" }, variant: { price: 12_000.5, cost: 0 } },
  { typed: { name: "M", price: "12000" }, variant: { price: "", cost: "" } },
  { typed: { name: "M", type: "Aroma" }, variant: { type: "Aroma" } },
])("a variant of $typed becomes $variant", ({ typed, variant }) => {
  // The array must have exactly one entry, and a new variant gets an id of nine digits or small
  // letters.
  expect(apply(typed).variants).toMatchObject([{ id: expect.stringMatching(/^[0-9a-z]{9}$/), ...variant }]);
});

// The group "borrado" isn't in the inventory, so choosing it counts as choosing none.
test.each<{ typed: Partial<VariantDraft>; problem: string | undefined }>([
  { typed: { name: " " }, problem: "Completa el nombre de la variable" },
  { typed: { name: "Sin variable" }, problem: "Completa el nombre de la variable" },
  { typed: { componentStockEnabled: true, componentGroupIds: ["borrado"] }, problem: "Selecciona al menos un grupo" },
  { typed: made, problem: undefined },
  { typed: { hasDifferentCost: true, cost: "5" }, problem: "Completa el precio de venta" },
  { typed: { shippingPackageEnabled: true, shippingWeightKg: "1" }, problem: "Completa peso" },
])("a variant with $typed is told: $problem", ({ typed, problem }) => {
  const draft = { ...buildVariantDraft(blankProductForm), name: "M", ...typed };
  const told = findVariantProblem(draft, { inventory: [fabrics], restaurantMode: false });
  // Without an expected problem this compares with undefined, so any message fails the test.
  expect(told).toEqual(problem && expect.stringContaining(problem));
});

test("an edited variant stays the one that lots, sales and other screens know, in its place", () => {
  // The first variant has no id and is known by its name. Renaming it must therefore turn "S" into
  // its id.
  const variants = [
    { name: "S", stock: 3, stockPriceLotActiveId: "lot" },
    { id: "m", name: "M", type: "Otro", customType: "Corte", stock: 1 },
  ];
  const form = { ...blankProductForm, variants };
  const open = (place: number) => openVariantDraft(form, variants[place] ?? expect.fail());
  expect(open(1)).toMatchObject({ key: "m", type: "Corte", stock: "1" });
  // A new draft takes over the last variant's type, here the custom "Corte", but neither its key
  // nor its name.
  expect(buildVariantDraft(form)).toMatchObject({ key: "", type: "Corte", name: "" });
  const edited = apply({ ...open(0), name: "Pequeña" }, form);
  expect(edited.variants).toMatchObject([
    { id: "S", name: "Pequeña", stock: 3, stockPriceLotActiveId: "lot" },
    { id: "m", name: "M" },
  ]);
});

test("a product takes from components as long as one of its variants does", () => {
  const composed = apply({ name: "Con caja", ...made }, { variants: [{ id: "s", name: "S", stock: 3 }] });
  // The older variant gets an explicit false and keeps its stock of 3, while the product's own
  // mark becomes true.
  expect(composed).toMatchObject({ ...made, variants: [{ stock: 3, componentStockEnabled: false }, { stock: 0 }] });
  // Without the composed variant no other one uses components, so the product's mark goes back to
  // false.
  expect(changeVariants(composed.variants.slice(0, 1))).toMatchObject({ componentStockEnabled: false });
});

test("a product's recipe becomes that of its first variant", () => {
  const componentRequirements = [{ groupId: "telas", componentId: "lino", quantity: 2 }];
  // The requirement survives because its group is among those that the product uses.
  expect(apply({ name: "M" }, { ...made, componentRequirements }).variants).toMatchObject([{ componentRequirements }]);
});
