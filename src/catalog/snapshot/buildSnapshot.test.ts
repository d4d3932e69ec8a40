// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { InventoryProduct, ProductAddon } from "../../goods/model/productRecord";
import { designSampleStore } from "../../store-design/testing/designStore";
import { buildPublicCatalogSnapshot } from "./buildSnapshot";
import { refuseBlockingIssues, validatePublicCatalogSnapshot } from "./validation/validateSnapshot";

const photo = (name: string) => `https://fotos.co/${name}.jpg`;
/**
 * A picture written into the record itself. It stands below as a logo, as a block and as a
 * product's image, and must be missing from the snapshot each time.
 */
const INLINE_PHOTO = "data:image/png;base64,AAAA";

/**
 * Mixes values that can be published with ones that must be dropped or adjusted: a block with
 * nothing but a space, a link with a password, a link without a full address, and a frame and a
 * height that come out different.
 */
const store = {
  id: "sol",
  name: "Tienda Sol",
  customLogo: INLINE_PHOTO,
  primaryColor: "#0A0",
  catalogWhatsapp: "300 123 4567",
  catalogAboutBlocks: [
    { type: "image", src: INLINE_PHOTO },
    { type: "text", content: "<p>&nbsp;</p>" },
    {
      id: "fachada",
      type: "image",
      image: photo("a"),
      images: [photo("a"), photo("b")],
      frame: "banner",
      height: 1_000,
    },
    { id: "horario", type: "text", text: "Abrimos a las 8" },
  ],
  catalogAboutDescription: "<p>Pan &amp; <b>queso</b></p>",
  catalogSocialLinks: [{ network: "Instagram", url: "https://instagram.com/sol", password: "sol123" }, { url: "sol" }],
  catalogCategories: [
    { id: "pan", name: "Panes", active: true },
    { id: "queso", name: "Quesos", active: false },
  ],
  catalogProductOrder: ["mogolla"],
  catalogCheckoutMethods: [{ provider: "pasarela", label: "Tarjeta" }],
};

/**
 * Builds the snapshot of the sample store. `storeFields` replace its fields, and `sales` only
 * matter for the ranks.
 */
function build(products: Partial<InventoryProduct>[], storeFields: object = {}, sales: Record<string, unknown>[] = []) {
  // Without the store's id, `readCatalogSource` would drop the products as those of another store.
  // A test can still override both defaults.
  const inventoryItems = products.map((product) => ({ storeId: "sol", name: "Pan", ...product }) as InventoryProduct);
  const snapshot = buildPublicCatalogSnapshot({
    uid: "ana",
    store: { ...store, ...storeFields },
    inventoryItems,
    sales,
  });
  // Whatever is built must pass the checks for publishing.
  refuseBlockingIssues(validatePublicCatalogSnapshot(snapshot));
  return snapshot;
}

test("a store is presented by what it has on the net, with each category and how much is in it", () => {
  // The second product knows its category only by name and in capitals, and still counts for
  // `pan`, which makes two. The third has no category and raises no count.
  const snapshot = build([{ id: "1", categoryId: "pan" }, { id: "2", categoryName: "PANES" }, { id: "3" }]);
  expect(snapshot).toMatchObject({
    schemaVersion: 1,
    catalogId: "tienda-sol-ana_sol",
    status: "ready",
    orderTarget: { ownerUid: "ana", storeId: "sol" },
    seo: { title: "Tienda Sol", description: "Pan & queso" },
    categories: [
      { id: "pan", name: "Panes", slug: "panes", order: 0, productCount: 2 },
      { id: "queso", name: "Quesos", slug: "quesos", order: 1, active: false, productCount: 0 },
    ],
  });
  // Only a category that is turned off carries the field, as `queso` does above.
  expect(snapshot.categories[0]).not.toHaveProperty("active");
  // The whole store is compared, so a field that slipped through, such as the password of the
  // link, would fail here. The short colour #0A0 is written out as #00aa00 and also serves as the
  // accent. The phone number gets its 57 in the contact that is made from it, while `whatsapp`
  // stays as it was typed.
  expect(snapshot.store).toEqual({
    name: "Tienda Sol",
    slug: "tienda-sol",
    logoBackground: "black",
    logoTintEnabled: false,
    primaryColor: "#00aa00",
    catalogAccentColor: "#00aa00",
    descriptionHtml: "<p>Pan &amp; <strong>queso</strong></p>",
    whatsapp: "300 123 4567",
    contacts: [{ id: "contact-573001234567", name: "Contacto principal", phone: "573001234567" }],
    contactMessage: "Hola, quiero mas informacion",
    socialLinks: [{ network: "Instagram", url: "https://instagram.com/sol" }],
    aboutBlocks: [
      {
        id: "fachada",
        type: "image",
        src: photo("a"),
        images: [photo("a"), photo("b")],
        frame: "square",
        height: 720,
      },
      { id: "horario", type: "text", content: '<p style="text-align: left">Abrimos a las 8</p>' },
    ],
    verificationStatus: "not_submitted",
  });
});

