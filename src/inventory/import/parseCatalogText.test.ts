/*
 * Checks the import of a catalog from single strings up to whole pages. Tables of cases first fix
 * how prices, headings, rows and split lines are told apart, since the product search relies on
 * each price standing on a line of its own. Later tests pass lines through `splitPriceLines`,
 * `splitOcrLines` or `separatePrices` where names and prices still share a line, then build review
 * items from them. The last tables read sizes, colors and extras straight from a product's text.
 * Nothing is mocked, so a change in one helper can also fail the tests of whole pages.
 */
import { expect, test } from "vitest";
import { extractVariantsAndAddons } from "./catalogOptions";
import { isPriceLine, parseCatalogPrice } from "./catalogPrice";
import type { CatalogImportReviewItem } from "./importResult";
import { buildReviewItemsFromPages, isNonNameLine } from "./parseCatalogText";
import { groupPdfTextRows, separatePrices, splitOcrLines, splitPriceLines } from "./textLines";

// A separator before three digits groups thousands, while one before one or two digits marks
// decimals, so "1.234,56" is 1234.56. "1.234.56" fits neither pattern and gives 0, an amount for
// which no product is built. The first number in the text counts, hence 38 for "Talla 38 $
// 12.000". Without a named currency the result is in COP.
test.each([
  ["$ 12.500", 12_500, "COP"],
  ["COP 1.250.000", 1_250_000, "COP"],
  ["12,50 USD", 12.5, "USD"],
  ["$1.234,56", 1_234.56, "COP"],
  ["1,234.56", 1_234.56, "COP"],
  ["$ 12 500", 12_500, "COP"],
  ["$ 12. 500", 12_500, "COP"],
  ["$ 1'250.000", 1_250_000, "COP"],
  ["€ 9,9", 9.9, "EUR"],
  ["1.234.56", 0, "COP"],
  ["12.", 12, "COP"],
  ["Pregunta en la caja", 0, "COP"],
  ["Talla 38 $ 12.000", 38, "COP"],
  ["Personal $ 12.500 20.000 familiar", 12_500, "COP"],
])("%s costs %d %s", (text, amount, currency) => expect(parseCatalogPrice(text)).toEqual({ amount, currency }));

// A bare "12000" doesn't count, which is why the splitting helpers put a "$" before the prices
// they recognise. A line with a name and a price doesn't count either, so it has to be split
// before products are searched.
test.each([
  ["Pastel personalizado $ 50.000", false],
  ["12000", false],
  ["12.000 COP", true],
  ["US$ 9", true],
  ["Juego de 6 copas", false],
  ["25 euros", true],
  ["Tallas: M + $ 5.000, L + $ 8.000", false],
])("%s is a price line: %s", (line, isPrice) => expect(isPriceLine(line)).toBe(isPrice));

// The words count only when no letter, digit or underscore follows them, so "Precios especiales"
// and "SKU123" can still name a product.
test.each([
  ["Precio:", true],
  ["SKU", true],
  ["www.tienda.co", true],
  ["Página 3", true],
  ["Precios especiales", false],
  ["SKU123", false],
])("%s can't be a name: %s", (line, isHeader) => expect(isNonNameLine(line)).toBe(isHeader));

// "Limonada 4500" is split but "Agua 500" isn't, because a small bare number may be a quantity. A
// phone number stays whole, and so does a surcharge after "+", which belongs to an option. In
// "Camisa 38 12,50 USD" the size stays with the name. Misread letters between the dots and the
// price are dropped.
test.each([
  { line: "Pizza 2 x 1 $ 25.000", lines: ["Pizza 2 x 1", "$ 25.000"] },
  { line: "Hamburguesa 12.500", lines: ["Hamburguesa", "$ 12.500"] },
  { line: "Limonada 4500", lines: ["Limonada", "$ 4500"] },
  { line: "Agua 500", lines: ["Agua 500"] },
  { line: "18.000", lines: ["$ 18.000"] },
  { line: "Nevera 1´250.000", lines: ["Nevera", "$ 1´250.000"] },
  { line: "Jugo 6.000 / 8.000", lines: ["Jugo", "$ 6.000", "$ 8.000"] },
  { line: "6.000 8.000", lines: ["$ 6.000", "$ 8.000"] },
  { line: "Domicilios 300 123 4567", lines: ["Domicilios 300 123 4567"] },
  { line: "Limonada natural ........... $ 6.000", lines: ["Limonada natural", "$ 6.000"] },
  { line: "Limonada........6.000", lines: ["Limonada", "$ 6.000"] },
  { line: "Camisa 38 12,50 USD", lines: ["Camisa 38", "12,50 USD"] },
  { line: "Jugo $ 6.000 Pizza $ 25.000 $ 38.000", lines: ["Jugo", "$ 6.000", "Pizza", "$ 25.000", "$ 38.000"] },
  { line: "$ 6.000 Jugo", lines: ["$ 6.000 Jugo"] },
  { line: "Tamaño: grande + $ 2.000", lines: ["Tamaño: grande + $ 2.000"] },
  { line: "Ajiaco ....... reeanen $ 24.000", lines: ["Ajiaco", "$ 24.000"] },
])("$line is read as $lines", ({ line, lines }) => expect(splitOcrLines([line])).toEqual(lines));

