/*
 * Pins down what a stored restaurant becomes when it is read: defaults for what is missing, limits
 * for what is out of range, and the removal of entries that can't be used. Nearly every case goes
 * through one helper that wraps a fragment in an enabled restaurant, so a test states only the
 * fields it is about. The last test also changes the currency around the reading, to show when
 * proposed fees are replaced and when they stay.
 */
import { expect, test } from "vitest";
import { inCurrency } from "../../core/rules/money";
import { DOLLARS } from "../../core/rules/testing/currencies";
import { normalizeRestaurantSettings } from "./restaurantSettings";

/**
 * Both fragments are spread after the defaults, so a case can override businessType or enabled.
 * Settings for the restaurant itself must go in the first argument, as the restaurant key is set
 * after the store is spread.
 */
const read = (restaurant: object, store: object = {}) =>
  normalizeRestaurantSettings({ businessType: "restaurant", ...store, restaurant: { enabled: true, ...restaurant } });

test("a restaurant that was never set up serves tables, delivers and takes orders all week", () => {
  const settings = read({});
  expect(settings).toMatchObject({
    enabled: true,
    pilotVersion: "restaurant-orders-v1",
    transactionalOrderingReady: false,
    selfOrderingEnabled: true,
    deliveryOrderingEnabled: true,
    supportedServiceModes: ["table", "delivery"],
    location: { latitude: null, longitude: null, countryCode: "CO", mapsUrl: "" },
    onlineOrdering: { status: "open", promisedPrepMinutes: 25 },
    menuSchedules: [],
    advancedOperationsEnabled: false,
    operatingModel: "full_service",
    capabilities: { tableService: true, counterService: false },
    diningRooms: [],
  });
  expect(Object.keys(settings.weeklyHours)).toHaveLength(7);
  expect(settings.weeklyHours.sunday).toEqual({ enabled: true, open: "08:00", close: "22:00" });
  expect(settings.deliveryPricing).toMatchObject({
    enabled: false,
    currency: "COP",
    routeFactor: 1.25,
    maxRadiusKm: 8,
    rounding: 100,
    bands: [{ upToKm: 2 }, { upToKm: 5 }, { upToKm: 8 }],
    zones: [],
  });
});

// Three separate reasons close the menu: another business type, another pilotVersion, and no store
// at all. The first two restaurants are stored as enabled, which must not be enough.
test.each([
  { store: "a shop", settings: read({}, { businessType: "retail" }) },
  { store: "a restaurant that takes orders in another way", settings: read({ pilotVersion: "restaurant-orders-v2" }) },
  { store: "a store without settings", settings: normalizeRestaurantSettings(null) },
])("nobody orders from the menu of $store, whatever is stored", ({ settings }) => {
  expect(settings).toMatchObject({ enabled: false, selfOrderingEnabled: false, manualRefreshOnly: true });
});

// An empty list counts as never chosen and gets the defaults. A list with only unknown modes was a
// choice, so it ends up empty instead of falling back.
test.each([
  { stored: [], modes: ["table", "delivery"] },
  { stored: ["Pickup", "pickup", "drone"], modes: ["pickup"] },
  { stored: ["drone"], modes: [] },
])("$stored serves $modes", ({ stored, modes }) => {
  expect(read({ supportedServiceModes: stored }).supportedServiceModes).toEqual(modes);
});

// Short and long names for coordinates are both read, and text is turned into numbers with seven
// decimals. A latitude of 91 lies beyond 90 and gives null, and so does an empty longitude, which
// must not turn into 0, a real place.
test.each([
  { place: { lat: "4.60971234567", lng: -74.08 }, read: { latitude: 4.6097123, longitude: -74.08 } },
  { place: { latitude: 91, longitude: "" }, read: { latitude: null, longitude: null } },
  { place: { formattedAddress: " Calle 10 ", label: "Centro" }, read: { address: "Calle 10", placeName: "Centro" } },
  { place: { mapsUrl: "javascript:alert(1)", country: "mx" }, read: { mapsUrl: "", countryCode: "MX" } },
])("$place is read as $read", ({ place, read: expected }) => {
  expect(read({}, { location: place }).location).toMatchObject(expected);
});

test("delivery bands go from near to far, each distance once, and bound the radius", () => {
  const bands = [
    { id: "far", upToKm: 9, fee: 9_000 },
    { id: "near", upToKm: "3", fee: 3_000 },
    { id: "same", upToKm: 3, fee: 1 },
  ];
  const pricing = read({ deliveryPricing: { bands } }).deliveryPricing;
  // The text "3" and the number 3 are the same distance, so the first of them, near, holds and
  // same is dropped.
  expect(pricing.bands.map(({ id }) => id)).toEqual(["near", "far"]);
  // The farthest band sets the radius: 9 here, not the 8 that a restaurant without settings gets.
  expect(pricing.maxRadiusKm).toBe(9);
  // Blank values are not treated as missing: they end at 0.1 and 1, while missing ones become 8
  // and 1.25.
  expect(read({ deliveryPricing: { maxRadiusKm: "", routeFactor: null } }).deliveryPricing).toMatchObject({
    maxRadiusKm: 0.1,
    routeFactor: 1,
  });
});

