import { beforeEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { readRestaurantOrder } from "../../restaurant/orders/restaurantOrder";
import { useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { onFocusUnavailable, openRestaurantOrder } from "./openRestaurantOrder";

const { refreshRestaurantOperations } = vi.hoisted(() => ({ refreshRestaurantOperations: vi.fn() }));
vi.mock("./restaurantOperations", () => ({ refreshRestaurantOperations }));

const cook: TeamProfile = {
  id: "cook",
  storeId: "s1",
  name: "Rosa",
  role: "sales",
  permissions: ["restaurant_orders_prepare"],
};

beforeEach(() => {
  refreshRestaurantOperations.mockReset();
  useCollections.setState({ stores: [{ id: "s1", businessType: "restaurant", restaurant: { enabled: true } }] });
  useSession.setState({ activeStoreId: "s1", selectedProfile: cook });
  useRestaurantOperations.setState({ orders: [readRestaurantOrder({ id: "o1" })], focusRequest: null });
});

test("an order that the board has is shown at once, also from its sale", async () => {
  await openRestaurantOrder({ id: "sale-1", items: [{}, { restaurantOrderId: "o1" }] });
  expect(useNavigation.getState().activeTab).toBe("orders");
  expect(useRestaurantOperations.getState().focusRequest).toMatchObject({ orderId: "o1", refreshSettled: true });
  expect(refreshRestaurantOperations).not.toHaveBeenCalled();
});

test("another one is looked for, and whoever asked hears when it isn't there", async () => {
  let endReading = () => {};
  refreshRestaurantOperations.mockReturnValue(
    new Promise<void>((resolve) => {
      endReading = resolve;
    }),
  );
  const opening = openRestaurantOrder({ orderId: "o2" });
  expect(useRestaurantOperations.getState().focusRequest).toMatchObject({ orderId: "o2", refreshSettled: false });
  endReading();
  await opening;
  const { focusRequest } = useRestaurantOperations.getState();
  expect(focusRequest?.refreshSettled).toBe(true);
  if (focusRequest) onFocusUnavailable(focusRequest, { reason: "closed" });
  expect(useRestaurantOperations.getState().focusRequest).toBeNull();
  expect(useNotices.getState().notification?.msg).toMatch("ya está cerrado");
});

test("another profile finds nothing of what the one before it saw", () => {
  useSession.setState({ selectedProfile: { ...cook, id: "cashier" } });
  expect(useRestaurantOperations.getState().orders).toEqual([]);
});
