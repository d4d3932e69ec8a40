/*
 * Exercises the checks of a public snapshot from outside, through the three functions that callers
 * use: validating, refusing and listing warnings. The cases start from one valid catalog and
 * replace single fields, so that an issue can be traced to the field that was changed. Issues are
 * compared as short texts of severity and path, in order, which makes the order of the checks part
 * of what is tested. The later tests also run the issues through refuseBlockingIssues, to see
 * whether a catalog would be published.
 */
import { expect, test } from "vitest";
import type { Fields } from "../../../core/rules/cloudValues";
import { listIssueWarnings, refuseBlockingIssues, validatePublicCatalogSnapshot } from "./validateSnapshot";

const photo = "https://fotos.test/a.webp";
const product = { id: "p1", name: "Café", price: 9_000, images: [photo] };

/**
 * Replaces whole fields at the top level and merges nothing below: a case that passes a store must
 * repeat its name, or "store.name" is reported as missing too. Passing undefined keeps the key
 * without a value, which the checks treat as absent.
 */
const build = (fields: Fields = {}): Fields => ({
  schemaVersion: 1,
  snapshotVersion: "2026-03-01T10:00:00.000Z",
  generatedAt: "2026-03-01T10:00:00.000Z",
  catalogId: "el-faro-u1_s1",
  store: { name: "El Faro" },
  settings: {},
  products: [product],
  ...fields,
});

/**
 * Without a second argument strict is undefined, so the validator's default of true applies. An
 * issue about the whole snapshot has an empty path and therefore reads "critical " or "medium ",
 * with the space at the end.
 */
const describe = (snapshot: unknown, strict?: boolean) =>
  validatePublicCatalogSnapshot(snapshot, { strict }).map(({ severity, path }) => `${severity} ${path}`);

/**
 * Holds only fields that may be published. The case that uses it expects no issues, in contrast to
 * the one with a secretKey, which is critical even though its value is an empty text.
 */
const checkoutMethods = [{ provider: "wompi", label: "Tarjeta", basisPoints: 250, fixedCop: 700 }];

// A case without issues expects none at all. One field can be reported twice: internalNotes is
// "high" because it isn't an allowed field, and "critical" because it is private. In the case with
// photos, eight valid images and one blob make nine, which gives a "medium" issue for the list and
// a "high" one for "images.8".
test.each<{ what: string; snapshot: unknown; issues?: string[] }>([
  { what: "a catalog", snapshot: build() },
  { what: "no record", snapshot: null, issues: ["critical "] },
  { what: "a text", snapshot: "{}", issues: ["critical "] },
  {
    what: "a later version without a store, an id and products",
    snapshot: build({ schemaVersion: 2, catalogId: "", store: undefined, products: {} }),
    issues: ["high catalogId", "high store.name", "high schemaVersion", "high products"],
  },
  {
    what: "the shop's own notes",
    snapshot: build({ internalNotes: "" }),
    issues: ["high internalNotes", "critical internalNotes"],
  },
  {
    what: "a way to pay",
    snapshot: build({ settings: { catalogPaymentsEnabled: true, catalogCheckoutMethods: checkoutMethods } }),
  },
  {
    what: "a gateway's key",
    snapshot: build({ settings: { catalogCheckoutMethods: [{ provider: "wompi", secretKey: "" }] } }),
    issues: ["critical settings.catalogCheckoutMethods.0.secretKey"],
  },
  {
    what: "private names where any field may be",
    snapshot: build({
      settings: { publicCustomerFormConfig: { customerFields: [] }, premiumStoreConfig: { supportProfile: {} } },
      products: [{ ...product, restaurantMenu: { recipes: [{ unitCost: 1 }] } }],
    }),
    issues: [
      "critical settings.publicCustomerFormConfig.customerFields",
      "critical products.0.restaurantMenu.recipes.0.unitCost",
    ],
  },
  {
    what: "photos that can't be reached",
    snapshot: build({
      categories: ["Café", { id: "c", name: "Té", imageUrl: "/img/a.png" }],
      products: [
        {
          ...product,
          images: [...Array(8).fill(photo), "blob:x"],
          variants: [{ image: "data:image/png;base64,AA", cost: 1 }],
          catalogOriginalImages: [{ imageUrl: photo, originalUrl: "ftp://a" }, photo],
          attributes: [{ id: "a", name: "Color" }],
        },
      ],
    }),
    issues: [
      "critical products.0.variants.0.cost",
      "high categories.1.imageUrl",
      "high products.0.catalogOriginalImages.0.originalUrl",
      "high products.0.catalogOriginalImages.1.",
      "medium products.0.images",
      "high products.0.images.8",
      "high products.0.variants.0.cost",
      "high products.0.variants.0.image",
      "high products.0.attributes.0",
    ],
  },
  {
    what: "a store's contacts and links",
    snapshot: build({
      store: {
        name: "El Faro",
        contacts: [...Array(8).fill({ name: "Ana", phone: "3001234567" }), { name: "Luz", phone: "12" }],
        socialLinks: [{ url: "https://a.test" }, { url: "javascript:alert(1)" }],
        aboutBlocks: [
          { type: "image", images: ["blob:x"] },
          { type: "text", content: "<img src=x onerror=a()>" },
        ],
      },
    }),
    issues: [
      "high store.contacts",
      "high store.contacts.8",
      "high store.aboutBlocks.0.images.0",
      "high store.aboutBlocks.1.content",
      "high store.socialLinks.1.url",
    ],
  },
  {
    what: "more text than a phone loads at once",
    snapshot: build({ seo: { title: "x".repeat(500_000) } }),
    issues: ["medium "],
  },
])("$what: $issues", ({ snapshot, issues = [] }) => {
  expect(describe(snapshot)).toEqual(issues);
});

// The words alone don't make a description unsafe, only their place within a tag. The second case
// has a "<" followed by a space, which starts no tag. The fifth has a ">" within quotes, so the
// tag continues up to the unsafe HREF. The seventh tag is never closed and must still be found.
test.each([
  ["Plan de data: 5 GB, onclick incluido", true],
  ["a < b, data: 5 > 3", true],
  ["<b>data: 5 GB</b>", true],
  ['<a href="data:text/html,x">x</a>', false],
  ['<a title=">" HREF="JavaScript:a()">x</a>', false],
  ["<img alt=it's onerror=a()>", false],
  ["<img src=x onerror=a() ", false],
  ["<ScRipt>a()</script>", false],
  ["x".repeat(5_001), true],
])("a description %s can be published: %s", (descriptionHtml, isSafe) => {
  // Stays a function because expect has to call it itself to catch the error. Only blocking issues
  // make it throw, so a case marked true may still have "medium" issues.
  const isPublished = () =>
    refuseBlockingIssues(validatePublicCatalogSnapshot(build({ products: [{ ...product, descriptionHtml }] })));
  if (isSafe) expect(isPublished).not.toThrow();
  else expect(isPublished).toThrow("Snapshot publico de catalogo no es seguro.");
});

test("a buyer's device shows what a later version published, and says so", () => {
  // The same snapshot is judged twice. Strict checking gives a "high" issue, which would block it,
  // and the lenient one lowers the issue to "medium", so it turns up among the warnings and isn't
  // refused.
  const snapshot = build({ schemaVersion: 2 });
  expect(describe(snapshot, true)).toEqual(["high schemaVersion"]);
  const issues = validatePublicCatalogSnapshot(snapshot, { strict: false });
  expect(listIssueWarnings(issues)).toEqual(["Version de schema no compatible."]);
  expect(() => refuseBlockingIssues(issues)).not.toThrow();
});
