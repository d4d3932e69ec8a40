import { afterEach, expect, test, vi } from "vitest";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { buildProductForm } from "./openEditor";
import { blankProductForm, type ProductForm } from "./productForm";
import { buildCreation, buildEdit } from "./saveProduct";

afterEach(() => {
  vi.unstubAllGlobals();
});

const bags: InventoryProduct = { id: "bags", name: "Bolsas", inventoryItemType: "component_group" };
const shop = {
  storeId: "s1",
  restaurantMode: false,
  madeToOrderSalesEnabled: true,
  wholesaleSalesEnabled: true,
  inventory: [bags],
  catalogCategories: [{ id: "drinks", name: "Bebidas" }],
  suppliers: [{ id: "farm", name: "Finca" }],
};

const create = (form: Partial<ProductForm>, store: Partial<typeof shop> = {}) =>
  buildCreation({ ...blankProductForm, name: "té verde", ...form }, { ...shop, ...store }).product;

const codes = [3, 4].map((quantity) => ({ code: `c${quantity}`, quantity }));
const madeOf = { componentStockEnabled: true, componentGroupIds: ["bags"] };

const creations: { form: Partial<ProductForm>; store?: Partial<typeof shop>; product: ProductPatch }[] = [
  { form: { price: "2500.5", cost: "" }, product: { name: "Té Verde", price: 2500.5, cost: 0, storeId: "s1" } },
  { form: { barcodes: codes, stock: "10" }, product: { stock: 7, barcode: "c3" } },
  {
    form: { barcodes: codes, stock: "10", ...madeOf },
    product: { stock: 0, barcodes: [], componentGroupId: "bags", componentGroupNameSnapshot: "Bolsas" },
  },
  { form: { ...madeOf, componentGroupIds: [] }, product: { componentStockEnabled: false, componentGroupIds: [] } },
  { form: { variants: [{ name: "Sin variable", stock: 9 }], stock: "2" }, product: { variants: [], stock: 2 } },
  {
    form: { categoryId: "drinks", subcategoryName: " Té  frío ", primarySupplierId: "farm" },
    product: {
      categoryName: "Bebidas",
      subcategoryId: "te-frio",
      subcategoryName: "Té frío",
      supplierIds: ["farm"],
      supplierNameSnapshot: "Finca",
    },
  },
  { form: { subcategoryName: "Frío" }, product: { subcategoryId: "", subcategoryName: "" } },
  { form: { madeToOrder: true }, product: { madeToOrder: true, allowSaleWithoutStock: true } },
  { form: { madeToOrder: true }, store: { madeToOrderSalesEnabled: false }, product: { madeToOrder: false } },
  { form: {}, store: { restaurantMode: true }, product: { madeToOrder: true, allowSaleWithoutStock: true } },
  {
    form: {
      inventoryItemType: "component_group",
      price: "5",
      barcode: "1",
      componentItems: [
        { id: " lid ", name: "tapa", stock: 4 },
        { id: "cup", name: "vaso", quantity: 6 },
        { name: " " },
      ],
    },
    product: { price: 0, barcode: "", images: [], hiddenFromCatalog: true, componentGroup: true, stock: 10 },
  },
];

test.each(creations)("a new product of $form is stored as $product", ({ form, store, product }) => {
  expect(create(form, store)).toMatchObject(product);
});

test("the first stock comes as one lot", () => {
  const { stockLots, createdAt } = create({ stock: "5", cost: "600", price: "1000" });
  expect(stockLots).toMatchObject([{ id: "initial-product", quantity: 5, cost: 600, price: 1_000, createdAt }]);
  expect(create({ stock: "5", ...madeOf })).not.toHaveProperty("stockLots");
});

const lot = {
  id: "first",
  quantity: 10,
  remaining: 10,
  cost: 600,
  price: 1_000,
  createdAt: "2026-03-01T08:00:00.000Z",
};
const coffee: InventoryProduct = {
  id: "coffee",
  storeId: "s1",
  name: "Café",
  stock: 10,
  cost: 600,
  price: 1_000,
  category: "Bebidas",
  barcodes: [],
  restaurantSoldOut: true,
  hiddenCatalogChannels: ["own"],
  stockLots: [lot],
};

function edit(fields: Partial<ProductForm>, opened = coffee, changedMeanwhile: ProductPatch = {}) {
  const form = { ...buildProductForm(opened, shop), ...fields };
  return buildEdit(form, opened, { ...shop, inventory: [{ ...opened, ...changedMeanwhile }] });
}

test("an edit sets what the editor knows, and leaves alone what was sold or changed meanwhile", () => {
  const description = "Tostado ayer";
  const { patch, product, baseline } = edit({ price: "1200" }, coffee, { stock: 7, description });
  expect(product).toMatchObject({ stock: 7, price: 1_200, description, restaurantSoldOut: true });
  expect(product.stockLots).toMatchObject([{ id: "first", price: 1_200 }]);
  expect(patch).toMatchObject({ price: 1_200, categoryId: "drinks", categoryName: "Bebidas" });
  for (const foreign of ["stockLots", "localFirst", "restaurantSoldOut", "hiddenCatalogChannels", "description"]) {
    expect(patch).not.toHaveProperty(foreign);
  }
  expect(baseline).toBe(coffee);
});

