/*
 * Checks two things that happen at the counter unasked: the notice about goods held too long, and
 * the opening of the inbox after a tapped notification. `Counter` mounts both on one page.
 * `openTill` keeps one sale store while `draw` can render again with a new shell, so the tests can
 * change dialogs and orders separately and move a fake clock.
 */
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import { findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { StaleReservationNotice } from "./StaleReservationNotice";
import { useCatalogInboxRequest } from "./useCatalogInboxRequest";

const show = prepareTestPage();
// The clock has to be fake before `reserve` computes its times, as these count back from
// `Date.now()`.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  sessionStorage.clear();
});

function Counter() {
  useCatalogInboxRequest();
  return <StaleReservationNotice />;
}

function openTill(state: Partial<PosSaleState> = {}) {
  const sale = createPosSaleStore(state);
  const draw = (shell: Parameters<typeof createTestShell>[0]) =>
    show(
      <PosSaleProvider sale={sale} shell={createTestShell(shell)}>
        <Counter />
      </PosSaleProvider>,
    );
  return { sale, draw };
}

const MINUTE = 60_000;
const reserve = (id: string, minutesAgo: number): StoreRow => ({
  id,
  inventoryReservationState: "reserved",
  inventoryRecipes: [{ productId: "soap" }],
  createdAt: new Date(Date.now() - minutesAgo * MINUTE).toISOString(),
});
/**
 * Gives undefined when no notice is shown.
 */
const readNotice = () => document.body.textContent?.match(/Tienes \d+ pedidos?/)?.[0];
const press = (name: string) => act(() => findButton(name).click());

test("goods that were held for two hours are told of once, and again with the next order", () => {
  const { sale, draw } = openTill();
  // The first order is one minute short of two hours, the second half an hour.
  const catalogOrders = [reserve("o1", 119), reserve("o2", 90)];
  draw({ data: { catalogOrders } });
  expect(readNotice()).toBeUndefined();
  act(() => vi.advanceTimersByTime(MINUTE + 300));
  // Now "o1" has been held for 120 minutes and "o2" for 91.
  expect(readNotice()).toBe("Tienes 1 pedido");
  press("Ahora no");
  expect(readNotice()).toBeUndefined();
  // A new array with the same orders must not bring back what was dismissed.
  draw({ data: { catalogOrders: [...catalogOrders] } });
  expect(readNotice()).toBeUndefined();

  // Whoever is in another window finishes there first.
  act(() => sale.setState({ dialog: "order-note" }));
  act(() => vi.advanceTimersByTime(30 * MINUTE));
  // "o2" has now reached 121 minutes, but the open dialog holds the notice back.
  expect(readNotice()).toBeUndefined();
  act(() => sale.setState({ dialog: null }));
  // The new order brings the notice back, and it counts the dismissed one as well.
  expect(readNotice()).toBe("Tienes 2 pedidos");
  press("Revisar pedidos");
  expect(sale.getState()).toMatchObject({ dialog: "catalog-orders", highlightedCatalogOrderId: "o1" });
  act(() => sale.setState({ dialog: null }));
  expect(readNotice()).toBeUndefined();
});

test.each([
  { where: "a shop", restaurantMode: false, catalogOrders: [], dialog: "catalog-orders" },
  { where: "a restaurant", restaurantMode: true, catalogOrders: [], dialog: null },
  {
    where: "a restaurant with older orders",
    restaurantMode: true,
    catalogOrders: [{ id: "o1" }],
    dialog: "catalog-orders",
  },
])("in $where a tapped notice opens $dialog", ({ restaurantMode, catalogOrders, dialog }) => {
  const [consume, openOrders] = [vi.fn(), vi.fn()];
  // A sale is being processed, so the request has to wait and must not be used up meanwhile.
  const { sale, draw } = openTill({ isProcessing: true });
  draw({
    data: { catalogInboxOpenRequest: { nonce: 3, orderId: "o1" }, catalogOrders },
    settings: { restaurantMode },
    actions: { onCatalogInboxOpenRequestConsumed: consume, onOpenOrders: openOrders },
  });
  expect(consume).not.toHaveBeenCalled();
  act(() => sale.setState({ isProcessing: false }));
  expect(sale.getState().dialog).toBe(dialog);
  // Where no dialog opens, the restaurant's own operation is opened in its place.
  expect(openOrders).toHaveBeenCalledTimes(dialog ? 0 : 1);
  // Handed back once with its own nonce, whichever way it was opened.
  expect(consume).toHaveBeenCalledExactlyOnceWith(3);
});
