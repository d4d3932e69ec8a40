import { expect, test } from "vitest";
import {
  formatInventoryReservationAge,
  getNextReservationStaleTime,
  isStaleInventoryReservation,
  listStaleInventoryReservations,
} from "./staleReservations";

const NOW = Date.parse("2026-05-04T15:00:00Z");
const MINUTE = 60_000;
const reserved = { inventoryReservationState: " Reserved ", inventoryRecipes: [{ productId: "soap" }] };
const since = (minutes: number) => ({
  ...reserved,
  inventoryReservedAt: new Date(NOW - minutes * MINUTE).toISOString(),
});

test.each([
  { what: "held for two hours", order: since(120), isStale: true },
  { what: "a minute younger", order: since(119), isStale: false },
  { what: "loaded into a cart", order: { ...since(180), status: "loaded" }, isStale: true },
  { what: "sold", order: { ...since(180), status: "processed" }, isStale: false },
  { what: "given back", order: { ...since(180), inventoryReservationState: "released" }, isStale: false },
  { what: "that holds nothing", order: { ...since(180), inventoryRecipes: [] }, isStale: false },
  { what: "as old as its order", order: { ...reserved, createdAt: { seconds: NOW / 1_000 - 7_200 } }, isStale: true },
  {
    what: "as old as its stored order",
    order: { ...reserved, createdAt: { _seconds: NOW / 1_000 - 7_200 } },
    isStale: true,
  },
  { what: "of an unknown age", order: { ...reserved, createdAt: "ayer" }, isStale: false },
])("goods $what: somebody has to look into them is $isStale", ({ order, isStale }) => {
  expect(isStaleInventoryReservation(order, NOW)).toBe(isStale);
});

test("the longest wait comes first, and the next one is known to the millisecond", () => {
  const orders = [since(30), since(130), { ...since(119), id: "next" }, since(300)];
  expect(listStaleInventoryReservations(orders, NOW)).toEqual([since(300), since(130)]);
  const next = getNextReservationStaleTime(orders, NOW);
  expect(next).toBe(NOW + MINUTE);
  expect(listStaleInventoryReservations(orders, next)).toHaveLength(3);
  expect(getNextReservationStaleTime([since(130)], NOW)).toBe(0);
});

test.each([
  { minutes: 59, age: "59 min" },
  { minutes: 120, age: "2 h" },
  { minutes: 135, age: "2 h 15 min" },
])("$minutes minutes read as $age", ({ minutes, age }) => {
  expect(formatInventoryReservationAge(since(minutes), NOW)).toBe(age);
});

test("without a time the age is a guess", () => {
  expect(formatInventoryReservationAge(reserved, NOW)).toBe("mas de 2 horas");
});
