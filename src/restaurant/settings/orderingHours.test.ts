/*
 * Checks what guests read when the kitchen is closed or a dish isn't offered at that hour.
 * Restaurant records pass through `readOrderingHours` first, so its defaults are tested along with
 * the texts.
 */
import { expect, test } from "vitest";
import { describeClosedHours, describeUnservedDish, readOrderingHours } from "./orderingHours";

/** In Bogotá, five hours behind London. */
const at = (time: string) => new Date(`${time}-05:00`).toISOString();
/**
 * Formatted times can hold no-break spaces, as in "a. m."; plain ones make the texts comparable.
 */
const write = (text: string) => text.replaceAll(/\s/g, " ");

const closed = { enabled: false };
/**
 * Days without `enabled` count as open. Friday closes at an earlier time than it opens, so it runs
 * until Saturday at 02:00.
 */
const weeklyHours = {
  monday: { open: "11:30", close: "15:00" },
  tuesday: closed,
  wednesday: closed,
  thursday: closed,
  friday: { open: "18:00", close: "02:00" },
  saturday: closed,
  sunday: closed,
};

// The fifth of March 2026 is a Thursday.
test.each([
  ["2026-03-02T11:30", ""],
  ["2026-03-02T11:29", "El restaurante está cerrado. Abre hoy a las 11:30 a. m."],
  ["2026-03-02T15:00", "El restaurante está cerrado. Abre el viernes a las 6:00 p. m."],
  ["2026-03-05T21:00", "El restaurante está cerrado. Abre mañana a las 6:00 p. m."],
  ["2026-03-07T01:59", ""],
  ["2026-03-07T03:00", "El restaurante está cerrado. Abre el lunes a las 11:30 a. m."],
])("who orders at %s reads «%s»", (time, told) => {
  // The opening minute belongs to the hours and the closing minute doesn't: Monday at 11:30 is
  // open, at 15:00 closed. Saturday at 01:59 still falls within Friday's hours.
  expect(write(describeClosedHours(readOrderingHours({ weeklyHours }), { now: at(time) }))).toBe(told);
});

test("an order for later needs an open kitchen then, not now", () => {
  const hours = readOrderingHours({ weeklyHours });
  const order = (scheduledFor: string) =>
    write(describeClosedHours(hours, { now: at("2026-03-02T03:00"), scheduledFor: at(scheduledFor) }));
  expect(order("2026-03-02T12:00")).toBe("");
  expect(order("2026-03-02T16:00")).toBe("A esa hora el restaurante está cerrado. Abre el viernes a las 6:00 p. m.");
});

test("a restaurant takes orders at any hour until it sets its days, or says that they count", () => {
  const ask = (restaurant: object) =>
    describeClosedHours(readOrderingHours(restaurant), { now: at("2026-03-02T03:00") });
  // These are the default hours, and the days left out get the same, so the week counts as
  // untouched.
  const untouched = { monday: { enabled: true, open: "08:00", close: "22:00" } };
  expect(ask({})).toBe("");
  expect(ask({ weeklyHours: untouched })).toBe("");
  expect(ask({ weeklyHours: untouched, ordersFollowHours: true })).toMatch(/Abre hoy/);
  expect(ask({ weeklyHours, ordersFollowHours: false })).toBe("");
  // With each day off there is no next opening to name, so the text ends early.
  const never = Object.fromEntries(Object.keys(weeklyHours).map((day) => [day, closed]));
  expect(ask({ weeklyHours: never })).toBe("El restaurante está cerrado.");
});

test.each([
  { time: "07:00", categoryIds: ["eggs"], told: "" },
  {
    time: "12:00",
    categoryIds: ["eggs"],
    told: "Huevos es del menú «Desayuno», que se pide de 6:00 a. m. a 11:00 a. m.",
  },
  { time: "12:00", categoryIds: ["drinks"], told: "" },
  { time: "12:00", categoryIds: [], told: "" },
])("at $time a menu with $categoryIds says «$told» of eggs", ({ time, categoryIds, told }) => {
  const breakfast = { label: "Desayuno", enabled: true, start: "06:00", end: "11:00", categoryIds };
  const hours = readOrderingHours({ menuSchedules: [breakfast] });
  const now = at(`2026-03-02T${time}`);
  // At 12:00 breakfast is over. With "drinks" or no categories, no schedule claims the eggs, so
  // nothing restricts them.
  expect(write(describeUnservedDish(hours, [{ name: "Huevos", categoryId: "eggs" }], { now }))).toBe(told);
});