// "Bebidas" is 1.7 above the price in both cases or nearly so, but 4.2 or 3.3 above "Limonada".
// Only the smaller distance joins all three, so being close to one piece of a row isn't enough.
test.each([
  { heights: [700, 702.5, 704.2], lines: ["Bebidas", "Limonada $ 6.000"] },
  { heights: [700.9, 702.5, 704.2], lines: ["Limonada $ 6.000 Bebidas"] },
])("pieces at the heights $heights stand in $lines.length lines", ({ heights, lines }) => {
  // The blank piece has no height in the table and falls back to 0. It must not add an empty line,
  // and the double space in the price must shrink to one.
  const texts = ["Limonada", "$  6.000", "Bebidas", " "];
  const pieces = texts.map((str, index) => ({ str, transform: [1, 0, 0, 1, 50 * index, heights[index] ?? 0] }));
  expect(groupPdfTextRows(pieces)).toEqual(lines);
});

// On the first page three of four prices lack a sign, yet all count. On the second the prices have
// signs, so 2019 must not become one, and the priced extras must not become products.
test.each([
  { lines: ["Sopa 9.000", "Jugo 4.000", "Té 3.000", "Domicilio $ 2.000"], names: ["Sopa", "Jugo", "Té", "Domicilio"] },
  { lines: ["Saco $ 9.000", "Desde 2019", "Adicional: moño $ 900", "Adicional: caja $ 800"], names: ["Saco"] },
])("in a PDF with $lines.0, $names.length lines have a price", ({ lines, names }) => {
  const products = buildReviewItemsFromPages(separatePrices([{ pageNumber: 1, lines, images: [] }])).products;
  expect(products.map(({ name }) => name)).toEqual(names);
});

const parse = (...lines: string[]) => buildReviewItemsFromPages([{ pageNumber: 1, lines, images: [] }], "carta.pdf");
const summarize = ({ name, price, description }: CatalogImportReviewItem) => [name, price, description];

test("rows with a name and a price give each product its own, and no description runs into the next product", () => {
  const drinks = ["Bebidas", "Limonada natural 350 ml $ 6.000", "Jugo de mora ..... $ 7.000", "Agua 500 ml $ 3.000"];
  // "Bebidas" is never a name, because the search goes upwards from a price and stops at the
  // nearest line that fits. Only the last product has no successor to end its description, so it
  // takes the closing line.
  expect(parse(...splitPriceLines([...drinks, "Abierto desde 2019"])).products.map(summarize)).toEqual([
    ["Limonada natural 350 ml", 6_000, ""],
    ["Jugo de mora", 7_000, ""],
    ["Agua 500 ml", 3_000, "Abierto desde 2019"],
  ]);
  const dishes = ["Hamburguesa", "$ 18.000", "Carne, queso y lechuga", "Perro caliente", "Precio:", "$ 12.000"];
  // The search for the second name skips "Precio:". The last price has index 5, so its description
  // covers the indexes 6 to 11 and "7" is left out.
  expect(parse(...dishes, "1", "2", "3", "4", "5", "6", "7").products.map(summarize)).toEqual([
    ["Hamburguesa", 18_000, "Carne, queso y lechuga"],
    ["Perro caliente", 12_000, "1\n2\n3\n4\n5\n6"],
  ]);
});

// Split like a dish, an extra would become a product of its own. Three products are expected here,
// not six.
test("what a photographed dish can have besides belongs to it", () => {
  const extras = ["Adicional queso ..... $ 2.000", "Adicional: queso 2.000", "Agrega queso + 2.000"];
  const menu = extras.flatMap((extra, index) => [`Plato ${index} $ 18.000`, extra]);
  const addons = parse(...splitOcrLines(menu)).products.map((product) => product.addons);
  expect(addons).toMatchObject(extras.map(() => [{ name: "queso", price: 2_000 }]));
});

