/*
 * Checks the feeds from product records to finished cells, CSV lines and addresses. The tests vary
 * one sample store and one sample product, have the catalog's rows calculated in one go, and then
 * read a row directly or pass the rows to the writers for Meta or Google. Many expectations are
 * literal lines or line endings, so a change to column order, quoting or escaping shows up here.
 * The samples are shared and are spread into new objects instead of being changed.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { workAtOnce } from "../../core/runtime/slices";
import type { CatalogProduct } from "../snapshot/snapshotProducts";
import { buildCatalogFeedBaseRows } from "./feedProducts";
import {
  buildGoogleMerchantCsv,
  getGoogleMerchantFeedUrl,
  listGoogleMerchantExcludedProducts,
  summarizeGoogleMerchantFeed,
} from "./googleMerchantFeed";
import {
  buildMetaCatalogCsv,
  getMetaCatalogFeedUrl,
  listMetaCatalogExcludedProducts,
  summarizeMetaCatalogFeed,
} from "./metaFeed";

/**
 * It names no currency, so the prices below are expected in COP. The category's id matches the one
 * in the sample product, which is how "Café & té" gets into the rows.
 */
const store: StoreRecord = {
  id: "S1",
  name: "Tienda Sol",
  catalogCategories: [{ id: "c1", name: "Café & té", slug: "cafe-te" }],
};
const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };
/**
 * The offer lasts the whole day, so the result doesn't depend on the hour at which the test runs.
 * Its product id has to be the one that the first product of a list gets.
 */
const happyHour = { productId: "p1", schedulePrices: [{ price: 5, start: "00:00", end: "24:00" }] };
const photo = "https://fotos.example/cafe.jpg";
const coffee: CatalogProduct = { id: "p1", name: "Café", price: 25, stock: 3, images: [photo], categoryId: "c1" };

/**
 * Products are numbered by their place in the list, so the first is p1 unless it brings its own
 * id. The given fields replace those of the sample product. Changes to the store replace whole
 * fields, not parts of nested ones, which is why the case with the cheaper hour repeats that the
 * restaurant is enabled.
 */
function buildRows(products: Partial<CatalogProduct>[], sales: Record<string, unknown>[] = [], changes = {}) {
  const listed = products.map((product, place) => ({ ...coffee, id: `p${place + 1}`, ...product }));
  return workAtOnce(
    buildCatalogFeedBaseRows({ store: { ...store, ...changes }, ownerUid: "Owner1", products: listed, sales }),
  );
}

/**
 * Gives null for a product that the networks would refuse, but undefined for one that the catalog
 * doesn't show at all.
 */
const readRow = (product: Partial<CatalogProduct>, changes = {}) => buildRows([product], [], changes)[0]?.row;

test("Meta reads a product in its 33 columns, with texts that keep their lines, quotes and commas", () => {
  const csv = buildMetaCatalogCsv(
    buildRows([
      {
        name: 'Café "Sierra", 500 g',
        description: "<p>Suave</p><ul><li>Tueste medio</li><li>Molido</li></ul>",
        barcode: "7701234567897",
        images: [photo, "https://fotos.example/w_200,h_200/b.jpg", "http://fotos.example/insegura.jpg"],
      },
    ]),
  );
  // The description contains line breaks, so a single product covers several lines, and they are
  // joined again before comparing. The expected text also shows that the photo without HTTPS is
  // dropped and that the comma within an address becomes %2C.
  const [columns, ...lines] = csv.split("\n");
  expect(columns?.split(",")).toHaveLength(33);
  expect(lines.join("\n")).toBe(
    [
      'p1,"Café ""Sierra"", 500 g","Suave\n\n- Tueste medio\n\n- Molido",in stock,new,25.00 COP',
      `https://quorvi.localhost/tienda-sol/cafe-sierra-500-g,${photo},https://fotos.example/w_200%2Ch_200/b.jpg`,
      "Tienda Sol,,,Café & té,3,,,,,,,,,,,,,,,,7701234567897,Café & té,,",
    ].join(","),
  );
});

