/*
 * Checks how stored guest flow data is read: the settings with their defaults and limits, then an
 * entry's status, the statuses that may follow and its other fields.
 */
import { expect, test } from "vitest";
import { normalizeGuestFlowSettings } from "../settings/guestFlowSettings";
import { getGuestFlowNextStatuses, normalizeGuestFlowEntry } from "./guestFlow";

test("a restaurant that never chose would reserve tables and let guests wait, once it switches that on", () => {
  expect(normalizeGuestFlowSettings(undefined)).toEqual({
    enabled: false,
    reservationsEnabled: true,
    publicReservationsEnabled: false,
    waitlistEnabled: true,
    maxAdvanceDays: 60,
    defaultTurnMinutes: 90,
    defaultQuotedWaitMinutes: 20,
    capacityPerSlot: 40,
    readyNotifier: { mode: "mobile_push", autoNotifyOnReady: false },
  });
  // Numbers out of range move to the nearest limit, 0 days to 1 and 400 minutes to 360. A text for
  // a number, or an unknown mode, gives the default.
  const stored = {
    maxAdvanceDays: 0,
    defaultTurnMinutes: 400,
    capacityPerSlot: "mucha",
    readyNotifier: { mode: "fax" },
  };
  expect(normalizeGuestFlowSettings(stored)).toMatchObject({
    maxAdvanceDays: 1,
    defaultTurnMinutes: 360,
    capacityPerSlot: 40,
    readyNotifier: { mode: "mobile_push" },
  });
});

// Without a status the kind decides where an entry begins. "constructor" is a name that plain
// objects inherit, so the lookup must ask for own keys; otherwise it would find a function instead
// of a list.
test.each([
  { entry: {}, status: "booked", next: ["confirmed", "seated", "canceled", "no_show"] },
  { entry: { kind: "waitlist" }, status: "waiting", next: ["notified", "seated", "canceled", "no_show"] },
  { entry: { status: "seated" }, status: "seated", next: ["completed"] },
  { entry: { status: "no_show" }, status: "no_show", next: [] },
  { entry: { status: "constructor" }, status: "constructor", next: [] },
])("$entry is $status and goes on to $next", ({ entry, status, next }) => {
  expect(normalizeGuestFlowEntry(entry).status).toBe(status);
  expect(getGuestFlowNextStatuses(entry)).toEqual(next);
});

// A notification must be a record: "push" becomes null, while an empty record becomes a notice
// with two empty texts.
test.each([
  { stored: { partySize: 0, notification: "push" }, read: { partySize: 1, notification: null } },
  { stored: { partySize: 80, notification: {} }, read: { partySize: 50, notification: { adapter: "", status: "" } } },
  { stored: { guestDisplayName: " Ana ", revision: -3 }, read: { guestDisplayName: "Ana", revision: 0 } },
])("$stored is read as $read", ({ stored, read }) => {
  expect(normalizeGuestFlowEntry(stored)).toMatchObject(read);
});
