/*
 * Checks how a found product becomes the draft that somebody completes: texts are tidied, prices
 * are kept or left open by currency, a category is chosen, and pictures are reduced to distinct
 * copies. The tests spread one base item and override what they are about, so the base must stay
 * valid and unchanged. Category matching, HTML conversion and picture handling are also called
 * directly, since their edge cases are easier to see without a whole draft.
 */
import { expect, test } from "vitest";
import { collectItemImages, imageDedupKey } from "./importImages";
import type { CatalogImportReviewItem } from "./importResult";
import { matchImportCategory } from "./matchCategory";
import { applyResolvedImages, buildCatalogImportProductDraft, htmlToPlainText } from "./productDraft";

/**
 * The untidy spaces in the name and the three-level category are deliberate: the first test
 * expects them to come out as "Camisa de lino" and "Ropa".
 */
const shirt: CatalogImportReviewItem = {
  importId: "i1",
  sourceKey: "camisa",
  sourceUrl: "https://tienda.co/camisa",
  name: "  Camisa   de lino ",
  description: "<p>Fresca</p>",
  price: 20_000,
  currency: "COP",
  sku: "REF-1",
  barcode: "",
  category: "Inicio > Ropa > Camisas",
  images: [],
  variants: [],
  addons: [],
  confidence: "high",
  requiresReview: false,
  evidence: [],
};
/**
 * The currency equals that of the base item, so prices survive unless a test changes one of the
 * two.
 */
const store = { categories: [{ id: "ropa", name: "Ropa" }], currency: "COP" };

test("a product that was found opens with its prices, sizes and extras", () => {
  const draft = buildCatalogImportProductDraft(
    {
      ...shirt,
      variants: [
        { name: "Grande", priceMode: "adjustment", price: 5_000, sku: "G-1", stock: 3 },
        { name: "Mediano", priceMode: "inherit", price: 0 },
        { name: "Bordada", price: 18_000 },
        { name: "Igual", priceMode: "adjustment", price: 0 },
        { name: " " },
      ],
      addons: [{ name: "Moño", price: 2_000 }, { name: "" }],
    },
    store,
  );
  expect(draft).toMatchObject({ name: "Camisa de lino", price: 20_000, cost: "", stock: 0, barcode: "" });
  expect(draft).toMatchObject({
    description: "Fresca",
    categoryId: "ropa",
    categoryName: "Ropa",
    shippingWeightKg: "",
  });
  // An adjustment is added to the product's price, so Grande costs 20,000 + 5,000 = 25,000, while
  // Bordada's 18,000 replaces it. Mediano and Igual end at 20,000 like the product and therefore
  // keep an empty price. Grande has no barcode and takes its sku. The blank variant is dropped. A
  // variant's weight is 0 where the product's is empty, because variants have their package read
  // even when it isn't enabled.
  expect(draft.variants).toMatchObject([
    { name: "Grande", hasDifferentCost: true, price: 25_000, cost: 0, barcode: "G-1", type: "Presentacion", stock: 3 },
    { name: "Mediano", hasDifferentCost: false, price: "", cost: "", shippingWeightKg: 0 },
    { name: "Bordada", hasDifferentCost: true, price: 18_000 },
    { name: "Igual", hasDifferentCost: false, price: "" },
  ]);
  expect(draft.addons).toMatchObject([{ name: "Moño", price: 2_000, profit: 2_000, capital: 0 }]);
  // The nameless extra is removed before the count, which leaves one, and only more than one
  // allows several.
  expect(draft.allowMultipleAddons).toBe(false);
});

test("25 dollars don't become 25 pesos, neither for the product nor for its sizes and extras", () => {
  const dollars = {
    ...shirt,
    price: 25,
    currency: "USD" as const,
    variants: [
      { name: "Grande", price: 30 },
      { name: "Mediana", price: 25 },
    ],
    addons: [{ name: "Moño", price: 2 }],
  };
  const draft = buildCatalogImportProductDraft(dollars, store);
  expect(draft.price).toBe("");
  // The amounts are compared before the currency matters: 30 differs from 25, so the first size is
  // marked as having its own price although that price stays open.
  expect(draft.variants).toMatchObject([
    { hasDifferentCost: true, price: "" },
    { hasDifferentCost: false, price: "" },
  ]);
  // An extra in a foreign currency lacks the key altogether, unlike products and variants, which
  // hold an empty text.
  expect(draft.addons[0]).not.toHaveProperty("price");
  expect(buildCatalogImportProductDraft(dollars, { ...store, currency: "USD" })).toMatchObject({
    price: 25,
    variants: [{ price: 30 }, { price: "" }],
    addons: [{ price: 2 }],
  });
});

// The deepest level wins if the store has it, otherwise a level above it. One shared word isn't
// enough for "Te verde", yet the same words in another order are. "Productos" matches nothing even
// when the store has a category of that name.
test.each([
  { path: "Inicio > Ropa > Camisas", names: ["Ropa", "Camisas"], match: "Camisas" },
  { path: "Inicio > Ropa > Camisas", names: ["Ropa"], match: "Ropa" },
  { path: "Tienda | camisetas de algodón", names: ["Camisetas"], match: "Camisetas" },
  { path: "Te verde", names: ["Te"], match: undefined },
  { path: "Jugos naturales frios", names: ["Frios jugos naturales"], match: "Frios jugos naturales" },
  { path: "Inicio / Productos", names: ["Productos"], match: undefined },
])("of $names, $path belongs to $match", ({ path, names, match }) => {
  const categories = names.map((name) => ({ id: name, name }));
  expect(matchImportCategory(path, categories)?.name).toBe(match);
});

// In the second row the break and three line ends give four newlines, of which the filter keeps
// one empty line. The third row shows that entities other than the non-breaking space stay as they
// were written.
test.each([
  { html: "<p>Hola</p><p>Mundo</p>", text: "Hola\nMundo" },
  { html: "Uno<BR />\r\n\r\n\r\n<li> dos&nbsp;&nbsp;tres</li>", text: "Uno\n\ndos tres" },
  { html: "A &amp; <b>B</b>", text: "A &amp; B" },
])("of $html a person reads $text", ({ html, text }) => expect(htmlToPlainText(html)).toBe(text));

test("a picture counts once whatever its size, and pictures that couldn't be copied are left out", () => {
  const front = "https://fotos.co/frente.jpg";
  const sizes = [`${front}?w=200#a`, `${front}?w=800`, "https://fotos.co/x=w400", "https://fotos.co/x=s1200-c"];
  // Four addresses give two keys, because neither the query and fragment nor the size after "="
  // counts.
  expect(new Set(sizes.map(imageDedupKey)).size).toBe(2);
  const pictured = { ...shirt, images: sizes, variants: [{ name: "Azul", image: "blob:x", images: [front, "b"] }] };
  // The first address of each picture is kept as it was written. The variant's front photo repeats
  // the first one, and "b" and the blob address don't appear.
  expect(collectItemImages(pictured)).toEqual([sizes[0], sizes[2]]);

  const copy = "data:image/webp;base64,AAAA";
  // The repeated copy is merged and the empty one dropped. The map knows only the front photo, so
  // "b" vanishes and the variant's main image becomes the first copy.
  expect(applyResolvedImages(pictured, [copy, copy, ""], new Map([[front, copy]]))).toMatchObject({
    image: copy,
    images: [copy],
    variants: [{ image: copy, images: [copy] }],
  });
});
