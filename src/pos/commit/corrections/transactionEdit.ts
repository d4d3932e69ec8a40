/*
 * Turns a changed cart into a changed cloud record, and any failure into a message for the
 * cashier. The edit chosen by transaction kind supplies the reading, preparing and wording, while
 * the code here gives the attempt its id, looks for that id in the log, sends, repeats and
 * reports. The id goes into the sale store before anything is sent, because charging the same cart
 * again has to find the same log entry. One progress object is passed along and written to on the
 * way, so the step reached is still known after an exception.
 */
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import { getBackendErrorReason } from "../../../core/backend/cloudErrors";
import { toFields } from "../../../core/rules/cloudValues";
import { fingerprintPayload } from "../../../core/rules/fingerprint";
import { firstText } from "../../../core/rules/text";
import { takesUnits } from "../../../goods/stock/inventoryDeltas";
import { createMutationMark } from "../../../local-first/outbox";
import { hasUnsentChange } from "../../../local-first/recordStamps";
import { CloudCopies } from "../../../local-first/sync/cloudCopies";
import { explainFinishedWork } from "../../../sales/customOrders/orderedGoods";
import { isSentWithGuide } from "../../../sales/records/orderEditGuards";
import { listTakenItems } from "../../sale/editedTransaction";
import type { EditedTransaction, PosSaleState, PosStores } from "../../sale/posSaleState";
import { readSaleInCommit, type SaleInCommit } from "../../sale/saleInCommit";
import { normalizeCartDraft } from "../../storage/cartDraft";
import { keepOnlineSale } from "../inCloud/onlineSaleCommit";
import type { RecordedSale } from "../inCloud/recordOnlineSale";
import { describeSaleProcessingError, isUnansweredError, UNANSWERED_SALE_MESSAGE } from "../inCloud/saleErrorMessages";
import { followUnansweredChange } from "../inCloud/unansweredChange";
import { recordPosSaleFailure } from "../saleFailure";
import { UNSENT_EDIT_MESSAGES } from "../saleRoute";
import { layawayEdit } from "./layawayEdit";
import { orderEdit } from "./orderEdit";
import { saleEdit } from "./saleEdit";
import { type EditAttempt, type EditedRecords, EditRefusal, type TransactionEdit } from "./transactionEditKind";

/**
 * With satisfies, each entry is checked while the three exact keys stay in the type, so looking up
 * a kind that has no entry here is a type error.
 */
const EDITS = { sale: saleEdit, order: orderEdit, layaway: layawayEdit } satisfies Record<string, TransactionEdit>;

/**
 * Changes the record that the cart was loaded from into what the cart holds now:
 *
 *   read the cloud's records ── the change is there: its answer got lost ──► done
 *          │        ▲
 *       prepare     └── changed by another device
 *          │        │
 *          └──────► send ──► keep on the device ──► done
 *
 * Undefined when it couldn't be: somebody was told why, and the cart stays as it is.
 */
export async function recordEdit(
  stores: PosStores,
  { sale, shell }: SaleInCommit,
  edited: EditedTransaction,
): Promise<RecordedSale | undefined> {
  const edit: TransactionEdit = EDITS[edited.transactionKind];
  // A change leaves the record on its day.
  const commit = readSaleInCommit(sale, { ...shell, settings: { ...shell.settings, backdatedSaleDate: "" } });
  // Mutable on purpose: applyEdit can end by throwing, and then a return value couldn't tell how
  // far it got. A change that is found to have arrived already leaves takesGoods false, so its
  // order isn't reported as sent again.
  const progress = { phase: "inventory-plan", takesGoods: false };
  try {
    const attempt = beginEdit(stores, sale, edited);
    const records = await applyEdit({ commit, edited, edit, attempt, progress });
    // A changed order brings no new work whose details could be entered.
    const notice = [edit.describe(records), explainFinishedWork(edited, toFields(records.order))].join(" ").trim();
    const order = edited.transactionKind === "sale" ? records.order : null;
    const isSentAgain = progress.takesGoods && isSentWithGuide({ ...records.order });
    return { notice, order, ...(isSentAgain && { sentAgain: records.order }) };
  } catch (error) {
    followUnansweredChange(shell.actions, error, "pos-edit-unanswered");
    shell.actions.showNotification(explainFailure(commit, edited, error, progress.phase), "error");
    return undefined;
  }
}

/** Begins a change. Charged again as it is, a cart asks for the same one; with anything else in it, for another. */
function beginEdit(stores: PosStores, state: PosSaleState, { transactionKind }: EditedTransaction): EditAttempt {
  // The identity has to stay out of the fingerprint, since it holds the fingerprint of the
  // previous attempt and would make the same cart look different. The time of saving and the cart
  // as loaded are left out too. So a second charge after a failure gives the same text and reuses
  // mark and start time, while one more unit gives another text and a new mark.
  const {
    identity: _identity,
    updatedAt: _savedAt,
    cartAsLoaded: _loaded,
    financeWalletId: account,
    ...content
  } = normalizeCartDraft(state);
  const change = fingerprintPayload({ ...content, account }, "edit");
  const isKnown = state.identity?.change === change;
  const { mark, startedAt } =
    isKnown && state.identity ? state.identity : { mark: createMutationMark(), startedAt: new Date().toISOString() };
  stores.sale.setState({ identity: { mark, orderNumber: "", startedAt, change } });
  return { id: `${transactionKind}-edit-${mark}`, startedAt };
}

