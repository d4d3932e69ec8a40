import type { Fields } from "../../core/rules/cloudValues";
import { useRequests } from "../state/requests";
import { openTab } from "./selectTab";

/** The board shows the check as paid when somebody comes back there. The till doesn't carry the board's code. */
export function onRestaurantSettlementCompleted(answer: Fields): void {
  useRequests.setState({ restaurantSettlement: null });
  void import("./restaurantAccounts").then(({ showSettledAccount }) => showSettledAccount(answer));
}

/** The check may have changed since it was handed to the till, which then refuses it. The board shows what is owed now. */
export function onRestaurantSettlementDropped(): void {
  useRequests.setState({ restaurantSettlement: null });
  openTab("orders");
  void import("./restaurantOperations").then(({ refreshRestaurantOperations }) => refreshRestaurantOperations());
}
