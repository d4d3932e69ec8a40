/*
 * Checks the kitchen's rules from stored data to the finished order: reading stations and lines,
 * timing a line, releasing an order, and applying actions. Times are counted from a fixed NOON
 * that is handed to the timing functions, so the results don't depend on the clock. Lines and
 * orders are built by the normalizers from a few stored fields, which means that the tests also
 * lean on their defaults.
 */
import { expect, test } from "vitest";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import {
  applyKitchenLineAction,
  applyKitchenTicketAction,
  isBlockedByAllergy,
  suitsKitchenAction,
} from "./kitchenActions";
import { normalizeKitchenLine } from "./kitchenLines";
import { getKitchenLineElapsedMinutes, getKitchenLineTiming, isKitchenLineOverdue } from "./lineTiming";
import { isOrderDueForKitchen } from "./release";
import { normalizeKitchenStations } from "./stations";

const NOON = Date.parse("2026-03-01T12:00:00.000Z");
/**
 * Negative minutes lie ahead: minutesAgo(-25) is 12:25.
 */
const minutesAgo = (minutes: number) => new Date(NOON - minutes * 60_000).toISOString();
/**
 * Its time is NOON itself and the same for each action, so the tests can compare the stamped
 * fields with cook.now.
 */
const cook = { now: minutesAgo(0), profileId: "cook", profileName: "Luz" };

test("a restaurant without stations of its own has the usual five", () => {
  const stations = normalizeKitchenStations([]);
  expect(stations.map(({ id, prepMinutes }) => `${id} ${prepMinutes}`)).toEqual([
    "kitchen 15",
    "bar 5",
    "desserts 10",
    "packing 5",
    "expedition 3",
  ]);
  expect(stations[0]).toMatchObject({
    maxConcurrentLines: 12,
    printEnabled: true,
    printerLabel: "",
    paperSize: "80mm",
  });
});

test("stations are told apart by their ids, and twelve are enough", () => {
  // Without ids, the stations are numbered by position from 1. The thirteenth and fourteenth are
  // dropped.
  const fourteen = Array.from({ length: 14 }, (_, index) => ({ label: `Puesto ${index}` }));
  expect(normalizeKitchenStations(fourteen).map(({ id }) => id)).toEqual(
    Array.from({ length: 12 }, (_, index) => `station-${index + 1}`),
  );
  // The first two ids become the same "bar-principal", and the earlier station wins. An id of
  // which nothing usable is left drops its station, while a missing id gets one from the place in
  // the stored list. The last is therefore station-4, although just two remain.
  const stored = [{ id: "Bar Principal", name: "Barra" }, { id: "bar principal" }, { id: "***" }, {}];
  expect(normalizeKitchenStations(stored)).toMatchObject([
    { id: "bar-principal", label: "Barra" },
    { id: "station-4", label: "Estación 4" },
  ]);
});

// Numbers are rounded and kept between 1 and 180: 12.6 gives 13, 500 gives 180. Null counts as 0
// and so becomes 1, whereas undefined and text that is no number fall back to 15.
test.each([
  { stored: 0, minutes: 1 },
  { stored: null, minutes: 1 },
  { stored: 500, minutes: 180 },
  { stored: "doce", minutes: 15 },
  { stored: undefined, minutes: 15 },
  { stored: " 12.6 ", minutes: 13 },
])("a station that takes $stored minutes takes $minutes", ({ stored, minutes }) => {
  expect(normalizeKitchenStations([{ prepMinutes: stored }])[0]?.prepMinutes).toBe(minutes);
});

