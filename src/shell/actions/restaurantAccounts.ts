import { createAccountActions, showAccount } from "../../restaurant/account/accountActions";
import { useNavigation } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useRestaurantOperations } from "../state/restaurant";
import { restaurantServices } from "./restaurantOperations";
import { handleAppTabSelect } from "./selectTab";

/** What the panel of a table's account does. */
export const accountActions = createAccountActions(useRestaurantOperations, {
  ...restaurantServices,
  settleAtTill(settlement) {
    handleAppTabSelect("pos");
    // Whoever may not work at the till has read so.
    if (useNavigation.getState().activeTab === "pos") useRequests.setState({ restaurantSettlement: settlement });
  },
});

export const showSettledAccount = (answer: Record<string, unknown>) => showAccount(useRestaurantOperations, answer);