test("a zone without a place on the map is dropped", () => {
  const zones = [
    { center: { latitude: "", longitude: "" } },
    { latitude: 4.6, longitude: -74, type: "excluded", plusCode: "67P4C2X2+X2" },
  ];
  // The id and label count the position in the stored list, so the second zone stays number 2
  // after the first is dropped. Coordinates given beside the other fields are moved into center.
  expect(read({ deliveryPricing: { zones } }).deliveryPricing.zones).toEqual([
    {
      id: "zone-2",
      label: "Zona 2",
      type: "excluded",
      enabled: true,
      plusCode: "67P4C2X2+X2",
      center: { latitude: 4.6, longitude: -74 },
      radiusKm: 0.5,
      surcharge: 0,
    },
  ]);
});

// A busy kitchen promises no less than a normal one: with 50 normal and 30 busy minutes it
// promises 50. The unknown status closed is read as open, and 1 minute is raised to 5.
test.each([
  { stored: { status: "BUSY", normalPrepMinutes: 50, busyPrepMinutes: 30 }, status: "busy", promised: 50 },
  { stored: { status: "paused" }, status: "paused", promised: 25 },
  { stored: { status: "closed", normalPrepMinutes: 1 }, status: "open", promised: 5 },
])("$stored promises $promised minutes", ({ stored, status, promised }) => {
  expect(read({ onlineOrdering: stored }).onlineOrdering).toMatchObject({ status, promisedPrepMinutes: promised });
});

test("a kitchen works line by line once the server can and the restaurant wants it", () => {
  const ready = { advancedOperationsReady: true, advancedOperationsEnabled: true };
  expect(read(ready)).toMatchObject(ready);
  expect(read({ advancedOperationsEnabled: true }).advancedOperationsEnabled).toBe(false);
  // Both switches are on here, but a restaurant that is itself disabled still loses the advanced
  // kitchen.
  expect(read({ ...ready, enabled: false }).advancedOperationsEnabled).toBe(false);
});

// The id "#" has no usable character left, so its room goes. Rooms without an id are numbered by
// their place in the stored list, which is why the fourth and fifth become room-4 and room-5.
test("of two dining rooms with one id the first holds, and one of signs alone is none", () => {
  const diningRooms = [{ id: "main", label: "Salón" }, { id: "main" }, { id: "#" }, { label: "Terraza" }, {}];
  expect(read({ diningRooms }).diningRooms).toEqual([
    { id: "main", label: "Salón" },
    { id: "room-4", label: "Terraza" },
    { id: "room-5", label: "Salón 5" },
  ]);
});

test("menu schedules have ids of their own and times of day", () => {
  const menuSchedules = [
    { id: "almuerzo", start: "11:30:00", end: "9:30", categoryIds: ["sopas", "", "sopas"] },
    { id: "almuerzo", label: "Otro" },
    { id: "###" },
    ...Array.from({ length: 12 }, () => ({ enabled: true })),
  ];
  // Fifteen entries are stored. The second almuerzo and the one whose id is all signs fall away,
  // and the rest is cut to ten.
  const schedules = read({ menuSchedules }).menuSchedules;
  expect(schedules).toHaveLength(10);
  // Seconds are cut from "11:30:00", while "9:30" lacks its leading zero and is replaced by 22:00.
  // A schedule that doesn't say it is enabled stays off.
  expect(schedules[0]).toEqual({
    id: "almuerzo",
    label: "Menú 1",
    enabled: false,
    start: "11:30",
    end: "22:00",
    categoryIds: ["sopas"],
  });
});

test("a restaurant that comes to charge in dollars is proposed fees in dollars, and what it agreed on stands", () => {
  // The currency holds only while the callback runs, so the reading itself has to happen inside
  // it.
  const readInDollars = (deliveryPricing: object) =>
    inCurrency(DOLLARS, () => read({ deliveryPricing }).deliveryPricing);
  const saved = read({}).deliveryPricing;
  const listFees = ({ bands }: typeof saved) => bands.map(({ fee }) => fee);
  expect(listFees(saved)).toEqual([4_000, 7_000, 10_000]);
  // Delivery is still switched off in what was saved, so its fees are mere proposals and are
  // replaced: 4000, 7000 and 10000 become 2, 3 and 5.
  expect(listFees(readInDollars(saved))).toEqual([2, 3, 5]);
  // With delivery switched on the same numbers count as agreed, and a change of currency must
  // leave them alone.
  expect(listFees(readInDollars({ ...saved, enabled: true }))).toEqual([4_000, 7_000, 10_000]);
  // The way back works too: dollar proposals that were saved turn into peso proposals again.
  expect(listFees(read({ deliveryPricing: readInDollars(saved) }).deliveryPricing)).toEqual([4_000, 7_000, 10_000]);
});
