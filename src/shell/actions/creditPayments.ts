import type { StoreRow } from "../../core/rules/storeRow";
import { findOrderForLayaway } from "../../customers/credit/layawayLinks";
import { createLocalPayments } from "../../customers/credit/localPayments";
import type { Credit, CreditPaymentShell } from "../../customers/credit/paymentActions";
import { sendRestoredCredit } from "../../customers/credit/restoredCredit";
import { isMissingInCloud } from "../../local-first/recordStamps";
import { setConfirmDialog, showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getEffectiveProfile } from "../state/storeViews";
import { settleOutbox } from "../sync/outboxSync";
import { onCloudRecordsWritten } from "./cloudRecords";
import { beginLocalChange } from "./localChange";

export const { saveLocalLayawayPayment, saveLocalLayawayPaymentRemoval } = createLocalPayments({ beginLocalChange });

/** Without a network it waits here, and so does whoever wants to change it. */
export async function onCreditNeededInCloud(layaway: StoreRow): Promise<void> {
  if (!isMissingInCloud(layaway)) return;
  const { storeId, author } = beginLocalChange();
  await sendRestoredCredit(findCredit(layaway), storeId, author);
  await settleOutbox(storeId);
}

/** For whoever takes payments of store credit. */
export function getCreditPaymentShell(): CreditPaymentShell {
  const profile = getEffectiveProfile(useSession.getState(), useCollections.getState());
  return {
    receivedBy: profile?.name || "Admin",
    findCredit,
    canReachCloud,
    onCloudRecordsWritten,
    onSaveLocalLayawayPayment: saveLocalLayawayPayment,
    onSaveLocalLayawayPaymentRemoval: saveLocalLayawayPaymentRemoval,
    showNotification,
    setConfirmDialog,
  };
}

function findCredit(shown: StoreRow): Credit {
  const { layaways, orders } = useCollections.getState();
  const layaway = layaways.find(({ id }) => id === shown.id) ?? shown;
  return { layaway, relatedOrder: findOrderForLayaway(layaway, orders, layaway.storeId) };
}
