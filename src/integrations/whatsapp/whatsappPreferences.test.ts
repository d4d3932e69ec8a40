/*
 * Checks that any input yields complete preferences, with defaults for unusable values and limits
 * kept in range.
 */
import { expect, test } from "vitest";
import { normalizeWhatsappNotificationPreferences } from "./whatsappPreferences";

const usual = { perMinute: 20, perDay: 1000, perRecipientPerDay: 8 };

test("preferences have all their members, whatever is given", () => {
  const empty = { enabled: false, consentRequired: true, enabledEvents: {}, templates: {}, limits: usual };
  // The last value has the right fields with wrong types: the text "true" doesn't count as
  // enabled.
  for (const value of [undefined, null, [1], 7, "x", { enabled: "true", enabledEvents: [], limits: 1 }]) {
    expect(normalizeWhatsappNotificationPreferences(value)).toEqual(empty);
  }
  const given = { enabled: true, consentRequired: false, enabledEvents: { order_paid: true }, connectionId: "c1" };
  expect(normalizeWhatsappNotificationPreferences(given)).toEqual({ ...empty, ...given, consentRequired: true });
});

// Zero, null and "x" give the default, because they count as no number. -5 is a number, so it is
// raised to 1 instead. Fractions such as 2.5 aren't rounded.
test.each([
  { limits: { perMinute: 0, perDay: "250", perRecipientPerDay: 2.5 }, read: [20, 250, 2.5] },
  { limits: { perMinute: -5, perDay: 99_999, perRecipientPerDay: "x" }, read: [1, 10_000, 8] },
  { limits: { perMinute: 500, perDay: null, perRecipientPerDay: 21 }, read: [60, 1000, 20] },
])("limits $limits count as $read", ({ limits, read }) => {
  expect(Object.values(normalizeWhatsappNotificationPreferences({ limits }).limits)).toEqual(read);
});
