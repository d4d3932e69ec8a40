import { createDecisions, type Decision } from "../../../admin/approvals/decisions";
import { readSubject } from "../../../admin/approvals/readSubject";
import { buildDiscountRequest, sendDiscountRequest } from "../../../pos/cart/discounts/sendDiscountRequest";
import { chooseSaleDate } from "../../../pos/cart/notes/saleDate";
import { requestSaleAdjustment } from "../../../pos/commit/corrections/adjustmentRequest";
import { createPosSaleStore } from "../../../pos/sale/posSaleState";
import { onCloudRecordDeleted, onCloudRecordsWritten, onCloudStockReturned } from "../../actions/cloudRecords";
import { touchLocalSyncMarkers } from "../../services/localSyncMarkers";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { openTill, type Person, ringUp, staff, type Unit } from "./counter";

/** What a cashier asks the administrators for, and what they answer, on any device. */

/** Asks to have a sale deleted. False where the request may not have arrived: it is sent again as the same one. */
export const askToDelete = (saleId: string, requestId: string, person: Person = "luis") =>
  askForChange("delete", saleId, requestId, person);

/** Asks to be let change a sale. */
export const askToEdit = (saleId: string, requestId: string, person: Person) =>
  askForChange("edit", saleId, requestId, person);

async function askForChange(
  requestedAction: "edit" | "delete",
  saleId: string,
  requestId: string,
  person: Person,
): Promise<boolean> {
  const transaction = useCollections.getState().sales.find(({ id }) => id === saleId);
  if (!transaction) return false;
  const request = { id: requestId, transaction, requestedAction, observation: "Se equivocó" };
  return requestSaleAdjustment({ sale: createPosSaleStore(), shell: openTill({}, staff[person]) }, request);
}

/** Asks to record the next sale under another day, or uses the yes to that. True once the sale will be recorded so. */
export async function chooseDate(date: string, requestId: string): Promise<boolean> {
  let isChosen = false;
  const shell = openTill({ onSetBackdatedSaleDate: () => (isChosen = true) }, staff.luis);
  await chooseSaleDate({ shell }, date, requestId);
  return isChosen;
}

/** What the device shows as waiting for an answer. */
export const listRequests = () =>
  useCollections.getState().authorization_logs.filter(({ status }) => status === "pending");

/** The cart for which a cashier wants a discount. It stays until the cloud has the request. */
let discountCart = createPosSaleStore();

/** Asks for it, or once more where the first request may not have arrived. Gives what the cashier hears. */
export async function askForDiscount(units: readonly Unit[], discountPercent: number): Promise<string> {
  let notice = "";
  const shell = openTill({ showNotification: (text) => (notice = text) }, staff.luis);
  if (discountCart.getState().cart.length === 0) {
    discountCart = createPosSaleStore({ discountPercent });
    ringUp(discountCart, units, useCollections.getState().inventory);
  }
  await sendDiscountRequest(
    { sale: discountCart, shell },
    buildDiscountRequest(discountCart.getState(), shell.getState()),
  );
  return notice;
}

/** Gives what the administrator hears. */
export async function answerDiscount(decision: Decision): Promise<string> {
  const request = useCollections.getState().discount_requests.find(({ status }) => status === "pending");
  if (!request) return "nobody asks for one here";
  return answer("alma", ({ decideDiscountRequest }) =>
    decideDiscountRequest(request, decision, request.requestedDiscount),
  );
}

/** Gives what the administrator hears. */
export async function answerRequest(requestId: string, decision: Decision, administratorName: string): Promise<string> {
  const request = listRequests().find(({ id }) => id === requestId);
  if (!request) return "it doesn't wait here";
  const shown = await readSubject(request).catch(() => undefined);
  return answer(administratorName, ({ decideAuthorization }) => decideAuthorization(request, decision, { shown }));
}

async function answer(
  administratorName: string,
  decide: (decisions: ReturnType<typeof createDecisions>) => Promise<boolean>,
): Promise<string> {
  const storeId = useSession.getState().activeStoreId;
  let notice = "";
  const decisions = createDecisions({
    storeId,
    administrator: { id: administratorName, name: administratorName },
    getActiveInventory: () => useCollections.getState().inventory,
    getRequests: () => useCollections.getState().authorization_logs,
    markDecided() {},
    onCloudRecordsWritten,
    onCloudRecordDeleted,
    onStockReturned: () => onCloudStockReturned(storeId),
    onProfileSaved() {},
    notifyAuthorizationDecision() {},
    showNotification: (text) => (notice = text),
  });
  await decide(decisions);
  await touchLocalSyncMarkers([]);
  return notice;
}
