import { createDecisions, type Decision } from "../../../admin/approvals/decisions";
import { readSubject } from "../../../admin/approvals/readSubject";
import { chooseSaleDate } from "../../../pos/cart/notes/saleDate";
import { requestSaleAdjustment } from "../../../pos/commit/adjustmentRequest";
import { createPosSaleStore } from "../../../pos/sale/posSaleState";
import { onCloudRecordDeleted, onCloudRecordsWritten } from "../../actions/cloudRecords";
import { readInTurn } from "../../loading/refreshCollections";
import { touchLocalSyncMarkers } from "../../services/localSyncMarkers";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { openTill } from "./counter";

/** What a cashier asks the administrators for, and what they answer, on any device. */

/** Asks to have a sale deleted. False where the request may not have arrived: it is sent again as the same one. */
export async function askToDelete(saleId: string, requestId: string): Promise<boolean> {
  const transaction = useCollections.getState().sales.find(({ id }) => id === saleId);
  if (!transaction) return false;
  const request = { id: requestId, transaction, requestedAction: "delete", observation: "Se equivocó" } as const;
  return requestSaleAdjustment({ sale: createPosSaleStore(), shell: openTill({}, "luis") }, request);
}

/** Asks to record the next sale under another day, or uses the yes to that. True once the sale will be recorded so. */
export async function chooseDate(date: string, requestId: string): Promise<boolean> {
  let isChosen = false;
  const shell = openTill({ onSetBackdatedSaleDate: () => (isChosen = true) }, "luis");
  await chooseSaleDate({ shell }, date, requestId);
  return isChosen;
}

/** What the device shows as waiting for an answer. */
export const listRequests = () =>
  useCollections.getState().authorization_logs.filter(({ status }) => status === "pending");

/** Gives what the administrator hears. */
export async function answerRequest(requestId: string, decision: Decision, administratorName: string): Promise<string> {
  const storeId = useSession.getState().activeStoreId;
  const request = listRequests().find(({ id }) => id === requestId);
  if (!request) return "it doesn't wait here";
  let notice = "";
  const { decideAuthorization } = createDecisions({
    storeId,
    administrator: { id: administratorName, name: administratorName },
    getActiveInventory: () => useCollections.getState().inventory,
    getRequests: () => useCollections.getState().authorization_logs,
    markDecided() {},
    onCloudRecordsWritten,
    onCloudRecordDeleted,
    onStockReturned() {
      void touchLocalSyncMarkers(["inventory"], { reason: "authorized-deletion" });
      void readInTurn("inventory", storeId);
    },
    onProfileSaved() {},
    notifyAuthorizationDecision() {},
    showNotification: (text) => (notice = text),
  });
  const shown = await readSubject(request).catch(() => undefined);
  await decideAuthorization(request, decision, { shown });
  await touchLocalSyncMarkers([]);
  return notice;
}