test("a line of a station that is gone goes to the first, and says why it is missing only while it is", () => {
  const stations = normalizeKitchenStations([{ id: "grill", label: "Parrilla", prepMinutes: 20 }]);
  // The station "bar" doesn't exist here, so the line takes over id, label and minutes of the
  // first one. An unknown course becomes "main", an unreadable revision 0, and the reason is
  // dropped because the line isn't missing. Seat and queue time are filled from the guest's name
  // and the line's creation.
  const line = normalizeKitchenLine(
    {
      name: "Churrasco",
      quantity: "2",
      guestName: "Ana",
      createdAt: minutesAgo(3),
      kitchen: { stationId: "bar", stationLabel: "Bar", courseId: "brunch", missingReason: "Sin carne", revision: "x" },
    },
    4,
    stations,
  );
  // The position counts from 0 and the made-up id from 1, so position 4 gives "line-5".
  expect(line).toMatchObject({ lineIndex: 4, lineId: "line-5", quantity: 2 });
  expect(line.kitchen).toMatchObject({
    status: "queued",
    stationId: "grill",
    stationLabel: "Parrilla",
    prepMinutes: 20,
    courseId: "main",
    seatLabel: "Ana",
    missingReason: "",
    queuedAt: minutesAgo(3),
    revision: 0,
  });
  // Reading what was read changes nothing.
  expect(normalizeKitchenLine(line, 0, stations)).toEqual(line);
});

test.each([
  { kitchen: { status: "preparing", startedAt: minutesAgo(6) }, elapsed: 6, timing: "on_time" },
  { kitchen: { status: "preparing", startedAt: minutesAgo(7) }, elapsed: 7, timing: "warning" },
  { kitchen: { status: "preparing", startedAt: minutesAgo(10) }, elapsed: 10, timing: "late" },
  { kitchen: { queuedAt: minutesAgo(12) }, elapsed: 12, timing: "late" },
  { kitchen: { queuedAt: "ayer" }, elapsed: 0, timing: "on_time" },
  { kitchen: { status: "held", queuedAt: minutesAgo(60) }, elapsed: 60, timing: "held" },
  { kitchen: { status: "missing", queuedAt: minutesAgo(60) }, elapsed: 60, timing: "blocked" },
  {
    kitchen: { status: "ready", startedAt: minutesAgo(30), readyAt: minutesAgo(12.5) },
    elapsed: 17,
    timing: "ready",
  },
  { kitchen: { status: "ready", startedAt: minutesAgo(5), readyAt: minutesAgo(9) }, elapsed: 0, timing: "ready" },
])("a line of ten minutes is $timing after $elapsed", ({ kitchen, elapsed, timing }) => {
  const line = normalizeKitchenLine({ kitchen: { prepMinutes: 10, ...kitchen } });
  expect(getKitchenLineElapsedMinutes(line, NOON)).toBe(elapsed);
  expect(getKitchenLineTiming(line, NOON)).toBe(timing);
  // Overdue has to agree with "late" alone, so a line held for 60 minutes isn't overdue.
  expect(isKitchenLineOverdue(line, NOON)).toBe(timing === "late");
});

// An order without a readable time is due at once. Otherwise it is due 25 minutes ahead: 12:25 is
// due at noon, 12:26 isn't, unless it is already being prepared. A promise of 40 minutes replaces
// the 25. Promises of 0.5 and -10 don't fall back to 25 either, or an order for 12:02 would be
// due.
test.each([
  { order: {}, due: true },
  { order: { scheduledFor: "pronto" }, due: true },
  { order: { scheduledFor: minutesAgo(-25) }, due: true },
  { order: { scheduledFor: minutesAgo(-26) }, due: false },
  { order: { scheduledFor: minutesAgo(-26), restaurantStatus: "preparing" }, due: true },
  { order: { restaurantDelivery: { scheduledFor: minutesAgo(-40), promisedPrepMinutes: 40 } }, due: true },
  { order: { scheduledFor: minutesAgo(-2), restaurantPromisedPrepMinutes: 0.5 }, due: false },
  { order: { scheduledFor: minutesAgo(-2), restaurantPromisedPrepMinutes: -10 }, due: false },
])("the kitchen has $order already: $due", ({ order, due }) => {
  expect(isOrderDueForKitchen(readRestaurantOrder(order), NOON)).toBe(due);
});

