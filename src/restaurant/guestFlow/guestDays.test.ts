/*
 * Checks how guests are sorted into evenings, how delays are judged, and how days and times are
 * worded. Each case fixes the present moment and the time zone through a clock, so the results
 * don't depend on when or where the tests run. The helpers build entries through the same
 * normalization as the app, which fills in what a case leaves out.
 */
import { expect, test } from "vitest";
import { normalizeGuestFlowEntry } from "../guest/guestFlow";
import { describeDay, describeReservedTime, getServiceDay, sortGuests } from "./guestDays";

const timeZone = "America/Bogota";
/**
 * The offset is that of Bogotá, which has no summer time, so the text given is what the clock on
 * the restaurant's wall shows.
 */
const at = (time: string) => ({ now: Date.parse(`${time}-05:00`), timeZone });
/**
 * The id repeats day and time, so the expected lists can be read as an order.
 */
const book = (serviceDate: string, serviceTime: string, more: object = {}) =>
  normalizeGuestFlowEntry({ id: `${serviceDate} ${serviceTime}`, serviceDate, serviceTime, partySize: 2, ...more });
const wait = (id: string, arrivedAt: string, more: object = {}) =>
  normalizeGuestFlowEntry({ id, kind: "waitlist", createdAt: `${arrivedAt}-05:00`, quotedWaitMinutes: 20, ...more });

test("who is still to come stands by day and time, and what is over stands apart", () => {
  const entries = [
    book("2026-03-06", "13:00"),
    book("2026-03-05", "21:00"),
    book("2026-03-05", "19:00", { status: "seated" }),
    book("2026-03-05", "20:00", { partySize: 5 }),
    book("2026-03-05", "18:00", { status: "canceled" }),
    book("2026-03-04", "20:00"),
    wait("door", "2026-03-05T19:00"),
  ];
  const { days, past } = sortGuests(entries, "reservation", at("2026-03-05T20:10"));
  // The 19:00 group already sits and so comes after those still expected that day, although its
  // time is earlier.
  expect(days.map(({ guests }) => guests.map(({ entry }) => entry.id))).toEqual([
    ["2026-03-05 20:00", "2026-03-05 21:00", "2026-03-05 19:00"],
    ["2026-03-06 13:00"],
  ]);
  // The groups of 5 and 2 make 7 people; the seated one isn't counted.
  expect(days[0]).toMatchObject({ partyCount: 2, personCount: 7 });
  // The canceled one is past although it is for today, and the other because its day is over. The
  // newest comes first.
  expect(past.map(({ entry }) => entry.id)).toEqual(["2026-03-05 18:00", "2026-03-04 20:00"]);
});

// Both limits are exclusive. A reservation is long overdue after more than 15 minutes, so 20 is
// long and 10 isn't; a waiting group was promised 20, so 21 is too long.
test.each([
  { who: "a reservation for later", entry: book("2026-03-05", "20:30"), delay: undefined },
  { who: "one that is a little late", entry: book("2026-03-05", "20:00"), delay: { minutes: 10, isLong: false } },
  { who: "one that may not come", entry: book("2026-03-05", "19:50"), delay: { minutes: 20, isLong: true } },
  { who: "one that sits", entry: book("2026-03-05", "19:00", { status: "seated" }), delay: undefined },
  { who: "who has just come", entry: wait("a", "2026-03-05T20:10"), delay: { minutes: 0, isLong: false } },
  { who: "who was promised less", entry: wait("a", "2026-03-05T19:49"), delay: { minutes: 21, isLong: true } },
])("$who: $delay", ({ entry, delay }) => {
  const { days } = sortGuests([entry], entry.kind, at("2026-03-05T20:10"));
  expect(days[0]?.guests[0]?.delay).toEqual(delay);
});

// Five hours are taken off before the day is read: 00:40 on 1 January counts as 19:40 on 31
// December, and the booking for 00:30 joins that evening. The one for 2 January belongs to a later
// evening and keeps its own date.
test.each(["2026-12-31T22:00", "2027-01-01T00:40"])(
  "at %s, who has reserved for half past midnight comes this evening, after the others",
  (time) => {
    const entries = [book("2027-01-01", "00:30"), book("2026-12-31", "23:00"), book("2027-01-02", "00:30")];
    const { today, days } = sortGuests(entries, "reservation", at(time));
    expect(today).toBe("2026-12-31");
    expect(days.map(({ day, guests }) => [day, ...guests.map(({ entry }) => entry.id)])).toEqual([
      ["2026-12-31", "2026-12-31 23:00", "2027-01-01 00:30"],
      ["2027-01-02", "2027-01-02 00:30"],
    ]);
  },
);

test("after midnight it is still the same evening, by the restaurant's clock", () => {
  // 01:30 less five hours is 20:30 of the day before.
  expect(getServiceDay(at("2026-03-06T01:30"))).toBe("2026-03-05");
  expect(describeDay("2026-03-06", "2026-03-05")).toEqual({ name: "Mañana", date: "viernes, 6 de marzo" });
  expect(describeDay("2026-03-09", "2026-03-05").name).toBe("lunes, 9 de marzo");
  // The pattern uses \s because the formatter may put a no-break space where an ordinary one seems
  // to stand.
  expect(describeReservedTime("2026-03-05T19:30")).toMatch(/^jue, 5 de mar, 7:30\sp\.\sm\.$/);
});
