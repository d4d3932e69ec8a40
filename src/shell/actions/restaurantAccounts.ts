/*
 * Builds the actions for a table's account from the shared restaurant services, adding who may
 * waive, which account takes transfers and how a check is handed to the till. Paying, reversing,
 * waiving and cancelling a waiver are wrapped so that the shift is read again once they succeed. A
 * check settled at the till comes in through showSettledAccount and ends in the same reading.
 */
import { createAccountActions, showAccount } from "../../restaurant/account/accountActions";
import type { AccountActions } from "../../restaurant/account/accountActionTypes";
import { getWaiverLimit } from "../../restaurant/account/discountLimit";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useRestaurantOperations } from "../state/restaurant";
import { useSession } from "../state/session";
import { getActiveStore, getEffectiveProfile } from "../state/storeViews";
import { readTransferAccount } from "./creditPayments";
import { refreshKnownShift } from "./restaurantFigures";
import { restaurantServices } from "./restaurantOperations";
import { openTab } from "./selectTab";

const actions = createAccountActions(useRestaurantOperations, {
  ...restaurantServices,
  mayWaive() {
    const [session, collections] = [useSession.getState(), useCollections.getState()];
    const profile = getEffectiveProfile(session, collections);
    // Without a profile nobody may waive, and a limit of 0 means no as well. A missing store is
    // passed as an empty one.
    return profile !== null && getWaiverLimit(getActiveStore(session, collections) ?? {}, profile) > 0;
  },
  getTransferAccountId: () => readTransferAccount().id,
  settleAtTill(settlement) {
    // The notice says that the check is at the till, so it is left out when the tab didn't open.
    if (!openTab("pos", { restaurantSettlement: settlement })) return;
    showNotification("Cuenta cargada en caja. Revisa y pulsa Liquidar cuenta para conciliarla.");
  },
});

/** Actions for a table's account. The drawer's figures follow them. */
export const accountActions: AccountActions = {
  ...actions,
  // These stand after the spread, which lets them replace the plain versions.
  onAccountPay: (order, payment) => followMoney(actions.onAccountPay(order, payment)),
  onAccountReverse: (order, reversal) => followMoney(actions.onAccountReverse(order, reversal)),
  onAccountWaive: (order, waiver) => followMoney(actions.onAccountWaive(order, waiver)),
  onAccountCancelWaiver: (order, checkId) => followMoney(actions.onAccountCancelWaiver(order, checkId)),
};

/**
 * Hands the answer on unchanged. After false or a rejection the shift isn't read. The reading
 * isn't awaited, so the caller doesn't wait for the figures.
 */
async function followMoney(change: Promise<boolean>): Promise<boolean> {
  const isDone = await change;
  if (isDone) refreshKnownShift();
  return isDone;
}

/**
 * The payment is already done here, so there is no answer to wait for before the shift is read.
 */
export function showSettledAccount(answer: Record<string, unknown>): void {
  showAccount(useRestaurantOperations, answer);
  refreshKnownShift();
}
