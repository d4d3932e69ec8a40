/*
 * Checks what the payload derives from a store's record: its names and status, the ways to pay,
 * and the fees of online payments. Each test passes only the fields it is about, so the rest shows
 * how missing values are treated.
 */
import { expect, test } from "vitest";
import { buildCatalogPublishPayload } from "./publishPayload";

const build = (store: object) => buildCatalogPublishPayload({ uid: "u1", store: { id: "s1", ...store } });

test("a catalog is named after its store, whose it is, and what it was called before", () => {
  expect(build({ name: "Café Luna" })).toMatchObject({ id: "cafe-luna-u1_s1", legacyId: "u1_s1", status: "ready" });
  expect(build({})).toMatchObject({ id: "tienda-u1_s1", storeName: "Catálogo" });
  expect(build({ catalogStatus: "blocked" })).toMatchObject({ status: "blocked", catalogAccessBlocked: true });
});

const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };

test.each([
  ["in Colombia", {}, { catalogPaymentsEnabled: true, catalogCheckoutEnabled: true }],
  ["abroad", { countryCode: "MX" }, { catalogPaymentsEnabled: false, catalogCheckoutEnabled: false }],
  [
    "in a restaurant",
    { ...restaurant, catalogWhatsAppCheckoutEnabled: false },
    { catalogPaymentsEnabled: false, catalogCheckoutEnabled: false, catalogWhatsAppCheckoutEnabled: true },
  ],
])("how buyers pay %s", (_, store, settings) => {
  // Payments are switched on after the row's fields, so every store asks for them. Where false is
  // expected, the country or the kind of business has overruled the record.
  expect(build({ ...store, catalogPaymentsEnabled: true }).settings).toMatchObject(settings);
});

test("what online payments cost is in whole numbers", () => {
  // 99.6 is rounded to 100, an unreadable number becomes 0, and the entry without a provider is
  // dropped, which leaves two values.
  const methods = [{ provider: "wompi", basisPoints: 99.6 }, { provider: "bold", basisPoints: "?" }, { provider: "" }];
  const { catalogCheckoutMethods } = build({ catalogCheckoutMethods: methods }).settings;
  expect(catalogCheckoutMethods.map(({ basisPoints }) => basisPoints)).toEqual([100, 0]);
});
