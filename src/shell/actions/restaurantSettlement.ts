import type { Fields } from "../../core/rules/cloudValues";
import { useRequests } from "../state/requests";
import { openTab } from "./selectTab";

/** The board shows the check as paid when somebody comes back there. The till doesn't carry the board's code. */
export function onRestaurantSettlementCompleted(answer: Fields): void {
  useRequests.setState({ restaurantSettlement: null });
  void import("./restaurantAccounts").then(({ showSettledAccount }) => showSettledAccount(answer));
}

export function onRestaurantSettlementDropped(): void {
  useRequests.setState({ restaurantSettlement: null });
  openTab("orders");
}
