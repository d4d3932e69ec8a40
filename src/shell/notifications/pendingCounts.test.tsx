/*
 * Mounts the counting hook in an otherwise empty component and reads its results from the shared
 * store. Time is faked throughout, since counting waits for an idle page and the due credits
 * depend on the date.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { noPendingCounts, usePendingCounts } from "../state/pendingCounts";
import { useSession } from "../state/session";
import { useCountedWork } from "./pendingCounts";

const show = prepareTestPage();

function CountedWork() {
  useCountedWork();
  return null;
}

/**
 * Counts arrive only after the waits between slices, so the clock has to move before they can be
 * read.
 */
const waitForCounts = () => act(() => vi.advanceTimersByTimeAsync(1_000));

beforeEach(() => {
  // Month 2 is March: the day is 5 March, one before the credit's reminder.
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 10) });
  const waiting = { status: "pending_shipping", paymentMethod: "Contra entrega", shipping: { enabled: true } };
  // More than one slice of 1,000, so the total is right only if the second round is added to the
  // first.
  const orders = Array.from({ length: 1_500 }, (_, index) => ({ id: `o${index}`, storeId: "s1", ...waiting }));
  const cake = { id: "cake", storeId: "s1", status: "pending", customOrder: { enabled: true, statusId: "created" } };
  const credit = { storeId: "s1", status: "con_saldo", reminderDates: ["2026-03-06"] };
  useCollections.setState({
    stores: [{ id: "s1", stockAlertThreshold: 5 }, { id: "s2" }],
    orders: [...orders, cake, { ...cake, id: "other", storeId: "s2" }],
    layaways: [{ id: "f1", ...credit }],
    inventory: [3, 4, 9].map((stock) => ({ id: `p${stock}`, storeId: "s1", name: "Pan", stock })),
  });
  useSession.setState({ activeStoreId: "s1" });
  show(<CountedWork />);
});

test("the menus learn what waits in the open store, also once a day has passed", async () => {
  await waitForCounts();
  // Stocks 3 and 4 both lie under the threshold of 5, yet the number is 1, the limit given for
  // products.
  const counts = { orders: 1_500, customOrders: 1, dueCredits: 0, lowStockProducts: 1 };
  expect(usePendingCounts.getState()).toEqual(counts);
  await act(() => vi.advanceTimersByTimeAsync(24 * 60 * 60_000));
  await waitForCounts();
  expect(usePendingCounts.getState()).toEqual({ ...counts, dueCredits: 1 });

  act(() => useSession.setState({ activeStoreId: "s2" }));
  // No timer has moved since the change of store: the old numbers go at once, before the new ones
  // are counted.
  expect(usePendingCounts.getState()).toEqual(noPendingCounts);
  await waitForCounts();
  expect(usePendingCounts.getState()).toEqual({ ...noPendingCounts, customOrders: 1 });
});

test("a restaurant's menus tell how many orders are in service", async () => {
  const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };
  const statuses = ["preparing", "awaiting_payment", "closed"];
  const orders = statuses.map((restaurantStatus) => ({ id: restaurantStatus, storeId: "s1", restaurantStatus }));
  act(() => useCollections.setState({ stores: [{ id: "s1", ...restaurant }], orders }));
  await waitForCounts();
  // Of the three orders the closed one is left out.
  expect(usePendingCounts.getState().orders).toBe(2);
});
