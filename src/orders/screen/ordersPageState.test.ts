import { beforeEach, expect, test, vi } from "vitest";
import { mergeAtOnce } from "../list/orderList";
import {
  chooseSortMode,
  createOrdersPageState,
  followOpenEntry,
  openAllOrders,
  openRequestedDetail,
} from "./ordersPageState";

const stored = new Map<string, string>();
beforeEach(() => {
  stored.clear();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  return () => vi.unstubAllGlobals();
});

test("each store keeps how its orders are sorted, until the list of all orders opens", () => {
  stored.set("quorvi-orders-sort-mode:s2", "modifiedRecent");
  stored.set("quorvi-orders-sort-mode:s3", "cheapest");
  const first = chooseSortMode(createOrdersPageState("s1"), "s1", "oldest");
  expect(createOrdersPageState("s1").sortMode).toBe("oldest");
  expect(createOrdersPageState("s2").sortMode).toBe("modifiedRecent");
  expect(createOrdersPageState("s3").sortMode).toBe("recent");

  const filters = { chip: "sent", day: "2026-03-05", cashier: "Ana", payment: "" } as const;
  const opened = openAllOrders({ ...first, filters, searchText: "juan" }, "s1");
  expect(opened).toMatchObject({ sortMode: "recent", filters: { ...filters, day: "" }, searchText: "juan" });
  expect(stored.get("quorvi-orders-sort-mode:s1")).toBe("recent");
});

const rows = mergeAtOnce({
  orders: [
    { id: "o1", orderNumber: "QV-1", saleId: "v1", clientMutationId: "a" },
    { id: "o2", orderNumber: "QV-1", saleId: "v2", clientMutationId: "b" },
  ],
  sales: [{ id: "v3" }],
  layaways: [],
});

test.each([
  { what: "an order by its id before its number", request: { id: " o2 ", orderNumber: "QV-1" }, entry: { id: "o2" } },
  { what: "an order by its number", request: { orderNumber: "QV-1" }, entry: { id: "o1" } },
  { what: "a sale by its own id", request: { saleId: "v3" }, entry: { id: "sale-v3" } },
  { what: "a record that the list hasn't", request: { id: "x", total: 5 }, entry: { total: 5 } },
])("a request opens $what", ({ request, entry }) => {
  expect(openRequestedDetail(request, rows)?.entry).toMatchObject(entry);
});

test("only a notification waits for its order, and the page that asked gets the person back", () => {
  expect(openRequestedDetail({ orderId: "x", notificationOpen: true }, rows)).toBeNull();
  const request = { id: "o1", openActionsMenu: true, returnContext: { tab: "fiados" } };
  expect(openRequestedDetail(request, rows)).toMatchObject({ originTab: "fiados", openMenuKey: "detail:order:o1" });
});

test("an open detail follows its order or sale, and keeps what the list no longer has", () => {
  const order = { id: "o1", sourceType: "order", status: "pending_delivery" } as const;
  expect(followOpenEntry(order, rows)).toBe(rows[0]?.entry);
  expect(followOpenEntry({ ...order, id: "gone" }, rows)).toMatchObject({ id: "gone" });
  const sales = [{ id: "v3", status: "canceled" }];
  const rowsAfter = mergeAtOnce({ orders: [], sales, layaways: [] });
  const sale = { id: "sale-v3", sourceType: "sale", status: "delivered" } as const;
  expect(followOpenEntry(sale, rowsAfter)).toMatchObject({ status: "canceled" });
});
