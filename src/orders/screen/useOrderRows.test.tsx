/*
 * Runs useOrderRows on 501 sales and one order, with fake timers and a clock that moves on by a
 * second at every look, so that the reading falls into slices. It follows the rows from the
 * opening, through a sale that arrives midway, to the complete list and its search.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { StoreTransactions } from "../list/orderList";
import { createOrderReader } from "../list/orderReader";
import { useOrderRows } from "./useOrderRows";

const show = prepareTestPage();
const reader = createOrderReader();
/**
 * One array for all renders: isComplete compares requests by identity, and a new array each time
 * would keep it false.
 */
const NOBODY: never[] = [];
let page: ReturnType<typeof useOrderRows>;

function Orders(shop: StoreTransactions) {
  page = useOrderRows(reader, shop, "recent", NOBODY);
  return null;
}

const sell = (id: string, time: number) => ({ id, date: new Date(time).toISOString() });
const listIds = () => page.read.rows.map(({ id }) => id);

test("sales of years are read in slices, each is listed once, and so are those that are made meanwhile", () => {
  vi.useFakeTimers();
  // Whoever looks at the clock finds that the slice is over.
  let time = 0;
  vi.spyOn(performance, "now").mockImplementation(() => {
    time += 1_000;
    return time;
  });
  const years = Array.from({ length: 500 }, (_, number) => sell(`v${number}`, number));
  const today = [sell("today", Date.now())];
  // The order names v7 as its sale, so v7 must not get a row of its own.
  const shop = { orders: [{ ...sell("o", 7), saleId: "v7" }], sales: [...years, ...today], layaways: [] };

  show(<Orders {...shop} />);
  expect(listIds()).toEqual(["sale-today", "o"]);
  act(() => vi.advanceTimersToNextTimer());
  expect([listIds().length, page.lacksSales(page.read)]).toEqual([2, true]);

  const later = [sell("later", Date.now() + 1)];
  const others = years.map(({ id }) => `sale-${id}`).filter((id) => id !== "sale-v7");
  show(<Orders {...shop} sales={[...shop.sales, ...later]} />);
  act(() => vi.runAllTimers());
  // The first reading ends with the shop that it began with: 499 old sales, the order and today's
  // sale, 501 rows. The later sale belongs to the next request and makes 502.
  expect(listIds()).toHaveLength(others.length + 2);
  act(() => vi.runAllTimers());
  expect(page.isComplete).toBe(true);
  expect(listIds()).toHaveLength(others.length + 3);
  // Together with the length, the equal sets prove that no row is there twice.
  expect(new Set(listIds())).toEqual(new Set(["o", "sale-today", "sale-later", ...others]));
  expect(listIds().slice(0, 3)).toEqual(["sale-later", "sale-today", "sale-v499"]);
  act(() => vi.runAllTimers());
  expect(page.searchable.rows).toBe(page.read.rows);
  expect(page.lacksSales(page.searchable)).toBe(false);
});
