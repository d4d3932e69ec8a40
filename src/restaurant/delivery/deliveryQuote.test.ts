import { expect, test } from "vitest";
import { inCurrency } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import { EUROS } from "../../core/rules/testing/currencies";
import { normalizeRestaurantDemandControl, validateRestaurantScheduledFor } from "../settings/demandControl";
import { buildRestaurantDeliveryQuotePayload, quoteRestaurantDelivery } from "./deliveryQuote";

const restaurant = { latitude: 4.65, longitude: -74.06 };
/** So many kilometres north of the restaurant. */
const away = (km: number) => ({ latitude: restaurant.latitude + km / 111.195, longitude: restaurant.longitude });
const around = (km: number, zone: object) => ({ center: away(km), radiusKm: 0.3, ...zone });
const pricing = { enabled: true, routeFactor: 1 };

const zones = [
  around(1, { id: "a", label: "El cerro", surcharge: 2_000 }),
  around(1, { id: "b", label: "La loma", surcharge: 3_050 }),
  around(3, { id: "c", label: "El río", type: "excluded" }),
  around(3, { id: "d", surcharge: 500 }),
];

test.each<[string, object, object]>([
  ["disabled", { pricing: {} }, {}],
  ["location_required", { customerLocation: { latitude: "" } }, {}],
  ["location_required", { restaurantLocation: { latitude: null, longitude: null } }, {}],
  ["location_inaccurate", { customerLocation: { ...away(1), accuracy: 251 } }, { accuracyMeters: 251 }],
  ["covered", { customerLocation: { ...away(1), accuracy: 250 } }, { deliveryFee: 4_000, estimatedTotal: 24_000 }],
  ["covered", { customerLocation: away(2) }, { estimatedRouteKm: 2, deliveryFee: 4_000 }],
  ["covered", { pricing: { enabled: true }, customerLocation: away(2) }, { estimatedRouteKm: 2.5, deliveryFee: 7_000 }],
  ["covered", { routeKm: 6, customerLocation: away(1) }, { estimatedRouteKm: 6, deliveryFee: 10_000 }],
  ["outside_coverage", { pricing: { ...pricing, maxRadiusKm: 10 }, customerLocation: away(9) }, { maxCoverageKm: 8 }],
  [
    "excluded_zone",
    { pricing: { ...pricing, zones, minimumOrder: 50_000 }, customerLocation: away(3) },
    { zone: { label: "El río" } },
  ],
  ["minimum_order_required", { pricing: { ...pricing, minimumOrder: 20_001 } }, { minimumOrder: 20_001 }],
  [
    "covered",
    { pricing: { ...pricing, zones } },
    { zoneSurcharge: 3_050, deliveryFee: 7_100, zone: { label: "La loma" } },
  ],
  [
    "covered",
    { pricing: { ...pricing, zones, freeDeliveryThreshold: 20_000 } },
    { deliveryFee: 0, freeDelivery: true, zoneSurcharge: 3_050 },
  ],
])("a delivery is %s with %j", (coverageStatus, request, details) => {
  const usual = { restaurantLocation: restaurant, customerLocation: away(1), pricing, orderSubtotal: 20_000 };
  const quote = quoteRestaurantDelivery({ ...usual, ...request });
  expect(quote).toMatchObject({ coverageStatus, authoritative: false, ...details });
});

test.each([
  { currencyCode: "COP", decimalPlaces: 0, fee: 40, surcharge: 10, costs: 100 },
  { currencyCode: "COP", decimalPlaces: 2, fee: 4_050, surcharge: 0, costs: 4_100 },
  { currencyCode: "USD", decimalPlaces: 0, fee: 4, surcharge: 1, costs: 5 },
  { currencyCode: "CLP", decimalPlaces: 0, fee: 4_050, surcharge: 0, costs: 4_100 },
  { currencyCode: "USD", decimalPlaces: 2, fee: 3.5, surcharge: 1.25, costs: 4.75 },
])(
  "a fee of $fee and $surcharge is $costs in $currencyCode with $decimalPlaces decimals",
  ({ currencyCode, decimalPlaces, fee, surcharge, costs }) => {
    const prices = { ...pricing, bands: [{ upToKm: 5, fee }], zones: [around(1, { id: "a", surcharge })] };
    const request = { restaurantLocation: restaurant, customerLocation: away(1), pricing: prices, orderSubtotal: 20.1 };
    const currency = { ...EUROS, currencyCode, decimalsEnabled: decimalPlaces > 0, decimalPlaces };
    const { deliveryFee, estimatedTotal } = inCurrency(currency, () => quoteRestaurantDelivery(request));
    expect([deliveryFee, estimatedTotal]).toEqual([costs, withoutDust(20.1 + costs)]);
  },
);

test("the cloud is asked about no more than it reads", () => {
  const items = [
    { id: "p1", quantity: 0 },
    { productId: "p2", variantId: "v", addonIds: ["a", ""], quantity: 1_500 },
    {},
  ];
  const inputs = { catalogId: "c", address: " Calle  9 ", addressReference: "", scheduledFor: "", items };
  expect(buildRestaurantDeliveryQuotePayload({ ...inputs, customerLocation: away(1) })).toMatchObject({
    address: "Calle 9",
    items: [
      { productId: "p1", variantId: "", addonIds: [], quantity: 1 },
      { productId: "p2", variantId: "v", addonIds: ["a"], quantity: 999 },
    ],
  });
  expect(() => buildRestaurantDeliveryQuotePayload({ ...inputs, customerLocation: null })).toThrow(
    "Falta una ubicación",
  );
});

test("guests schedule within what the restaurant allows, and always have it as soon as possible", () => {
  const now = Date.parse("2026-03-05T12:00:00.000Z");
  const control = normalizeRestaurantDemandControl({ scheduledOrderingEnabled: true, maximumAdvanceDays: 1 });
  const check = (chosen: string, demand = control) => validateRestaurantScheduledFor(chosen, demand, now);
  expect(check("2026-03-05T12:45:00.000Z")).toEqual({ valid: true, scheduledFor: "2026-03-05T12:45:00.000Z" });
  const refused = { valid: false, scheduledFor: "" };
  for (const time of ["2026-03-05T12:44:59.999Z", "2026-03-06T12:00:00.001Z", "mañana"]) {
    expect(check(time)).toEqual(refused);
  }
  const closed = normalizeRestaurantDemandControl({});
  expect(check("2026-03-05T13:00:00.000Z", closed)).toEqual(refused);
  expect(check("", closed)).toEqual({ valid: true, scheduledFor: "" });
});
