import type { StoreRow } from "../../core/rules/storeRow";
import { findOrderForLayaway } from "../../customers/credit/layawayLinks";
import { createLocalPayments } from "../../customers/credit/localPayments";
import type { Credit, CreditPaymentShell } from "../../customers/credit/paymentActions";
import { setConfirmDialog, showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { readCashier } from "../state/currentCashier";
import { onCloudRecordsWritten } from "./cloudRecords";
import { beginLocalChange } from "./localChange";

export const { saveLocalLayawayPayment, saveLocalLayawayPaymentRemoval } = createLocalPayments({ beginLocalChange });

/** What the payments of store credit need of the application. */
export function getCreditPaymentShell(): CreditPaymentShell {
  const { selectedProfile, shiftId } = readCashier();
  return {
    receivedBy: selectedProfile?.name || "Admin",
    shiftId,
    findCredit,
    canReachCloud,
    onCloudRecordsWritten,
    onSaveLocalLayawayPayment: saveLocalLayawayPayment,
    onSaveLocalLayawayPaymentRemoval: saveLocalLayawayPaymentRemoval,
    showNotification,
    setConfirmDialog,
  };
}

export function findCredit(shown: StoreRow): Credit {
  const { layaways, orders } = useCollections.getState();
  const layaway = layaways.find(({ id }) => id === shown.id) ?? shown;
  return { layaway, relatedOrder: findOrderForLayaway(layaway, orders, layaway.storeId) };
}
