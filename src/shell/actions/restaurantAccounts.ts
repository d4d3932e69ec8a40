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

export const showSettledAccount = (answer: Record<string, unknown>) => showAccount(useRestaurantOperations, answer);