test("Google reads its 14 columns, and whether the product has a number of the trade", () => {
  // The first code has 11 digits, which isn't a length that counts as a trade number, so its cell
  // stays empty and the last one says "no". The second has 13 digits and comes from the list of
  // codes. As both products are called "Café", their links end in the id instead of the name.
  const products = [{ barcode: "77012345678" }, { id: "p2", barcodes: [{ code: "7701234567897", quantity: 3 }] }];
  const [columns, ...lines] = buildGoogleMerchantCsv(buildRows(products)).split("\n");
  expect(columns?.split(",")).toHaveLength(14);
  expect(lines).toEqual([
    `p1,Café,Café,https://quorvi.localhost/tienda-sol/p1,${photo},,in stock,25.00 COP,new,Tienda Sol,Café & té,,,no`,
    `p2,Café,Café,https://quorvi.localhost/tienda-sol/p2,${photo},,in stock,25.00 COP,new,Tienda Sol,Café & té,7701234567897,,yes`,
  ]);
});

test.each([
  { weightPricingUnit: "kg", title: "Queso (por kg)", measures: "1 kg,1 kg" },
  { weightPricingUnit: "g", title: "Queso (por g)", measures: "1 g,100 g" },
  { weightPricingUnit: "lb500", title: "Queso (por lb)", measures: "500 g,1 kg" },
  { weightPricingUnit: "oz", title: "Queso (por oz)", measures: "1 oz,1 oz" },
])("readers learn that the price of $title is for so much", ({ weightPricingUnit, title, measures }) => {
  // The second product isn't sold by weight. It shows that the two extra columns appear as soon as
  // one product needs them, and that they stay empty for the others.
  const rows = buildRows([{ name: "Queso", price: 30, weightPricingEnabled: true, weightPricingUnit }, {}]);
  expect(rows[0]?.row).toMatchObject({ title, price: "30.00 COP" });
  const [columns, cheese, coffeeLine] = buildGoogleMerchantCsv(rows).split("\n");
  expect(columns).toMatch(/,identifier_exists,unit_pricing_measure,unit_pricing_base_measure$/);
  expect(cheese).toMatch(new RegExp(`,no,${measures}$`));
  expect(coffeeLine).toMatch(/,no,,$/);
});

// A text that starts with a sign such as =, @ or - gets a space in front, because a spreadsheet
// could take it for a formula. In "Pan\r\n=1+1" the sign comes after a line break inside the cell,
// and in "Café = 1 + 1" in the middle, so neither gets one.
test.each([
  { name: '=HYPERLINK("http://x.example";"Gana")', cell: `" =HYPERLINK(""http://x.example"";""Gana"")"` },
  { name: "@SUM(1+1)*cmd|' /C calc'!A0", cell: " @SUM(1+1)*cmd|' /C calc'!A0" },
  { name: "<b>-20 %</b> en té", cell: " -20 % en té" },
  { name: "Pan\r\n=1+1", cell: '"Pan\n=1+1"' },
  { name: "Café = 1 + 1", cell: "Café = 1 + 1" },
])("a spreadsheet reads $name as a text, and buyers read no sign that its store never wrote", ({ name, cell }) => {
  const csv = buildGoogleMerchantCsv(buildRows([{ id: "-Nx1", name, description: "Rico" }]));
  // The id also starts with a minus but has to stay as it is, without a space, because it
  // identifies the product. The line break before it and the description after the name pin down
  // both ends of the cell.
  expect(csv).toContain(`\n-Nx1,${cell},Rico,`);
});

