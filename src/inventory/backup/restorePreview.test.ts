/*
 * Checks the way of a copy from buildInventoryBackup to buildInventoryRestorePreview without any
 * cloud. The first test looks at what is written into a file and how the file is named. The others
 * give the preview a JSON text and the products that the store has, and check what is left to
 * restore, what is skipped and what counts as an error. The last ones cover hostile content and
 * the messages for files that are refused as a whole.
 */
import { expect, test } from "vitest";
import { getStoreCopyId } from "../../core/rules/recordIds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildInventoryBackup, nameInventoryBackup } from "./inventoryBackup";
import { buildInventoryRestorePreview, getInventoryBackupErrorMessage } from "./restorePreview";

const store = { storeId: "s2", storeName: "Café Luna", catalogCategories: [], variableTypes: ["Sabor", "Color"] };
/**
 * Fields in file are spread last, so a case can replace even the type. The products are unknown,
 * because some cases pass entries that aren't records.
 */
const preview = (products: unknown, present: InventoryProduct[] = [], file: object = {}) => {
  const text = JSON.stringify({ type: "quorvi_inventory_backup", products, ...file });
  return buildInventoryRestorePreview(text, "copia.json", { storeId: "s2", products: present });
};

test("a copy holds what other devices can use, and is named after the store and its day", () => {
  const pan = {
    id: "pan",
    name: "Pan",
    storeId: "s1",
    updatedAtLocal: "2026",
    localFirst: { pendingSync: true },
    images: [" blob:1 ", "", " https://a.co/pan.jpg "],
    variants: [{ name: "Grande", image: "blob:2" }],
  };
  const noted = { id: "te", name: "Té", inventoryMediaStorage: { refs: [] } };
  const { products, ...file } = buildInventoryBackup(store, [pan, noted], "2026-03-05T10:00:00.000Z");
  expect(file).toMatchObject({ type: "quorvi_inventory_backup", productCount: 2, variableTypes: ["Sabor"] });
  // A blob address works only in the browser session that created it, so it is dropped. The first
  // address that remains, trimmed, becomes the main image. "te" has no photos and must not gain
  // empty photo fields.
  expect(products).toEqual([
    {
      id: "pan",
      name: "Pan",
      storeId: "s2",
      image: "https://a.co/pan.jpg",
      images: ["https://a.co/pan.jpg"],
      variants: [{ name: "Grande", image: "", images: [] }],
    },
    { ...noted, storeId: "s2" },
  ]);
  // Months count from zero in this constructor, so 2 is March.
  expect(nameInventoryBackup({ ...store, restaurantMode: true }, new Date(2026, 2, 5))).toBe(
    "quorvi-menu-Cafe-Luna-2026-03-05.json",
  );
});

test("what the store has, by id or by name, is left alone", () => {
  // "pan" is known by its id, "te" by the id of its copy in this store, and "cafe" by its name
  // despite case, accent and spaces. "★" has a namesake too, yet it is restored, so such a name
  // doesn't count as a match.
  const present = [
    { id: "pan", name: "Pan blanco" },
    { id: "s2_te", name: "Té verde" },
    { id: "x", name: " CAFÉ " },
    { id: "y", name: "★" },
  ];
  const file = ["pan", "te", "cafe", "★", " "].map((name) => ({ id: name, name }));
  // Four entries are valid: three skipped and one restored. The three errors are the blank name,
  // the bare text "pan" and null.
  expect(preview([...file, "pan", null], present)).toMatchObject({
    productCount: 4,
    skippedExistingCount: 3,
    errorCount: 3,
    productsToRestore: [{ id: "★", name: "★", storeId: "s2", restoredFromBackup: true }],
  });
});

test("a copy with a long id is known again, also if an older version made it", () => {
  const id = `import-product-${"1".repeat(65)}`;
  for (const copyId of [getStoreCopyId("s2", id), `s2_${id}`]) {
    // The names differ, so only the id can reveal the copy. Both forms of it have to be
    // recognised.
    const present = [{ id: copyId, name: "Pan de la casa" }];
    expect(preview([{ id, name: "Pan" }], present)).toMatchObject({ skippedExistingCount: 1, productsToRestore: [] });
  }
});

// Suppliers are kept only if the file comes from the same store. From another store, their ids are
// removed.
test.each([
  { storeId: "s1", supplierIds: undefined },
  { storeId: "s2", supplierIds: ["maker"] },
])("what comes from $storeId has the suppliers $supplierIds in s2", ({ storeId, supplierIds }) => {
  const products = [{ id: "pan", name: "Pan", supplierIds: ["maker"] }];
  const text = JSON.stringify({ type: "quorvi_inventory_backup", storeId, products });
  const { productsToRestore } = buildInventoryRestorePreview(text, "copia.json", { storeId: "s2", products: [] });
  expect(productsToRestore[0]?.supplierIds).toEqual(supplierIds);
});

