/*
 * Takes one settings form from shop to restaurant and on to grocery, merging each patch into the
 * form before the next choice, and checks what changes and what survives.
 */
import { expect, test } from "vitest";
import { getBusinessCapabilityPreset } from "../businessProfile/businessCapabilities";
import { isRestaurantForm, readStoreSettings } from "../settings/storeSettingsForm";
import { chooseBusinessOptions } from "./businessOptions";

const device = { primaryColor: "#0f766e", darkModeEnabled: false, textScale: 1 };

test("the form becomes a restaurant's and a shop's again at once, and keeps the tables", () => {
  const shop = readStoreSettings({ id: "s1", fiadosEnabled: true, restaurant: { diningRooms: ["Patio"] } }, device);
  const choose = (form: typeof shop, businessType: string) => {
    const capabilities = { ...getBusinessCapabilityPreset(businessType), internalChat: true };
    return { ...form, ...chooseBusinessOptions(form, { businessType, capabilities }) };
  };
  const restaurant = choose(shop, "restaurant");
  expect(isRestaurantForm(restaurant)).toBe(true);
  expect(restaurant).toMatchObject({ fiadosEnabled: true, catalogEnabled: true, internalChatEnabled: true });

  const grocery = choose(restaurant, "grocery");
  expect(isRestaurantForm(grocery)).toBe(false);
  expect(grocery.restaurant).toMatchObject({ diningRooms: ["Patio"] });
  // A patch may only carry names that the form already has: one that slipped through the filter
  // would appear here as an extra key. Overwriting by spread keeps the order of keys, so the two
  // lists can be compared as they are.
  expect(Object.keys(grocery)).toEqual(Object.keys(shop));
});