test("a line goes through the kitchen, and each step counts", () => {
  // The order matters, since each action has to suit the state left by the one before. Requeue
  // occurs twice because it is allowed from missing and from ready.
  const steps = [
    { action: "hold", after: { status: "held", heldAt: cook.now } },
    { action: "fire", after: { status: "queued", firedAt: cook.now, queuedAt: cook.now } },
    {
      action: "missing",
      options: { missingReason: " Sin\npan " },
      after: { status: "missing", missingReason: "Sin pan" },
    },
    { action: "requeue", after: { status: "queued", missingReason: "" } },
    { action: "start", after: { status: "preparing", startedAt: cook.now } },
    { action: "ready", after: { status: "ready", startedAt: cook.now, readyAt: cook.now } },
    { action: "requeue", after: { status: "queued", startedAt: "", readyAt: "" } },
  ] as const;
  let line = normalizeKitchenLine({ name: "Sopa", kitchen: { revision: 3 } });
  for (const [index, { action, after, ...step }] of steps.entries()) {
    expect(suitsKitchenAction(line, action), action).toBe(true);
    line = applyKitchenLineAction(line, action, "options" in step ? step.options : {}, cook);
    // The revision starts at 3 and grows by one with each action: 4 after the first step, 10 after
    // the seventh.
    expect(line.kitchen, action).toMatchObject({ ...after, revision: 4 + index, updatedAt: cook.now });
  }
  // The last step left the line queued. Ready needs a line being prepared, and fire a held one.
  expect(suitsKitchenAction(line, "ready")).toBe(false);
  expect(suitsKitchenAction(line, "fire")).toBe(false);
});

test("configuring keeps what isn't given, but for an emptied seat and note", () => {
  const line = normalizeKitchenLine({ kitchen: { stationId: "bar", prepMinutes: 8, seatLabel: "2", note: "Sin sal" } });
  // Each call starts from the same untouched line, so the second configuration doesn't build on
  // the first.
  const configure = (options: object) => applyKitchenLineAction(line, "configure", options, cook).kitchen;
  // An empty time keeps the 8 minutes. Seat and note are emptied merely by being left out, so a
  // caller has to send them along to keep them.
  expect(configure({ prepMinutes: "" })).toMatchObject({ stationId: "bar", prepMinutes: 8, seatLabel: "", note: "" });
  expect(
    configure({ stationId: "desserts", stationLabel: "Postres", courseId: "dessert", prepMinutes: "999" }),
  ).toMatchObject({ stationId: "desserts", stationLabel: "Postres", courseId: "dessert", prepMinutes: 180 });
});

test("a dish with an allergy waits until somebody has confirmed it", () => {
  const line = normalizeKitchenLine({ allergens: ["", "maní"] });
  expect(isBlockedByAllergy(line, "start")).toBe(true);
  // Confirming stamps who and when but leaves the status queued, so the line can be started next.
  const confirmed = applyKitchenLineAction(line, "acknowledge_allergy", {}, cook);
  expect(isBlockedByAllergy(confirmed, "start")).toBe(false);
  expect(confirmed.kitchen.allergyAcknowledgedByProfileName).toBe("Luz");
});

test("an action changes the lines that it names, and the order follows its first and its last one", () => {
  const order = readRestaurantOrder({ restaurantStatus: "received", items: [{ name: "Sopa" }, { name: "Jugo" }] });
  // Positions count from 0, so [1] is the juice. One started line is enough to move a received
  // order to preparing.
  const started = applyKitchenTicketAction(order, [1], "start", cook);
  expect(started.restaurantStatus).toBe("preparing");
  expect(started.items.map(({ kitchen }) => kitchen.status)).toEqual(["queued", "preparing"]);
  // This starts from the first order again, which the start above left unchanged. Holding doesn't
  // move a received order.
  const held = applyKitchenTicketAction(order, [0, 1], "hold", cook);
  expect(held.restaurantStatus).toBe("received");
  // The order is set to ready by hand, because an action on lines doesn't raise it to ready by
  // itself. The soup goes straight from queued to ready, as applying an action doesn't check
  // whether it suits. With both lines ready the status stays; requeueing one then takes the order
  // back to preparing.
  const finished = applyKitchenTicketAction({ ...started, restaurantStatus: "ready" }, [0, 1], "ready", cook);
  expect(finished.restaurantStatus).toBe("ready");
  expect(applyKitchenTicketAction(finished, [1], "requeue", cook).restaurantStatus).toBe("preparing");
});
