import { expect, test } from "vitest";
import type { MercadoLibreListing } from "../../../core/backend/mercadoLibreRecords";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { assignTargets, chooseTarget, listMappingRows } from "./assignTargets";
import { listProductLinkRows } from "./linkRows";
import { listMappingTargets } from "./linkTargets";

/** Splits "S=CAM-S" into the name of a variant or variation and its SKU. */
const split = (written: string) => written.split("=") as [name: string, sku?: string];

const createProduct = (name: string, variants: string[] = [], fields: Partial<InventoryProduct> = {}) => {
  const described = variants.map((written, place) => {
    const [variantName, sku] = split(written);
    return { id: `v${place + 1}`, name: variantName, sku, stock: place + 1 };
  });
  return { id: "polo", name, stock: 4, variants: described, ...fields } as InventoryProduct;
};

const createListing = (id: string, title: string, variations: string[] = [], linkedProductId = "") => {
  const [name, sku = ""] = split(title);
  return {
    id,
    title: name,
    sellerSkus: sku ? [sku] : [],
    thumbnail: "listing.png",
    linked: linkedProductId !== "",
    linkedProductId,
    variations: variations.map((written) => {
      const [variation, sellerSku = ""] = split(written);
      return { id: `${id}-${variation}`, name: variation, sellerSku, thumbnail: "" };
    }),
  } as MercadoLibreListing;
};

test.each([
  {
    has: "variants",
    product: createProduct("Polo", ["S=CAM-S", "M"]),
    rows: [
      { key: "v1", quorviVariantId: "v1", label: "S", sku: "CAM-S", stock: 1 },
      { key: "v2", quorviVariantId: "v2", label: "M", sku: "", stock: 2 },
    ],
  },
  {
    has: "one variant",
    product: createProduct("Polo", ["Única"]),
    rows: [{ key: "v1", quorviVariantId: "v1", label: "Única", sku: "", stock: 1 }],
  },
  {
    has: "nothing but a barcode and half a unit",
    product: createProduct("Queso", [], { barcode: "952", stock: 7.5 }),
    rows: [{ key: "__base__", quorviVariantId: "", label: "Queso", sku: "952", stock: 7 }],
  },
  {
    has: "the placeholder of old records",
    product: createProduct("", ["Sin variable"], { code: "Q1", stock: -2 }),
    rows: [{ key: "__base__", quorviVariantId: "", label: "Producto base", sku: "Q1", stock: 0 }],
  },
])("a product with $has", ({ product, rows }) => {
  expect(listProductLinkRows(product, [product])).toEqual(rows);
});

const shirt = createListing("MCO1", "Camiseta Polo", ["M=CAM-M", "S"]);
const cola = createListing("MCO2", "Gaseosa Cola=G-1");
const grape = createListing("MCO3", "Gaseosa Uva", [], "soda");
const orange = createListing("MCO4", "Gaseosa Naranja");

test.each([
  { listing: shirt, rowCount: 3, keys: ["MCO1:MCO1-M", "MCO1:MCO1-S"] },
  { listing: cola, rowCount: 1, keys: ["MCO2:__base__"] },
  { listing: orange, rowCount: 3, keys: ["MCO4:__base__", "MCO2:__base__"] },
  { listing: orange, rowCount: 3, editedProductId: "soda", keys: ["MCO4:__base__", "MCO2:__base__", "MCO3:__base__"] },
  { listing: grape, rowCount: 1, keys: [] },
])("$listing.title offers $keys to $rowCount rows", ({ listing, rowCount, editedProductId = "", keys }) => {
  const targets = listMappingTargets(listing, [shirt, cola, grape, orange], { rowCount, editedProductId });
  expect(targets.map(({ key }) => key)).toEqual(keys);
});

test("a target is shown with its title, its number and its SKU", () => {
  const targets = [shirt, cola].flatMap((each) => listMappingTargets(each, [], { rowCount: 1, editedProductId: "" }));
  expect(targets.map(({ label, detail, thumbnail }) => [label, detail, thumbnail])).toEqual([
    ["Camiseta Polo - M", "MCO1 - SKU CAM-M", "listing.png"],
    ["Camiseta Polo - S", "MCO1 - Sin SKU", "listing.png"],
    ["Gaseosa Cola", "MCO2 - SKU G-1", "listing.png"],
  ]);
});

const polo = { listingId: "MCO1", productName: "Camiseta Polo" };

