/*
 * Checks that a restaurant's old orders show up on a diner's page, are read once, and aren't read
 * for the mere list of customers. The records are put in the device's cache and the session is
 * offline. The test first draws the list, then opens the same diner twice.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { saveCollectionSyncState } from "../../../local-first/collectionSyncState";
import { cacheStoreScopedRecords } from "../../../local-first/recordCache";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { readOldOrders } from "../../loading/oldOrders";
import { readWholeList } from "../../loading/wholeLists";
import { mergeRowsIntoState } from "../../state/collections";
import { useRequests } from "../../state/requests";
import { useSession } from "../../state/session";

// Every media query matches, and EventTarget supplies the methods for adding and removing
// listeners.
vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: true }));
vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
// With spy the real functions still run and their calls are recorded, so the orders really come
// from the cache and the reads can be counted.
vi.mock("../../loading/oldOrders", { spy: true });
/**
 * A static import would be evaluated before stubGlobal runs. Loaded here, the tab and what it
 * brings in find matchMedia in place.
 */
const { default: CustomersTab } = await import("./CustomersTab");

const show = prepareTestPage();

test("a diner's page lists what a restaurant brought them months ago, which is read once, and not for the list", async () => {
  // 60 days of 86,400,000 milliseconds each before now, so the order's age is the same whenever
  // the test runs.
  const createdAt = new Date(Date.now() - 60 * 86_400_000).toISOString();
  // The order below carries no customer id and a shorter name, "Eva". What it shares exactly with
  // this record is the phone number.
  const eva = { id: "eva", storeId: "fogon", name: "Eva Ríos", phone: "3001234567", document: "0" };
  const order = {
    id: "o1",
    storeId: "fogon",
    restaurantMode: true,
    restaurantSource: "delivery",
    restaurantStatus: "closed",
    status: "delivered",
    saleId: "v1",
    orderNumber: "CAT-1",
    customerName: "Eva",
    customerPhone: eva.phone,
    customerSnapshot: { name: "Eva", phone: eva.phone },
    items: [{ name: "Ajiaco", price: 32_000, quantity: 1 }],
    total: 32_000,
    createdAt,
    updatedAt: createdAt,
  };
  // Has the same dish and sale as the first order, but no name, phone or snapshot that points to
  // anybody.
  const ofNobody = {
    ...order,
    id: "o2",
    orderNumber: "R-2",
    customerName: "",
    customerPhone: "",
    customerSnapshot: null,
  };
  // The sale of its payment doesn't say who it was.
  const sale = { id: "v1", storeId: "fogon", restaurantMode: true, restaurantCheckId: "c1", customerId: "anonymous" };
  // Orders and sales go into the cache alone. Just the store and the customer are also merged into
  // state further down, so the visits have to be read from the device.
  await cacheStoreScopedRecords("orders", "fogon", [order, ofNobody]);
  await cacheStoreScopedRecords("sales", "fogon", [{ ...sale, customerName: "Eva", total: 32_000, createdAt }]);
  await cacheStoreScopedRecords("customers", "fogon", [eva]);
  // Marks the three lists as completely received for this store, which matters because nothing can
  // be fetched offline.
  for (const name of ["orders", "sales", "customers"]) {
    await saveCollectionSyncState("fogon", name, { baselineComplete: true });
  }
  mergeRowsIntoState("stores", [{ id: "fogon", businessType: "restaurant", restaurant: { enabled: true } }]);
  mergeRowsIntoState("customers", [eva]);
  useSession.setState({
    activeStoreId: "fogon",
    isOnline: false,
    selectedProfile: { id: "ana", name: "Ana", role: "master", storeId: "fogon" },
  });
  show(<CustomersTab />);
  // Waits for both lists inside act, so the check after it sees the page once they are in.
  for (const name of ["orders", "sales"] as const) await act(() => readWholeList(name, "fogon"));
  expect(readOldOrders).not.toHaveBeenCalled();
  // show(null) removes the tab, so the second round is a real new visit. The nonce makes the focus
  // on the same diner a new request.
  for (const nonce of [1, 2]) {
    show(null);
    act(() => useRequests.setState({ customerFocus: { ...eva, email: "", nonce } }));
    show(<CustomersTab />);
    // The old orders arrive asynchronously, so the text is polled for.
    await expect.poll(() => document.body.textContent).toContain("Ajiaco");
  }
  expect(document.body.textContent).not.toContain("Aún no hay visitas");
  // Two visits, one read: the second was served from what the first had found.
  expect(readOldOrders).toHaveBeenCalledOnce();
});