test("half of a restoration, repeated, brings the other half, also where two products have nearly one name", () => {
  const file = ["Regla 30", "Regla (30)"].map((name, place) => ({ id: `r${place}`, name }));
  // Each round treats one of the two as already arrived. The other must still be offered, although
  // the store now has a product with nearly its name.
  for (const present of file) {
    const missing = file.filter((product) => product !== present).map(({ id }) => expect.objectContaining({ id }));
    expect(preview(file, [present]).productsToRestore).toEqual(missing);
  }
});

test("recipes name the groups and supplies that the store has in place of the file's", () => {
  const recipe = [{ groupId: "flours", componentGroupId: "flours", componentId: "wheat", quantity: 1 }];
  const group = { id: "flours", name: "Harinas", inventoryItemType: "component_group" } as const;
  const bread = {
    componentGroupIds: ["flours"],
    componentRequirements: recipe,
    variants: [{ name: "G", componentRequirements: recipe }],
  };
  // "dish" shares the group's name but isn't a component group, so recipes must not be pointed at
  // it.
  const present = [
    { ...group, id: "own", componentItems: [{ id: "w1", name: "trigo" }] },
    { id: "dish", name: "Harinas" },
  ];
  const file = [
    { ...group, componentItems: [{ id: "wheat", name: "Trigo" }] },
    { id: "pan", name: "Pan", ...bread },
  ];
  // "flours" becomes "own" by the group's name, and "wheat" becomes "w1" because "Trigo" and
  // "trigo" match. This applies to the product's recipe and to the variant's, while the quantity
  // stays.
  const renamed = [{ groupId: "own", componentGroupId: "own", componentId: "w1", quantity: 1 }];
  expect(preview(file, present).productsToRestore).toEqual([
    expect.objectContaining({
      componentGroupIds: ["own"],
      componentRequirements: renamed,
      variants: [expect.objectContaining({ componentRequirements: renamed })],
    }),
  ]);
});

test("a file that somebody tampered with brings nothing that could stop a page", () => {
  // Written as raw text, because JSON.stringify can't produce 1e999, which parses to Infinity, and
  // a "__proto__" in an object literal would set the prototype instead of a field.
  const text = `{"type":"quorvi_inventory_backup","products":[{
    "id":"__a__","name":7,"__proto__":{"canEdit":true},"stock":1e999,"price":{"a":1},"barcode":["1"],
    "image":"javascript:alert(1)","images":["javascript:alert(1)","https://a.co/1.jpg",{}],
    "variants":"many","addons":[null,{"price":"1.200","image":"file:///etc"}],"stockLots":{},
    "createdAt":{"seconds":0,"nanoseconds":0},"inventoryMediaStorage":{"refs":[3,{"url":"ftp://a","path":[]}]}},
    {"id":"a/b","name":"Té"},{"id":"c","name":"Té"},{"id":"c","name":"Ron"},{"name":"Sal","description":"${"x".repeat(921_601)}"}]}`;
  const { productsToRestore, errorCount } = buildInventoryRestorePreview(text, "x", { storeId: "s2", products: [] });
  const [first, ...others] = productsToRestore;
  // Fields of a wrong type are left out, while a number as name becomes a text. Addresses that
  // aren't allowed are emptied, and the main image falls back to the first usable one in the list.
  // Firestore reserves ids like "__a__", so the product gets a new one.
  expect(first).toEqual({
    id: expect.stringMatching(/^\w{9}$/),
    name: "7",
    storeId: "s2",
    createdAt: "1970-01-01T00:00:00.000Z",
    image: "https://a.co/1.jpg",
    images: ["https://a.co/1.jpg"],
    addons: [{ name: "", price: "1.200", image: "" }],
    inventoryMediaStorage: { refs: [{ url: "" }] },
    restoredAt: expect.any(String),
    restoredFromBackup: true,
  });
  // Two products claim the id "c", and both must survive under different ids. A slash would split
  // a Firestore path, so "a/b" can't stay either.
  expect(new Set(others.map(({ id }) => id)).size).toBe(3);
  expect(others[0]?.id).not.toContain("/");
  // The error is "Sal", whose description alone takes 921,601 bytes.
  expect(errorCount).toBe(1);
});

/**
 * These products have no name. With 26 photos the limit is reported first, and with 25 the file
 * passes it and fails for having no valid product.
 */
const photos = (count: number) => [{ images: Array.from({ length: count }, (_, place) => `https://a.co/${place}`) }];
test.each([
  { products: photos(26), message: "La copia tiene productos con más de 25 fotos." },
  { products: photos(25), message: "La copia no contiene productos válidos para restaurar." },
  { products: [], message: "El archivo no parece ser una copia de inventario de Quorvi." },
  {
    products: [{ name: "Pan" }],
    file: { type: "store" },
    message: "El archivo no parece ser una copia de inventario de Quorvi.",
  },
])("$message", ({ products, file, message }) => {
  const read = () => preview(products, [], file);
  // Without this check, a read that doesn't throw would skip the catch below and the test would
  // pass.
  expect(read).toThrow();
  try {
    read();
  } catch (error) {
    expect(getInventoryBackupErrorMessage(error, false)).toBe(message);
  }
});
