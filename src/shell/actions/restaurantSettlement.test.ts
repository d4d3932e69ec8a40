/*
 * Drops a check at the till and expects the orders tab to open and the operations to be read once,
 * both through mocks.
 */
import { expect, test, vi } from "vitest";
import { onRestaurantSettlementDropped } from "./restaurantSettlement";

/**
 * vi.mock is lifted above the imports, so the mocks it uses have to be created there too.
 */
const { openTab, refreshRestaurantOperations } = vi.hoisted(() => ({
  openTab: vi.fn(),
  refreshRestaurantOperations: vi.fn(),
}));
vi.mock("./selectTab", () => ({ openTab }));
vi.mock("./restaurantOperations", () => ({ refreshRestaurantOperations }));

test("whoever comes back from the till without having charged a check sees what its table owes by now", async () => {
  onRestaurantSettlementDropped();
  expect(openTab).toHaveBeenCalledWith("orders");
  // The refresh follows a dynamic import, so it hasn't run yet when the call returns.
  await vi.waitFor(() => expect(refreshRestaurantOperations).toHaveBeenCalledOnce());
});