test("contacts that the store has taken away don't come back from its older field", () => {
  // Without `contacts`, the list is read from `catalogContactPhones`. An empty `contacts` is an
  // answer too: it must win over the older field, and the snapshot then has no contacts.
  const older = { catalogContactPhones: [{ name: "Ana", phone: "3109876543" }], catalogWhatsapp: "" };
  expect(build([], older).store.contacts).toMatchObject([{ name: "Ana" }]);
  expect(build([], { ...older, contacts: [] }).store).not.toHaveProperty("contacts");
});

// Being blocked changes the status and doesn't filter the products, so whoever reads the snapshot
// has to look at `status`.
test("a blocked store keeps its products, and says that it is blocked", () => {
  expect(build([{ id: "1" }], { catalogStatus: "blocked" })).toMatchObject({
    status: "blocked",
    products: [{ id: "1" }],
  });
});

test("a catalog that is published again keeps its id and its products", () => {
  // The item has no `storeId`. That is fine here, because only an inventory is filtered by store,
  // not the items of a catalog.
  const catalog = { id: "sol-ana_sol", storeName: "Sol", items: [{ id: "1", name: "Pan" }] };
  // The store's record is given as well, and would lead to the name `Tienda Sol` and the id
  // `tienda-sol-ana_sol`. The catalog's own name and id win.
  expect(buildPublicCatalogSnapshot({ catalog, uid: "ana", store })).toMatchObject({
    catalogId: "sol-ana_sol",
    store: { name: "Sol" },
    products: [{ id: "1" }],
  });
});

test("products stand in the store's order, then by their place in the category, each with its rank in the sales", () => {
  const sales = [{ id: "v1", items: [{ productId: "queso", quantity: 3 }] }];
  // `mogolla` comes first because the store's manual order names it. `bocadillo` follows because
  // it has a place in its category, and the other two keep the order in which they are listed
  // here.
  const { products } = build(
    [
      { id: "arepa" },
      { id: "queso" },
      { id: "bocadillo", orderInCategory: 3 },
      { id: "mogolla" },
      { id: "oculto", hiddenFromCatalog: true },
    ],
    {},
    sales,
  );
  // The rank doesn't follow the position: `queso` is the only one sold, so it has rank 1 although
  // it stands last. The unsold ones get 2 to 4 in the order of the inventory. The hidden product
  // is neither shown nor given a rank.
  expect(products.map(({ id, metaCatalogRank }) => `${id} ${metaCatalogRank}`)).toEqual([
    "mogolla 4",
    "bocadillo 3",
    "arepa 2",
    "queso 1",
  ]);
});