// Each case lists only the cells that matter to it, and null means that there must be no row. In
// the case with choices, the product's own price is 0 and the row takes 1250.40 from the variant
// "M", while the default variant isn't listed in the description. Signs such as &lt; are converted
// after the markup is removed, so "A < B" survives.
test.each<{ what: string; product: Partial<CatalogProduct>; store?: object; says: object | null }>([
  { what: "without a price", product: { price: 0 }, says: null },
  { what: "whose photo no network loads", product: { images: ["http://fotos.example/a.jpg"] }, says: null },
  {
    what: "sold out",
    product: { stock: 0 },
    says: { availability: "out of stock", quantity_to_sell_on_facebook: "" },
  },
  {
    what: "of which only some units carry a code of their own",
    product: { stock: 18, barcodes: [{ code: "C-1", quantity: 0 }] },
    says: { availability: "in stock", quantity_to_sell_on_facebook: "18" },
  },
  {
    what: "made to order",
    product: { stock: 0, madeToOrder: true },
    says: { availability: "in stock", "product_tags[1]": "por encargo" },
  },
  {
    what: "made to order, that the store sells only while there are some",
    product: { stock: 0, madeToOrder: true, allowSaleWithoutStock: false },
    says: { availability: "out of stock" },
  },
  {
    what: "of a restaurant, cooked when it is ordered",
    product: { stock: 0 },
    store: restaurant,
    says: { availability: "in stock", "product_tags[1]": "" },
  },
  {
    what: "that a restaurant has run out of today",
    product: { stock: 5, restaurantSoldOut: true },
    store: restaurant,
    says: { availability: "out of stock", quantity_to_sell_on_facebook: "" },
  },
  {
    what: "that a restaurant sells for less at this hour",
    product: {},
    store: { ...restaurant, restaurant: { enabled: true, productGastronomyProfiles: [happyHour] } },
    says: { price: "25.00 COP" },
  },
  {
    what: "whose photo is listed twice, or in small",
    product: { images: [photo, photo.replace("cafe", "CAFE")], thumbnailUrl: "https://fotos.example/small.jpg" },
    says: { image_link: photo, additional_image_link: "" },
  },
  {
    what: "with choices",
    product: {
      price: 0,
      description: "A &lt; B&nbsp;&amp; C",
      variants: [
        { name: "Sin variable", isDefaultVariant: true },
        { name: "M", type: "Talla", price: 1250.4, stock: 2 },
        { name: "Rojo", stock: 0 },
      ],
      addons: [{ name: "Moño", price: 500 }, { name: "Tarjeta" }, { name: "" }],
    },
    says: {
      price: "1250.40 COP",
      description: [
        "A < B & C\n\nVariables disponibles:\n1. Talla: M - COP 1.250 - stock 2\n2. Rojo\n",
        "Adicionales que puedes agregar a tu producto:\n1. Moño - COP 500\n2. Tarjeta - precio personalizado",
      ].join("\n"),
    },
  },
  {
    what: "sold in dollars with cents",
    product: { price: 12.5, variants: [{ name: "M", price: 12.5 }] },
    store: { currencyCode: "usd", currencyDecimalsEnabled: true, currencyDecimalPlaces: 2 },
    says: { price: "12.50 USD", description: "Café\n\nVariables disponibles:\n1. M - USD 12,50" },
  },
  {
    what: "of a store whose name another one has",
    product: {},
    store: { catalogSlugTaken: true },
    says: { link: "https://quorvi.localhost/catalogo/tienda-sol-Owner1_S1/producto/cafe" },
  },
])("a product $what", ({ product, store: changes, says }) => {
  const row = readRow(product, changes);
  // An undefined row fails here too, so the product must still be in the catalog and only its row
  // be refused.
  if (says) expect(row).toMatchObject(says);
  else expect(row).toBeNull();
});

const listPhotos = (name: string) => Array.from({ length: 15 }, (_, place) => `https://fotos.example/${name}${place}`);

test("a product has 21 photos at most, and those of its choices after its own; Google takes 11", () => {
  const rows = buildRows([{ images: listPhotos("a"), variants: [{ name: "M", images: listPhotos("b") }] }]);
  expect(rows[0]?.row?.image_link).toBe("https://fotos.example/a0");
  expect(rows[0]?.row?.additional_image_link?.split(",")).toHaveLength(20);
  // The 15 own photos leave room for 6 of the variant's 15, b0 to b5, which makes 21 with the main
  // one.
  expect(rows[0]?.row?.additional_image_link).toMatch(/b5$/);
  expect(buildGoogleMerchantCsv(rows)).toContain(
    `https://fotos.example/a0,"${listPhotos("a").slice(1, 11).join(",")}",`,
  );
});

