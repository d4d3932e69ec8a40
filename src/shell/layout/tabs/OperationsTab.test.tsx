import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { restaurantClient } from "../../../core/backend/backendClients";
import type { RestaurantCheckSettlement } from "../../../pos/settlement/checkSettlement";
import { readRestaurantShift } from "../../../restaurant/account/cashShift";
import { cacheRestaurantOperations } from "../../../restaurant/offline/operationsCopy";
import { emptyOperationsQueue } from "../../../restaurant/operations/operationsQueue";
import { readRestaurantOrder } from "../../../restaurant/orders/restaurantOrder";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { mergeRowsIntoState } from "../../state/collections";
import { useNavigation } from "../../state/navigation";
import { useRequests } from "../../state/requests";
import { useRestaurantFigures, useRestaurantOperations } from "../../state/restaurant";
import { useSession } from "../../state/session";
import { getAppUpdateBlockState } from "../../updates/updateBlock";

vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const { default: OperationsTab } = await import("./OperationsTab");
const { RestaurantTillTools } = await import("./RestaurantTillTools");
const { tableService } = await import("../../actions/restaurantOperations");

const show = prepareTestPage();

test.each([
  { line: "without a network", isOnline: false, waits: 0 },
  { line: "on a line that brings nothing", isOnline: true, waits: 5_000 },
])(
  "a kitchen that starts $line goes on with its copy, and a cook can't void what only others may",
  async ({ isOnline, waits }) => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    useRestaurantOperations.setState(emptyOperationsQueue);
    const cook = { id: "rosa", name: "Rosa", role: "sales", storeId: "fogon" } as const;
    mergeRowsIntoState("stores", [{ id: "fogon", businessType: "restaurant", restaurant: { enabled: true } }]);
    const order = readRestaurantOrder({ id: "o1", restaurantSource: "table", tableLabel: "Mesa 4" });
    const copy = { orders: [order], stations: [], advancedOperationsEnabled: false };
    await cacheRestaurantOperations({ storeId: "fogon", profileId: "rosa" }, copy);
    useSession.setState({
      activeStoreId: "fogon",
      isOnline,
      selectedProfile: { ...cook, permissions: ["restaurant_orders_prepare"] },
    });

    show(null);
    show(<OperationsTab />);
    vi.advanceTimersByTime(waits);
    await vi.waitFor(() => expect(find("article").textContent).toContain("Mesa 4"));
    expect(document.querySelectorAll("[data-quorvi-operation-area-filter] [role=radio]")).toHaveLength(1);
    expect(document.body.textContent).not.toContain("Anular orden");
  },
);

test("a till that has taken a dish off a table's order reads its bill again before it shows it", async () => {
  mergeRowsIntoState("stores", [{ id: "grill", businessType: "restaurant", restaurant: { enabled: true } }]);
  useSession.setState({
    activeStoreId: "grill",
    isOnline: true,
    authUser: { uid: "ana", isAnonymous: false } as never,
    selectedProfile: { id: "ana", name: "Ana", role: "master", storeId: "grill" },
  });
  useRestaurantOperations.setState(({ operations }) => ({ operations: { ...operations, operationSignalId: "grill" } }));
  const read = vi.spyOn(restaurantClient, "restaurantOperationsList").mockRejectedValue(new Error("no line"));
  vi.spyOn(restaurantClient, "restaurantStaffCorrectOrder").mockResolvedValue({});
  const openBoard = () => {
    show(null);
    show(<OperationsTab />);
  };
  openBoard();
  expect(read).not.toHaveBeenCalled();
  await tableService.correctOrder({ orderId: "o1", lineId: "line-1", quantity: 0, reason: "No lo quiso" });
  openBoard();
  expect(read).toHaveBeenCalledOnce();
  openBoard();
  expect(read).toHaveBeenCalledOnce();
});

test.each([
  { what: "somebody else has ended the order that the board shows", count: 0, isHeld: false },
  { what: "an order is open that the board hasn't loaded", isBoardEmpty: true, count: 1, isHeld: true },
  { what: "an older function counts no orders", isHeld: true },
])("whoever closes the shift is asked for a reason where $what: $isHeld", async ({ count, isBoardEmpty, isHeld }) => {
  show(null);
  mergeRowsIntoState("stores", [{ id: "oven", businessType: "restaurant", restaurant: { enabled: true } }]);
  const owner = { id: "ana", name: "Ana", role: "master", storeId: "oven" } as const;
  useSession.setState({ activeStoreId: "oven", isOnline: true, selectedProfile: owner });
  const orders = isBoardEmpty ? [] : [readRestaurantOrder({ id: "o1", restaurantSource: "delivery" })];
  useRestaurantOperations.setState({ ...emptyOperationsQueue, orders, areCapabilitiesKnown: true });
  const shift = { id: "night", status: "open" };
  useRestaurantFigures.setState({ shift: readRestaurantShift(shift) });
  const answer = { shift: { ...shift, revision: 2, openOrderCount: count } };
  vi.spyOn(restaurantClient, "restaurantShiftGetCurrent").mockResolvedValue(answer);
  show(<RestaurantTillTools />);
  click(findButton("Cerrar jornada"));
  await vi.waitFor(() => expect(useRestaurantFigures.getState().shift?.revision).toBe(2));
  await vi.waitFor(() => expect(findButton("Confirmar cierre").disabled).toBe(isHeld));
  expect(document.body.textContent?.includes("Cerrar con excepción")).toBe(isHeld);
});

test("a till whose board is open all day gets new versions of the application", async () => {
  mergeRowsIntoState("stores", [{ id: "inn", businessType: "restaurant", restaurant: { enabled: true } }]);
  const owner = { id: "ana", name: "Ana", role: "master", storeId: "inn" } as const;
  useSession.setState({ activeStoreId: "inn", isOnline: false, selectedProfile: owner });
  show(<OperationsTab />);
  expect(document.body.textContent).toContain("Pedidos cerrados");
  await vi.waitFor(() => expect(getAppUpdateBlockState({ syncing: false })).toBe(""));
});

test.each([
  { person: "takes no orders, and so finds no till in the menu", more: [] },
  { person: "serves tables, where the till shows no drawer", more: ["restaurant_orders_create"] },
])("a cashier who $person can close the drawer that they have opened", ({ more }) => {
  mergeRowsIntoState("stores", [
    { id: "bar", businessType: "restaurant", cashierMode: true, restaurant: { enabled: true } },
  ]);
  const karol = { id: "karol", name: "Karol", role: "sales", storeId: "bar" } as const;
  useSession.setState({
    activeStoreId: "bar",
    isOnline: false,
    selectedProfile: { ...karol, permissions: ["restaurant_orders_view", "restaurant_accounts_manage", ...more] },
  });
  act(() => mergeRowsIntoState("shifts", [{ id: "night", storeId: "bar", profileId: "karol", status: "closed" }]));
  show(<RestaurantTillTools />);
  expect(() => findButton("Cerrar caja")).toThrow();

  act(() => mergeRowsIntoState("shifts", [{ id: "night", storeId: "bar", profileId: "karol", status: "open" }]));
  useRequests.setState({ restaurantSettlement: {} as RestaurantCheckSettlement });
  click(findButton("Cerrar caja"));
  expect(useRequests.getState()).toMatchObject({ tillDialog: "close-turn", restaurantSettlement: null });
  expect(useNavigation.getState().activeTab).toBe("pos");
});
