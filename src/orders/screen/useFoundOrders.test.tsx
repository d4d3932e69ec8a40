/*
 * Draws the results of useFoundOrders for 200 sales while the filter goes from all to canceled and
 * back, and records what every render returned, including those that come before the deferred
 * search.
 */
import { expect, test } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import type { OrderFilters } from "../list/orderFilters";
import { mergeAtOnce } from "../list/orderList";
import { createOrderReader } from "../list/orderReader";
import { useFoundOrders } from "./useFoundOrders";

const show = prepareTestPage();
const reader = createOrderReader();
/**
 * The number 0 is falsy, so v0 alone is canceled and 199 sales are left for the filter "all".
 */
const sales = Array.from({ length: 200 }, (_, number) => ({ id: `v${number}`, status: number ? "" : "canceled" }));
const rows = mergeAtOnce({ orders: [], sales, layaways: [] });
const listQuery = (chip: OrderFilters["chip"]) => ({
  text: "",
  filters: { chip, day: "", cashier: "", payment: "" },
  profiles: [],
});
/**
 * The hook compares filters by identity, so the third drawing has to pass the same object as the
 * first.
 */
const [all, canceled] = [listQuery("all"), listQuery("canceled")];
const drawn: { shown: number; count: number }[] = [];

function Found({ query }: { query: typeof all }) {
  const found = useFoundOrders(reader, rows, query);
  drawn.push({ shown: found.rows.length, count: found.count });
  return null;
}

test("the list never says that there are fewer orders than it shows", () => {
  for (const query of [all, canceled, all]) show(<Found query={query} />);
  expect(drawn.at(-1)).toEqual({ shown: 199, count: 199 });
  // Once canceled has settled on its one row, going back to all can first draw 60 rows: the count
  // must then be 60, not 1.
  expect(drawn.filter(({ shown, count }) => count < shown)).toEqual([]);
});