// The first code passes the check of the last digit: its weighted sum is 130. Ending in 0 instead
// of 7, it would be 123, so the second is dropped. The third and fourth have valid sums, 10 and 0,
// but are reserved numbers. A maker's number is enough for "yes" without a trade number.
test.each([
  { barcode: "7701234567897", cells: "7701234567897,,yes" },
  { barcode: "7701234567890", cells: ",,no" },
  { barcode: "2000000000015", cells: ",,no" },
  { barcode: "0000000000000", cells: ",,no" },
  { barcode: "", barcodes: ["7701234567897"] as never, cells: "7701234567897,,yes" },
  { barcode: "", mpn: "RX-7 <M>", cells: ",RX-7 <M>,yes" },
])("Google reads of a product whose code is '$barcode': $cells", ({ cells, ...product }) => {
  expect(buildGoogleMerchantCsv(buildRows([product]))).toMatch(new RegExp(`,${cells}$`));
});

// Only an explicit false for merchantEnabled makes Google get the original; leaving it out keeps
// the marked copy. Meta gets the marked copy in both cases.
test.each([
  { catalogWatermark: { enabled: true, merchantEnabled: false }, shown: "https://fotos.example/original.jpg" },
  { catalogWatermark: { enabled: true }, shown: photo },
])("Google gets $shown where the store has $catalogWatermark", ({ catalogWatermark, shown }) => {
  const catalogOriginalImages = [{ imageUrl: photo, originalUrl: "https://fotos.example/original.jpg" }];
  const rows = buildRows([{ catalogOriginalImages }], [], { catalogWatermark });
  expect(buildGoogleMerchantCsv(rows)).toContain(`,${shown},`);
  expect(buildMetaCatalogCsv(rows)).toContain(`,${photo},`);
});

// "Oculto" and "Masas" never become rows, so the total is 3 rather than 5. "Té" moves ahead
// through its 4 sales, and the products without sales keep their order. Meta loses "Té", hidden in
// its channel, and "Sal", which has no price; Google loses only "Sal".
test("what sells best comes first; a feed leaves out what is hidden there, and counts what it could have had", () => {
  const rows = buildRows(
    [
      { name: "Pan" },
      { name: "Té", hiddenCatalogChannels: ["whatsapp"] },
      { name: "Sal", price: 0 },
      { name: "Oculto", hiddenCatalogChannels: ["quorvi"] },
      { name: "Masas", componentGroup: true },
    ],
    [{ id: "v1", items: [{ productId: "p2", quantity: 4 }] }],
  );
  expect(rows.map(({ product }) => product.name)).toEqual(["Té", "Pan", "Sal"]);
  expect(summarizeMetaCatalogFeed(rows)).toEqual({ totalProducts: 3, publishableProducts: 1, skippedProducts: 2 });
  expect(summarizeGoogleMerchantFeed(rows)).toEqual({ totalProducts: 3, publishableProducts: 2, skippedProducts: 1 });
  const salt = { id: "p3", name: "Sal", reason: "Falta: precio" };
  expect(listMetaCatalogExcludedProducts(rows)).toEqual([{ id: "p2", name: "Té", reason: "Oculto en WhatsApp" }, salt]);
  expect(listGoogleMerchantExcludedProducts(rows)).toEqual([salt]);
});

// The id is written in lower case, and an empty one is replaced by "tienda".
test("networks fetch a store's feed under its id", () => {
  expect(getMetaCatalogFeedUrl("S1")).toBe("https://quorvi-local.localhost/meta/s1/catalogo:s1:.csv");
  expect(getGoogleMerchantFeedUrl("")).toBe("https://quorvi-local.localhost/google/tienda/catalogo:tienda:.csv");
});