interface RunningEdit {
  commit: SaleInCommit;
  edited: EditedTransaction;
  edit: TransactionEdit;
  attempt: EditAttempt;
  progress: { phase: string; takesGoods: boolean };
}

/**
 * Counts the first try as well: triesLeft goes 3, 2, 1, and a refusal at 1 is thrown.
 */
const MOST_TRIES = 3;

async function applyEdit(running: RunningEdit, triesLeft = MOST_TRIES): Promise<EditedRecords> {
  const { commit, edited, edit, attempt, progress } = running;
  const cloud = new CloudCopies(commit.shell.settings.shippingOwnerUid);
  const [stored, log] = await Promise.all([
    edit.read(commit, edited, cloud),
    cloud.get("authorization_logs", attempt.id),
  ]);
  const { transactionKind: transactionType } = edited;
  // An entry under this attempt's id means that the change was committed earlier. Preparing it
  // again would move the stock twice, so the stored records are just kept on the device, with an
  // empty plan and the stock marked as counted.
  if (log) {
    const payload = { ...stored, transactionType, itemsToSell: commit.itemsToSell, inventoryPlan: [] };
    await keepOnlineSale(commit, payload, { isStockCounted: true, action: "updated" });
    // The attempt may have used an approval.
    void commit.shell.actions.onRefreshRecords("authorization_logs");
    return stored;
  }
  // Comes after the look at the log, or else a change that has already arrived could be refused
  // because of what the device hasn't sent.
  refuseUnsentChanges(commit, edited, stored);
  const takenItems = listTakenItems(stored.sale ?? stored.order ?? {}, stored.layaway);
  // The commit is read anew with the goods that the cloud's record holds now, which may differ
  // from those it held when the cart was loaded.
  const changed = readSaleInCommit(commit.sale, commit.shell, takenItems);
  const { client, records, itemsToRestore, logs, ...moved } = await edit.prepare(changed, attempt, stored);
  progress.phase = edit.phase;
  try {
    await awaitCloudWrite(() => client.commit());
  } catch (error) {
    const isOutrun = getBackendErrorReason(error) === "record-changed";
    // Only an outrun change is repeated, and the repeat reads and prepares from the start under
    // the same attempt id. After a lost answer nobody knows here whether the change arrived, so
    // that error goes up and the next charge asks the log.
    if (isOutrun && edit.overwrites && triesLeft > 1) return applyEdit(running, triesLeft - 1);
    throw error;
  }
  progress.takesGoods = takesUnits(moved.inventoryPlan);
  const payload = { ...records, transactionType, ...moved };
  await keepOnlineSale(commit, payload, { itemsToRestore, action: "updated" });
  commit.shell.actions.onCloudRecordsWritten("authorization_logs", logs);
  return records;
}

/**
 * Refuses to change records while the cloud doesn't know what this device did to them, such as a payment that it took.
 */
function refuseUnsentChanges({ shell }: SaleInCommit, edited: EditedTransaction, stored: EditedRecords): void {
  const { allSales, orders, layaways } = shell.data;
  // Matched by id against the device's own rows. One unsent record among the sale, order and
  // layaway is enough to refuse the whole change.
  const isUnsent = [
    ...allSales.filter(({ id }) => id === stored.sale?.id),
    ...orders.filter(({ id }) => id === stored.order?.id),
    ...layaways.filter(({ id }) => id === stored.layaway?.id),
  ].some(hasUnsentChange);
  if (isUnsent) throw new EditRefusal(UNSENT_EDIT_MESSAGES[edited.transactionKind]);
}

function explainFailure(commit: SaleInCommit, edited: EditedTransaction, error: unknown, phase: string): string {
  // A refusal is an expected outcome with its own text, so it is neither printed to the console
  // nor recorded as a failure.
  if (error instanceof EditRefusal) return error.message;
  const { transactionKind } = edited;
  console.error(EDITS[transactionKind].failure, error);
  recordPosSaleFailure(commit, error, {
    phase,
    isEditingExistingSale: transactionKind === "sale",
    isEditingOrderOnly: transactionKind === "order",
  });
  // Has to come before the other messages: the fallback below says that no changes were applied,
  // which can't be promised while the answer is missing.
  if (isUnansweredError(error)) return UNANSWERED_SALE_MESSAGE;
  if (transactionKind !== "layaway") {
    return describeSaleProcessingError(error, phase, commit.shell.settings.restaurantMode);
  }
  const { quorviInventorySyncMessage, message } = toFields(error);
  return firstText(quorviInventorySyncMessage, message) || "No se pudo actualizar el fiado. No se aplicaron cambios.";
}