// The product has private fields on every level: cost, barcode and suppliers on itself, a cost on
// its variant, and capital and profit on its extra.
test("of a product buyers read what they need to choose it, and nothing of the shop's business", () => {
  const file = { scope: "product" as const, index: 0, url: photo("pan"), thumbUrl: photo("pan-mini") };
  const { products } = build([
    {
      id: "1",
      name: "Pan de bono",
      price: 2_500,
      cost: 900,
      stock: 4,
      barcode: "770123",
      supplierIds: ["molino"],
      description: "Recién hecho\nTodos los días",
      image: INLINE_PHOTO,
      inventoryMediaStorage: { refs: [file as never] },
      categoryId: "pan",
      subcategoryName: "Horneados",
      attributes: [{ id: "x", name: "Peso", value: "80 g" }],
      variants: [
        { id: "g", name: "Grande", price: 3_000, stock: 2, cost: 1_100, hasDifferentCost: true },
        { id: "sin-variable", name: "Sin variable" },
      ],
      addons: [
        { name: "Queso", capital: 1_000, profit: 500 },
        { name: "Personalizado", type: "custom" },
      ],
      hiddenCatalogChannels: ["whatsapp"],
    },
  ]);
  // An exact comparison, so any additional field fails the test. The extra shows only the sum of
  // its parts, 1,000 + 500 = 1,500. The variant `Sin variable` and the custom extra are left out.
  // The inline image gives way to the stored file with its small version, and the hidden channel
  // turns `visibleInMetaCatalog` off without removing the product.
  expect(products).toEqual([
    {
      id: "1",
      slug: "pan-de-bono",
      name: "Pan de bono",
      price: 2_500,
      thumbnail: photo("pan-mini"),
      images: [photo("pan")],
      descriptionHtml: '<p style="text-align: left">Recién hecho</p><p style="text-align: left">Todos los días</p>',
      categoryId: "pan",
      categoryName: "Panes",
      subcategoryId: "horneados",
      subcategoryName: "Horneados",
      attributes: [{ id: "peso", name: "Peso", value: "80 g" }],
      variants: [{ id: "g", name: "Grande", hasOwnPrice: true, price: 3_000, stock: 2 }],
      addons: [{ id: "Queso", name: "Queso", price: 1_500 }],
      allowMultipleAddons: false,
      wholesaleEnabled: false,
      wholesalePrice: 0,
      stock: 4,
      visibleInMetaCatalog: false,
      metaCatalogRank: 1,
    },
  ]);
});

/**
 * Describes the stored files of a product, each with its place, its address and that of its small
 * version.
 */
const describeFiles = (...names: string[]) => ({
  refs: names.map((name, index) => ({ index, url: photo(name), thumbUrl: photo(`${name}-mini`) }) as never),
});

// The stored files are always `a` and `b`, so they still describe photos that the product itself
// no longer has. With empty fields, nothing may return from them. With only `b` left, its small
// version must be found by address, since `b` isn't the first file. `c` isn't among the files and
// so has no small version.
test.each([
  { name: "the only photo", stored: { image: "", images: [] }, shown: {} },
  { name: "the first photo", stored: { images: [photo("b")] }, shown: { images: ["b"], thumbnail: "b-mini" } },
  { name: "all, for one from elsewhere", stored: { images: [photo("c")] }, shown: { images: ["c"] } },
])("buyers no longer see what the shop has taken away: $name", ({ stored, shown }) => {
  const { products } = build([{ id: "1", ...stored, inventoryMediaStorage: describeFiles("a", "b") }]);
  const { images, thumbnail }: { images?: string[]; thumbnail?: string } = shown;
  expect(products[0]?.images).toEqual(images?.map(photo));
  // For a case that names no thumbnail this expects undefined, so it also checks that none is
  // shown.
  expect(products[0]?.thumbnail).toBe(thumbnail && photo(thumbnail));
});

test.each([
  { catalogPolicies: { enabled: true, contentHtml: "<p>30 días</p>", fontSize: "15px" } },
  { catalogWholesaleMinimumQuantity: 3.6 },
  {
    businessType: "restaurant",
    restaurant: { enabled: true, location: { countryCode: "+57" } },
  },
])("a store can publish whatever it has stored: %j", (stored) => {
  // The real check happens inside `build`, which runs the checks for publishing. The status alone
  // would be `ready` for any store that isn't blocked.
  expect(build([], stored).status).toBe("ready");
});

test("the products of an online store say on which day they came", () => {
  const premiumStoreConfig = designSampleStore();
  const { products } = build([{ id: "1", createdAt: "2026-03-01T17:20:00.000Z" }], { premiumStoreConfig });
  // Only the date is left of the time. At 17:20 UTC it is 12:20 in Bogotá, so the day is the same
  // in both zones.
  expect(products[0]?.createdAt).toBe("2026-03-01");
});

const needs = (componentId: string, quantity: number) => ({ componentId, quantity });
/**
 * The group is passed as an item of the inventory, but it isn't for sale. The tests below expect a
 * list with exactly one product, so they would fail if the group were published.
 */
const masa = {
  id: "masa",
  inventoryItemType: "component_group" as const,
  componentItems: [
    { id: "harina", stock: 9 },
    { id: "sal", stock: 3 },
  ],
};

