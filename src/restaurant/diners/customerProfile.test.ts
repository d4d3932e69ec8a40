/*
 * Checks that a stored profile is read within its limits when there is consent, and comes out
 * empty when there is none. Both tests feed in the same crowded preferences, so only the consent
 * makes the difference.
 */
import { expect, test } from "vitest";
import { normalizeRestaurantCustomerProfile } from "./customerProfile";

/**
 * Nine tags go one over the limit of eight, and the allergens bring duplicates, stray spaces, line
 * breaks and an empty entry.
 */
const preferences = {
  dietaryTags: ["vegan", "a", "b", "c", "d", "e", "f", "g", "ninth"],
  allergens: ["maní", " maní ", "fru\ttos\n secos", "", "maní"],
  favoriteProductIds: ["soup"],
  seatingPreference: "window",
  spiceLevel: "hot",
  serviceNotes: "Sin\nhielo",
};
/**
 * "sms" is no known channel but takes one of the three places, so "whatsapp" in fourth place is
 * never reached.
 */
const marketingConsent = { accepted: true, acceptedAt: "2026-03-05", channels: ["sms", "push", "email", "whatsapp"] };

test("with a diner's consent their preferences are read, each within its limits", () => {
  const profile = normalizeRestaurantCustomerProfile({
    ...preferences,
    revision: 3.7,
    preferenceConsent: { accepted: true, acceptedAt: "2026-03-05", revokedAt: "2026-03-01" },
    marketingConsent,
  });
  expect(profile).toMatchObject({
    revision: 3,
    preferenceConsent: { version: "restaurant-preferences-v1", acceptedAt: "2026-03-05", revokedAt: "" },
    // The first three are looked at.
    marketingConsent: { accepted: true, channels: ["push", "email"] },
    allergens: ["maní", "fru tos secos"],
    seatingPreference: "window",
    serviceNotes: "Sin hielo",
  });
  expect(profile.dietaryTags).toHaveLength(8);
});

// The text "true" isn't the boolean, so it doesn't count as consent; a missing consent counts as
// none.
test.each([{ accepted: "true" }, { accepted: false, revokedAt: "2026-03-06" }, undefined])(
  "%o is no consent, and shows nothing that is stored",
  (preferenceConsent) => {
    const profile = normalizeRestaurantCustomerProfile({ ...preferences, preferenceConsent, marketingConsent });
    expect(profile).toMatchObject({
      revision: 0,
      preferenceConsent: { accepted: false, version: "", revokedAt: preferenceConsent?.revokedAt ?? "" },
      marketingConsent: { accepted: false, version: "", acceptedAt: "", channels: [] },
      dietaryTags: [],
      allergens: [],
      favoriteProductIds: [],
      seatingPreference: "none",
      spiceLevel: "none",
      serviceNotes: "",
    });
  },
);
