/*
 * Checks how stored settings turn into the capabilities in force, and which settings a change of
 * kind or of a single switch writes back. Some tests spread a returned patch over the settings it
 * came from and resolve the result again, to show what a saved patch leads to.
 */
import { expect, test } from "vitest";
import {
  getOperatingModelDefaults,
  resolveRestaurantOperatingModel,
  restaurantOperatingModelOptions,
  setRestaurantCapability,
} from "./operatingModel";

/**
 * Keeps the object's own order. Capabilities are built in the order of
 * `restaurantCapabilityOptions`, so moving an option there changes the snapshot below as well.
 */
const listOn = (capabilities: object = {}) =>
  Object.entries(capabilities)
    .filter(([, isOn]) => isOn)
    .map(([key]) => key)
    .join(" ");

test("each kind of restaurant begins with what it needs", () => {
  const presets = restaurantOperatingModelOptions.map(({ id }) => {
    const { capabilities, supportedServiceModes } = getOperatingModelDefaults(id);
    return [id, listOn(capabilities), supportedServiceModes.join(" ")];
  });
  // The bar has neither pickup, counter nor delivery, which leaves "table" as its one way to
  // serve.
  expect(presets).toMatchInlineSnapshot(`
    [
      [
        "full_service",
        "tableService selfOrdering pickup delivery kitchenDisplay kitchenStations floorPlan guestFlow gastronomy loyalty fiscal",
        "table pickup delivery",
      ],
      [
        "quick_service",
        "counterService selfOrdering pickup delivery kitchenDisplay kitchenStations gastronomy loyalty aggregators fiscal",
        "pickup delivery",
      ],
      [
        "cafe_bakery",
        "tableService counterService selfOrdering pickup delivery kitchenDisplay gastronomy loyalty catering fiscal",
        "table pickup delivery",
      ],
      [
        "bar_nightlife",
        "tableService selfOrdering kitchenDisplay kitchenStations floorPlan guestFlow gastronomy loyalty fiscal",
        "table",
      ],
      [
        "delivery_first",
        "counterService pickup delivery kitchenDisplay kitchenStations gastronomy aggregators catering fiscal",
        "pickup delivery",
      ],
    ]
  `);
});

test.each([
  { settings: {}, key: "floorPlan", isOn: true },
  { settings: { operatingModel: "food truck" }, key: "counterService", isOn: false },
  { settings: { restaurant: { operatingModel: " Quick_Service " } }, key: "counterService", isOn: true },
  { settings: { capabilities: { floorPlan: false } }, key: "floorPlan", isOn: false },
  { settings: { capabilities: { floorPlan: "no" } }, key: "floorPlan", isOn: true },
  { settings: { capabilities: { selfOrdering: false }, selfOrderingEnabled: true }, key: "selfOrdering", isOn: true },
  // It still takes reservations: whoever wants to end that has to find where.
  { settings: { capabilities: { guestFlow: false }, guestFlow: { enabled: true } }, key: "guestFlow", isOn: true },
  { settings: { operatingModel: "bar_nightlife", supportedServiceModes: ["delivery"] }, key: "delivery", isOn: true },
] as const)("with $settings $key is $isOn", ({ settings, key, isOn }) => {
  // An unknown kind such as "food truck" counts as full service, which has no counter. A stored
  // false beats the preset, but "no" isn't a boolean and is passed over. What serves guests
  // directly beats both: "delivery" among the service modes turns it on even for a bar.
  expect(resolveRestaurantOperatingModel(settings).capabilities[key]).toBe(isOn);
});

test("a switch takes the orders and the ways to serve along", () => {
  const quick = getOperatingModelDefaults("quick_service");
  const withoutPickup = { ...quick, ...setRestaurantCapability(quick, "pickup", false) };
  // The counter is still on and hands over orders too, so "pickup" remains a way to serve, and
  // that makes the capability read as on again.
  expect(withoutPickup.supportedServiceModes).toEqual(["pickup", "delivery"]);
  expect(resolveRestaurantOperatingModel(withoutPickup).capabilities.pickup).toBe(true);

  const withoutDelivery = setRestaurantCapability(quick, "delivery", false);
  expect(withoutDelivery).toMatchObject({ deliveryOrderingEnabled: false, supportedServiceModes: ["pickup"] });
  // Loyalty belongs to no way to serve and has no setting of its own in these defaults, so only
  // the capabilities change.
  expect(setRestaurantCapability(quick, "loyalty", false)).toEqual({
    capabilities: { ...quick.capabilities, loyalty: false },
  });
  expect(setRestaurantCapability(quick, "drones", true)).toEqual({});
});

test("what a restaurant no longer uses also ends by its own setting, and the rest of that stays", () => {
  const full = {
    ...getOperatingModelDefaults("full_service"),
    guestFlow: { enabled: true, capacityPerSlot: 12 },
    loyalty: { enabled: true, earnPoints: 2 },
  };
  const withoutGuests = { guestFlow: { enabled: false, capacityPerSlot: 12, endedWithCapability: true } };
  // Loyalty is missing from the patch because its capability is still on.
  expect(setRestaurantCapability(full, "guestFlow", false)).toEqual({
    capabilities: { ...full.capabilities, guestFlow: false },
    ...withoutGuests,
  });
  expect(setRestaurantCapability(full, "fiscal", false)).not.toHaveProperty("guestFlow");
  const brought = getOperatingModelDefaults("delivery_first", full);
  expect(brought).toMatchObject({ ...withoutGuests, loyalty: { enabled: false, earnPoints: 2 } });
  // Both settings now hold `enabled: false`, so they no longer force their capabilities on over
  // the stored false.
  expect(listOn(resolveRestaurantOperatingModel({ ...full, ...brought }).capabilities)).not.toMatch(
    /guestFlow|loyalty/,
  );
  // Whoever has only looked at another model hasn't ended anything.
  const returned = getOperatingModelDefaults("full_service", { ...full, ...brought });
  expect(returned).toMatchObject({ guestFlow: { enabled: true }, loyalty: { enabled: true, earnPoints: 2 } });
  // This one lacks the `endedWithCapability` mark: it was off by its own setting, so switching on
  // the capability leaves it alone.
  const neverOn = { ...full, guestFlow: { enabled: false } };
  expect(setRestaurantCapability(neverOn, "guestFlow", true)).not.toHaveProperty("guestFlow");
});
