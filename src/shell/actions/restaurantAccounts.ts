import type { Fields } from "../../core/rules/cloudValues";
import { createAccountActions, showAccount } from "../../restaurant/account/accountActions";
import { useRequests } from "../state/requests";
import { useRestaurantOperations } from "../state/restaurant";
import { restaurantServices } from "./restaurantOperations";
import { handleAppTabSelect } from "./selectTab";

/** What the panel of a table's account does. */
export const accountActions = createAccountActions(useRestaurantOperations, {
  ...restaurantServices,
  settleAtTill(settlement) {
    useRequests.setState({ restaurantSettlement: settlement });
    handleAppTabSelect("pos");
  },
});

/** The board shows it paid when somebody comes back there. */
export function onRestaurantSettlementCompleted(answer: Fields): void {
  showAccount(useRestaurantOperations, answer);
  useRequests.setState({ restaurantSettlement: null });
}

export function onRestaurantSettlementDropped(): void {
  useRequests.setState({ restaurantSettlement: null });
  handleAppTabSelect("orders");
}