test("a colour gets another listing only if that is of the same product", () => {
  const rows = listProductLinkRows(createProduct("Camiseta Polo", ["Blanca", "Negra", "Roja"]), []);
  const white = createListing("MCO1", "Camiseta Polo Blanca");
  const others = [createListing("MCO2", "Gorra Negra"), createListing("MCO3", "Camiseta Polo Roja")];
  const targets = listMappingTargets(white, others, { rowCount: rows.length, editedProductId: "" });
  expect([...assignTargets(rows, targets, new Map(), polo)]).toEqual([
    ["v1", "MCO1:__base__"],
    ["v3", "MCO3:__base__"],
  ]);
});

/** Each case gives the product's variants, the possible targets, the existing links, and the expected result. */
test.each([
  { why: "the SKU says it", rows: ["S=1", "M=2"], variations: ["Chica=1", "Mediana=2"], found: ["Chica", "Mediana"] },
  { why: "the 's' of 'camiseta' is no size", rows: ["S", "M"], variations: ["M", "S"], found: ["S", "M"] },
  {
    why: "a size is a whole word",
    rows: ["L", "XL"],
    variations: ["Talla XL", "Talla: L"],
    found: ["Talla: L", "Talla XL"],
  },
  { why: "accents don't matter", rows: ["Limón"], variations: ["LIMON", "Uva"], found: ["LIMON"] },
  { why: "two fit", rows: ["Azul"], variations: ["Azul claro", "Azul oscuro"], found: [""] },
  { why: "two want the same", rows: ["Rojo", "Vino"], variations: ["Rojo vino", "Gris"], found: ["", ""] },
  {
    why: "the very name comes first",
    rows: ["Azul claro", "Azul"],
    variations: ["Azul", "Azul claro"],
    found: ["Azul claro", "Azul"],
  },
  { why: "a later row holds it", rows: ["S", "M"], variations: ["S", "M"], held: ["", "S"], found: ["", "S"] },
  { why: "both have the same SKU", rows: ["S=1", "M=1"], variations: ["M=1", "S=1"], found: ["S", "M"] },
  { why: "there is one for one", rows: ["Única"], variations: ["Estándar"], found: ["Estándar"] },
  { why: "what it held is gone", rows: ["S"], variations: ["S", "M"], held: ["XL"], found: ["S"] },
])("$rows finds $found among $variations: $why", ({ rows: written, variations, held = [], found }) => {
  const rows = listProductLinkRows(createProduct("Camiseta Polo", written), []);
  const listing = createListing("MCO1", "Camiseta Polo", variations.map(String));
  const targets = listMappingTargets(listing, [], { rowCount: rows.length, editedProductId: "" });
  const toKey = (name = "") => (name ? `MCO1:MCO1-${name}` : "");
  const heldKeys = new Map(rows.map(({ key }, place) => [key, toKey(held[place])]));
  const assignment = assignTargets(rows, targets, heldKeys, polo);
  expect(rows.map(({ key }) => assignment.get(key) ?? "")).toEqual(found.map(toKey));
});

test.each([
  { chosen: "T2", after: { a: "T2", b: "T1" } },
  { chosen: "T3", after: { a: "T3", b: "T2" } },
  { chosen: "T1", after: { a: "T1", b: "T2" } },
  { row: "c", chosen: "T2", after: { a: "T1", c: "T2" } },
])("choosing $chosen leaves $after", ({ row = "a", chosen, after }) => {
  const before = new Map([
    ["a", "T1"],
    ["b", "T2"],
  ]);
  expect(Object.fromEntries(chooseTarget(before, row, chosen))).toEqual(after);
});

test.each([
  { rows: ["S", "M"], variations: ["M", "S"], variationIds: ["MCO1-S", "MCO1-M"] },
  { rows: ["S", "M", "L"], variations: ["S", "M"], variationIds: undefined },
  { rows: ["S", "M"], variations: ["S", "M", "L"], variationIds: undefined },
  { rows: [], variations: [], variationIds: [""] },
])("$rows on $variations can be linked: $variationIds", ({ rows: written, variations, variationIds }) => {
  const rows = listProductLinkRows(createProduct("Polo", written), []);
  const listing = createListing("MCO1", "Polo", variations);
  const targets = listMappingTargets(listing, [], { rowCount: rows.length, editedProductId: "" });
  const mappingRows = listMappingRows(listing, rows, targets, assignTargets(rows, targets, new Map(), polo));
  expect(mappingRows?.map(({ variationId }) => variationId)).toEqual(variationIds);
});