test("a renamed product keeps the first address that buyers had", () => {
  const { patch, product } = edit({ name: "Café molido" });
  expect([patch.slug, product.slug]).toEqual(["cafe", "cafe"]);
  expect(edit({ name: "Café en grano" }, product).product.slug).toBe("cafe");
  expect(edit({ name: "CAFE" }).patch).not.toHaveProperty("slug");
});

test.each([
  { what: "keeps the name of one that the store doesn't have", stored: "Panes", form: {}, categoryName: "Panes" },
  { what: "finds the store's own of that name", stored: "bebidas", form: {}, categoryName: "Bebidas" },
  { what: "can be taken out of it", stored: "Panes", form: { categoryId: "" }, categoryName: "" },
  { what: "can be put into another one", stored: "Panes", form: { categoryId: "drinks" }, categoryName: "Bebidas" },
])("a product with another store's category $what", ({ stored, form, categoryName }) => {
  const opened = { ...coffee, category: undefined, categoryId: "theirs", categoryName: stored };
  expect(edit({ price: "1200", ...form }, opened).product).toMatchObject({
    categoryId: "theirs",
    ...form,
    categoryName,
  });
});

test("more stock is a lot of its own, and stock that was sold from meanwhile isn't set", () => {
  const { product } = edit({ stock: "12", cost: "700" });
  expect(product).toMatchObject({ stock: 12, cost: 600 });
  expect(product.stockLots).toMatchObject([{ id: "first" }, { quantity: 2, cost: 700, source: "product_editor" }]);
  expect(() => edit({ stock: "12" }, coffee, { stock: 9 })).toThrow("mientras editabas");
});

test("a page without UUIDs saves products too, and each time as another revision", () => {
  vi.stubGlobal("crypto", {});
  const saves = [create({}), edit({}).product, edit({}).product];
  expect(new Set(saves.map(({ stockAuditRevision }) => stockAuditRevision || expect.fail())).size).toBe(3);
});

test("an edit leaves what nobody touched as other versions, devices and screens have written it", () => {
  const { updatedAt, stockAuditRevision, ...shirt } = create({ variants: [{ id: "m", name: "M", stock: 1 }] });
  const water: InventoryProduct = {
    ...coffee,
    name: "Agua sin gas 600 ml",
    description: " De manantial ",
    barcode: " 77 ",
    // Hidden codes aren't in the form.
    barcodes: [
      { code: "1", quantity: 10 },
      { code: "2", quantity: 0, active: false },
    ],
    supplierIds: ["farm", "market"],
    attributes: [{ id: "color", name: "Color", value: "" }],
    addons: [{ name: "vaso de icopor", capital: 100 }],
    shippingPackageEnabled: false,
    shippingWeightKg: 0.6,
  };
  const cap: InventoryProduct = { ...coffee, stock: 2, variants: [{ id: "s", name: "talla s", stock: 2, price: 900 }] };
  for (const opened of [shirt, water, cap]) {
    const { stockLots, ...kept } = opened;
    expect(edit({ price: "1200" }, opened).product).toMatchObject({ ...kept, price: 1_200 });
  }
  expect(edit({ name: "Agua Con Gas" }, water, { name: "Agua 1 l" }).product.name).toBe("Agua Con Gas");
  expect(edit({ price: "1200" }, water, { name: "Agua 1 l" }).product.name).toBe("Agua 1 l");
});

test("an old product's variants go on taking what its recipe says, also after one of them was edited", () => {
  const componentRequirements = [{ groupId: "bags", componentId: "lid", quantity: 1 }];
  const variants = ["S", "M"].map((name) => ({ id: name, name }));
  const opened = { ...coffee, ...madeOf, componentRequirements, variants };
  const edited = buildProductForm(opened, shop).variants.map((variant) => ({ ...variant, type: "Vaso" }));
  expect(edit({ variants: edited }, opened).product.variants).toMatchObject([
    { type: "Vaso", componentRequirements },
    { type: "Vaso", componentRequirements },
  ]);
});

test.each<{ stored: ProductPatch & { subcategory?: string }; form: Partial<ProductForm> }>([
  { stored: { subcategory: "Té frío" }, form: { subcategoryName: "Té frío" } },
  {
    stored: { componentRequirements: [{ groupId: "bags", componentId: "lid", quantity: 1 }] },
    form: { componentStockEnabled: false, componentGroupIds: ["bags"] },
  },
  {
    stored: { componentStockEnabled: true, componentGroupIds: ["Bolsas"] },
    form: { componentStockEnabled: true, componentGroupIds: ["bags"] },
  },
  { stored: { image: "a", supplierIds: ["farm"] }, form: { images: ["a"], primarySupplierId: "farm" } },
  { stored: { stockLots: [{ ...lot, price: 1_500 }] }, form: { price: "1500" } },
  { stored: { madeToOrder: false, allowSaleWithoutStock: false }, form: { allowSaleWithoutStock: true } },
])("$stored opens as $form", ({ stored, form }) => {
  expect(buildProductForm({ ...coffee, ...stored }, shop)).toMatchObject(form);
});