// The stock is how often the whole recipe can be made. In the first case 9 / 2 gives 4 whole
// portions of `harina` and 3 / 1 gives 3 of `sal`, so 3 can be sold. Half a unit each gives 9 /
// 0.5 = 18. A missing component, a missing group or an empty recipe gives 0, not an unlimited
// stock.
test.each([
  { name: "the scarcest component", recipe: [needs("harina", 2), needs("sal", 1)], stock: 3 },
  { name: "a component that is gone", recipe: [needs("harina", 2), needs("huevo", 1)], stock: 0 },
  { name: "what takes half a component", recipe: [needs("harina", 0.5)], stock: 18 },
  { name: "a group that is gone", recipe: [{ ...needs("harina", 1), groupId: "otra" }], stock: 0 },
  { name: "no recipe", recipe: [], stock: 0 },
])("$name decides how many can be sold", ({ recipe, stock }) => {
  // The product's own stock of 50 must not show up in any case, because the recipe decides.
  const made = { componentStockEnabled: true, componentGroupId: "masa", stock: 50 };
  expect(build([masa, { ...made, id: "1", componentRequirements: recipe }]).products).toMatchObject([{ stock }]);
});

test("each variant has the stock of its own recipe, and the product that of the largest", () => {
  // `Dulce` can be made 3 / 1 = 3 times and `Grande` 9 / 4 = 2 times, rounded down. `Empacado`
  // opts out of the components and keeps its own stock of 1.
  const variants = [
    { name: "Dulce", componentRequirements: [needs("sal", 1)] },
    { name: "Grande", componentRequirements: [needs("harina", 4)] },
    { name: "Empacado", componentStockEnabled: false, stock: 1 },
  ];
  const made = { id: "1", componentStockEnabled: true, componentGroupId: "masa", variants };
  // The product shows 3, the largest of its variants, and not their sum of 6, since the variants
  // draw on the same components.
  expect(build([masa, made]).products).toMatchObject([
    { stock: 3, variants: [{ name: "Dulce", stock: 3 }, { stock: 2 }, { stock: 1 }] },
  ]);
});

test("a dish says what its guests may choose, and what it costs when", () => {
  const menu = {
    prepMinutes: 500,
    modifierMinimum: 3,
    modifierMaximum: 90,
    channelPrices: { table: "", pickup: 9_000, delivery: null },
    schedulePrices: [
      { id: "tarde", label: "Tarde", kind: "happy_hour", price: 7_000, days: [5, 7, "x"], startsOn: "mañana" },
      { id: "gratis", price: 0 },
      { price: 5_000 },
    ],
  };
  // It had three extras once. What the other one is gets agreed at the till.
  const addons: ProductAddon[] = [{ name: "Queso" }, { name: "Al gusto", type: "custom" }];
  const { products } = build([{ id: "1", addons, restaurantMenu: menu as never }]);
  // Numbers are brought into range: 500 minutes become 180 and a maximum of 90 becomes 30. The
  // minimum of 3 falls to 1, because only one extra is left to choose. A price that is empty or
  // null is published as null. Of the scheduled prices only `tarde` stays, without the days 7 and
  // `x` and without its unreadable start date; the free one and the one without an id or label are
  // dropped.
  expect(products[0]?.restaurantMenu).toEqual({
    modifierMinimum: 1,
    modifierMaximum: 30,
    prepMinutes: 180,
    channelPrices: { table: null, pickup: 9_000, delivery: null, counter: 0 },
    schedulePrices: [
      {
        id: "tarde",
        label: "Tarde",
        badge: "Tarde",
        kind: "happy_hour",
        priority: 0,
        enabled: true,
        startsOn: "",
        endsOn: "",
        days: [5],
        start: "",
        end: "",
        channels: [],
        price: 7_000,
      },
    ],
    timeZone: "America/Bogota",
  });
});

test("a restaurant cooks to order, until somebody calls a dish sold out", () => {
  const zone = { id: "norte", center: { latitude: 4.7, longitude: -74 }, plusCode: "67P7MWXX+2V" };
  // The assertions don't look at the delivery zone. It is only covered by the checks for
  // publishing in `build`.
  const deliveryPricing = { enabled: true, zones: [zone] };
  const restaurant = { enabled: true, pilotVersion: "restaurant-orders-v1", deliveryPricing };
  const { store: published, products } = build(
    [
      { id: "1", stock: 0 },
      { id: "2", restaurantSoldOut: true },
    ],
    { businessType: "restaurant", restaurant },
  );
  expect(published.businessType).toBe("restaurant");
  // The first dish can be ordered although its stock is 0. The second is held back by its own mark
  // and not by a number.
  expect(products).toMatchObject([
    { id: "1", madeToOrder: true },
    { id: "2", restaurantSoldOut: true },
  ]);
});
