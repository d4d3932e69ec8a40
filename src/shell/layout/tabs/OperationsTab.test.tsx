import { expect, test, vi } from "vitest";
import { cacheRestaurantOperations } from "../../../restaurant/offline/operationsCopy";
import { readRestaurantOrder } from "../../../restaurant/orders/restaurantOrder";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { mergeRowsIntoState } from "../../state/collections";
import { useSession } from "../../state/session";

vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const { default: OperationsTab } = await import("./OperationsTab");

const show = prepareTestPage();

test("a kitchen that starts without a network goes on with its copy, and a cook can't void what only others may", async () => {
  const cook = { id: "rosa", name: "Rosa", role: "sales", storeId: "fogon" } as const;
  mergeRowsIntoState("stores", [{ id: "fogon", businessType: "restaurant", restaurant: { enabled: true } }]);
  const order = readRestaurantOrder({ id: "o1", restaurantSource: "table", tableLabel: "Mesa 4" });
  const copy = { orders: [order], stations: [], advancedOperationsEnabled: false };
  await cacheRestaurantOperations({ storeId: "fogon", profileId: "rosa" }, copy);
  useSession.setState({
    activeStoreId: "fogon",
    isOnline: false,
    selectedProfile: { ...cook, permissions: ["restaurant_orders_prepare"] },
  });

  show(<OperationsTab />);
  await vi.waitFor(() => expect(find("article").textContent).toContain("Mesa 4"));
  expect(document.querySelectorAll("[data-quorvi-operation-area-filter] [role=radio]")).toHaveLength(1);
  expect(document.body.textContent).not.toContain("Anular orden");
});