test("a product says where it stood, and whatever has a name and a price is included from the start", () => {
  // "Total" can't be a name, so its price yields nothing. The 3 in the source key is the index of
  // the price line, counted from 0. "EMPANADA" repeats the name and price in other letters and is
  // dropped before the summary counts.
  expect(parse("Total", "$ 5.000", "Empanada", "$ 3.000", "De carne", "EMPANADA", "$ 3.000")).toMatchObject({
    source: { type: "pdf", title: "carta.pdf" },
    summary: { detected: 1, ready: 0, review: 1 },
    products: [
      {
        sourceKey: "1:3:Empanada",
        sourcePage: 1,
        selected: true,
        confidence: "medium",
        requiresReview: true,
        evidence: [{ source: "pdf", detail: "carta.pdf, pagina 1: $ 3.000", confidence: "medium" }],
      },
    ],
  });
  // Without a description the confidence falls from medium to low, but the product stays selected.
  expect(parse("Empanada", "$ 3.000").products[0]).toMatchObject({ selected: true, confidence: "low" });
  expect(parse("Bienvenidos").message).toContain("Este PDF no tiene texto o precios");
});

test("a page's pictures are dealt out among its products, and 600 products are enough", () => {
  const lines = Array.from({ length: 601 }, (_, index) => [`Producto ${index}`, "$ 1.000"]).flat();
  const result = buildReviewItemsFromPages([
    { pageNumber: 1, lines: ["A1", "$ 1", "B1", "$ 2"], images: ["a", "b", "c"] },
    { pageNumber: 2, lines, images: [] },
  ]);
  // Pictures go round by index modulo the number of products: 0 and 2 to the first, 1 to the
  // second.
  expect(result.products.slice(0, 2).map(({ images }) => images)).toEqual([["a", "c"], ["b"]]);
  expect(result.products).toHaveLength(600);
  // The summary counts 2 + 601 products before the list is cut to 600.
  expect(result.summary.detected).toBe(603);
});

// Colors come before sizes even if the text names sizes first. One value after "Material:" is a
// plain fact, not a choice, whereas "Colores: azul" still gives a variant. A list goes on after a
// comma at the end of a line, but "Envío gratis" stays out of it.
test.each([
  {
    text: "Camiseta. Tallas: S, M y L. Color: Rojo / Azul",
    variants: ["Color Rojo 0", "Color Azul 0", "Talla S 0", "Talla M 0", "Talla L 0"],
  },
  { text: "Material: algodón", variants: [] },
  { text: "Materiales: algodón, lino", variants: ["Material algodón 0", "Material lino 0"] },
  { text: "Tallas: M + $ 5.000, L + $ 8,000", variants: ["Talla M 5000", "Talla L 8000"] },
  { text: "Tallas: 38,\n40\nColores: azul\nEnvío gratis", variants: ["Color azul 0", "Talla 38 0", "Talla 40 0"] },
  { text: "Presentaciones: 350 ml, 1 l por $ 2.000", variants: ["Capacidad 350 ml 0", "Capacidad 1 l 2000"] },
])("$text has the variants $variants", ({ text, variants }) => {
  const found = extractVariantsAndAddons(text).variants;
  expect(found.map(({ type, name, price }) => `${type} ${name} ${price}`)).toEqual(variants);
  // A variant without a surcharge takes the product's own price.
  expect(found.every(({ price, priceMode }) => priceMode === (price ? "adjustment" : "inherit"))).toBe(true);
});

// An extra without a price is kept at 0 and marked as unconfirmed. The surcharge after "grande"
// belongs to the size, so it offers no extra, while "Tocineta + $ 3.000" is one even without a
// heading.
test.each([
  {
    text: "Adicional: queso + $ 2.000",
    addons: [{ name: "queso", price: 2_000, priceConfirmed: true, confidence: "high" }],
  },
  { text: "Agrega salsas", addons: [{ name: "salsas", price: 0, priceConfirmed: false, confidence: "medium" }] },
  { text: "Adicional: queso, tocineta", addons: [{ name: "queso" }] },
  {
    text: "Adicionales: 2 quesos • Tocineta por $ 3.000",
    addons: [
      { name: "2 quesos", price: 0 },
      { name: "Tocineta", price: 3_000 },
    ],
  },
  { text: "Camiseta personalizada. Con su nombre", addons: [] },
  { text: "Jugo. Tamaño: pequeño, grande\n+ $ 2.000", addons: [] },
  { text: "Hamburguesa. Tocineta + $ 3.000", addons: [{ name: "Tocineta" }] },
])("$text offers $addons.length extras", ({ text, addons }) => {
  const found = extractVariantsAndAddons(text).addons;
  expect(found).toHaveLength(addons.length);
  expect(found).toMatchObject(addons);
});
