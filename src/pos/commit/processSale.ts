/*
 * Takes a cart from the press of the charge button to a recorded sale and an empty till. One call
 * at a time gets in; it freezes the state of sale and shell into a commit, runs the checks on it,
 * and records it by one of three ways: as an edit, through the cloud first, or on the device. Only
 * a recorded sale goes on to the receipt, the clearing of the cart and the notices. The steps
 * after the checks work from the commit, as the live stores may change during the waits. Errors
 * thrown on the way end in one place, which picks the words for the cashier.
 */
import { CASH_ON_DELIVERY_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { setBusyIndicator } from "../../core/runtime/busyIndicator";
import { PageLeft } from "../../core/runtime/leftPage";
import { isNetworkError } from "../../core/runtime/networkErrors";
import { getCustomOrderFollowUp } from "../afterSale/customOrder/customOrderFollowUp";
import { runPosFollowUpStep } from "../afterSale/postSaleSteps";
import { showReceiptAfterCommit } from "../afterSale/receiptAfterSale";
import { clearPosCart } from "../cart/clearPosCart";
import { describeRefusedArticles } from "../cart/refusedArticles";
import { describeCashChange, getCashChange } from "../payment/cashChange";
import { isEditingStoreCredit } from "../sale/editedTransaction";
import type { PosStores } from "../sale/posSaleState";
import { readSaleInCommit, type SaleInCommit } from "../sale/saleInCommit";
import { forgetSavedCart } from "../savedCarts/knownSavedCarts";
import { describeWaitingGuide, offerPostSaleGuide } from "../shipping/postSaleGuide";
import { findCreditProblem } from "./creditTerms";
import type { RecordedSale } from "./inCloud/recordOnlineSale";
import { UNANSWERED_SALE_MESSAGE } from "./inCloud/saleErrorMessages";
import { listReservedItems } from "./loadedCatalogOrder";
import { StockShortage } from "./onDevice/deviceStock";
import { getSoldRecord } from "./onDevice/findSoldCart";
import { LIMIT_MESSAGE, RESTART_MESSAGE } from "./onDevice/localSaleCommit";
import { waitForSoldCart } from "./onDevice/soldCart";
import { describeStoredSale } from "./onDevice/storedSaleMessage";
import { storeSale } from "./onDevice/storeSale";
import { findSaleProblem, getCollectionWarning, type SaleProblem } from "./saleChecks";
import { recordPosSaleFailure } from "./saleFailure";
import { findOfflineProblem, goesToCloudFirst } from "./saleRoute";
import { getSoldSavedCartId } from "./soldSavedCart";

/**
 * Charges the cart. It is on the device before anybody is told so, with or without a network; the cloud follows, or was
 * asked first where it has to agree. Pressed again meanwhile it does nothing, and after a failure it tries the same sale
 * again.
 */
export async function processSale(stores: PosStores): Promise<void> {
  const { sale, shell } = stores;
  // The cart is remembered as the array it was at the press, for the comparison after the wait.
  const { isProcessing, cart } = sale.getState();
  if (isProcessing) return;
  // Set with no await since the check above, so two presses in a row can't both pass.
  sale.setState({ isProcessing: true });
  try {
    // Lets the record of an earlier sale of this cart settle first. The wait gives the cart time
    // to change, and a changed cart is a new array, so the comparison then ends the call without
    // charging.
    await waitForSoldCart();
    // Something that was just added and that nobody has seen yet isn't charged.
    if (sale.getState().cart === cart) await chargeCart(stores);
  } catch (error) {
    // Reads both stores again, so the failure is reported with the state in which it happened.
    reportFailure({ sale: sale.getState(), shell: shell.getState() }, error);
  } finally {
    // Runs on refusals and failures as well; otherwise the button would stay dead after the first
    // of them.
    sale.setState({ isProcessing: false });
  }
}

async function chargeCart(stores: PosStores): Promise<void> {
  const { sale, shell } = stores;
  const { cart, editingLayaway } = sale.getState();
  // An empty cart ends here without a word. An edit of store credit goes on, so that the cashier
  // is told that one product has to stay.
  if (!cart.length && !isEditingStoreCredit({ editingLayaway })) return;
  // Both states are taken in one go, so cart, prices and settings belong to the same moment.
  const charged = { sale: sale.getState(), shell: shell.getState() };
  const commit = readSaleInCommit(charged.sale, charged.shell, listReservedItems(charged));
  const { showNotification } = commit.shell.actions;

  // The first problem found wins and the later checks don't run, so the cashier sees one message
  // at a time.
  const problem = findSaleProblem(commit) ?? findOfflineProblem(commit) ?? findStoreProblem(commit);
  if (problem) {
    // A problem may bring a dialog, a message or both. With an empty message the dialog opens
    // without a notice, as when a discount needs approval.
    if (problem.opens) sale.setState({ dialog: problem.opens });
    if (problem.message) showNotification(problem.message, "error");
    return;
  }
  // Only a warning: the sale goes on.
  const warning = getCollectionWarning(commit);
  if (warning) showNotification(warning, "warning");

  // Worked out once, so that the indicator is switched off with the same label it was switched on
  // with.
  const busyLabel = getBusyLabel(commit);
  setBusyIndicator(true, busyLabel);
  try {
    const recorded = await recordSale(stores, commit);
    // Without a result nothing was recorded by this call, so the cart isn't cleared and no receipt
    // is shown.
    if (recorded) await finishSale(stores, commit, recorded);
  } finally {
    setBusyIndicator(false, busyLabel);
  }
}

/** Most sales never need the way through the cloud: its code is loaded for those that do. */
async function recordSale(stores: PosStores, commit: SaleInCommit): Promise<RecordedSale | undefined> {
  // Edits are sorted out first, whatever the route of a new sale would be.
  const { editingLayaway: edited } = commit.sale;
  if (edited) {
    const { recordEdit } = await import("./corrections/transactionEdit");
    return recordEdit(stores, commit, edited);
  }
  if (goesToCloudFirst(commit)) {
    const { recordOnlineSale } = await import("./inCloud/recordOnlineSale");
    return recordOnlineSale(stores, commit);
  }
  const stored = await storeSale(stores, commit);
  if (!stored) return undefined;
  const { orderNumber } = getSoldRecord(stored);
  // Settings are read after storing, so the notice fits the connection as it is then.
  const notice = describeStoredSale(stored, orderNumber, stores.shell.getState().settings);
  return { orderNumber, notice, order: stored.order };
}

async function finishSale(
  stores: PosStores,
  commit: SaleInCommit,
  { orderNumber, notice, order, sentAgain = null }: RecordedSale,
): Promise<void> {
  const { sale, shell } = stores;
  // Comes before the cart is cleared. Without an order number there is no receipt to show.
  if (orderNumber) await runPosFollowUpStep("receipt", () => showReceiptAfterCommit(stores, orderNumber));
  // The id comes from the commit, so it is that of the cart that was sold.
  forgetSavedCart(stores, getSoldSavedCartId(commit));
  clearPosCart(stores);
  sale.setState({
    savedCartName: "",
    // A search that was opened meanwhile is for the next customer.
    isProductSearchOpen: !commit.sale.isProductSearchOpen && sale.getState().isProductSearchOpen,
    customOrderFollowUp: getCustomOrderFollowUp(order),
    secondParcel: sentAgain,
  });
  const { actions, settings } = shell.getState();
  // Uses the cash noted in the commit, because the till has been cleared by now. 50.000 received
  // for 20.000 puts a change of 30.000 before the notice.
  const change = describeCashChange(getCashChange(commit.sale.cashReceived, commit.totals.cashDue));
  const text = change + notice + describeWaitingGuide(stores, order);
  const refused = describeRefusedArticles(commit.sale);
  // The replacement makes the text end in a full stop without doubling one: "Venta 1" becomes
  // "Venta 1." and "Sincronizando..." stays as it is.
  if (refused) actions.showNotification(`${text.replace(/\.?$/, ".")} ${refused}`, "warning");
  else actions.showNotification(text);
  const { selectedCustomer } = commit.sale;
  // Other devices show the sale, and may not know a customer whom a backup has brought back here.
  const sendCustomer = selectedCustomer && (() => actions.onRecordNeededInCloud("customers", selectedCustomer));
  // Not waited for, so sending the customer doesn't hold up the till.
  void runPosFollowUpStep("customer", sendCustomer);
  // Waited for, which keeps the busy indicator on until the guide was offered. It needs an order
  // and a network.
  if (order && settings.isOnline) await runPosFollowUpStep("shipping-guide", () => offerPostSaleGuide(stores, order));
}

/**
 * The kind of an edited record decides first. After that the route matters: the same credit sale
 * reads "Guardando fiado localmente..." on the device and "Creando fiado..." when the cloud is
 * asked first.
 */
function getBusyLabel(commit: SaleInCommit): string {
  const editedKind = commit.sale.editingLayaway?.transactionKind;
  if (editedKind === "order") return "Actualizando pedido...";
  if (editedKind === "layaway") return "Actualizando fiado...";
  if (!goesToCloudFirst(commit)) return isCredit(commit) ? "Guardando fiado localmente..." : "Guardando localmente...";
  if (isCredit(commit)) return "Creando fiado...";
  return commit.sale.paymentMethod === CASH_ON_DELIVERY_METHOD ? "Guardando pedido..." : "Procesando venta...";
}

const isCredit = ({ sale }: Pick<SaleInCommit, "sale">) => sale.paymentMethod === STORE_CREDIT_METHOD;

/** Looks for problems in the shop's own records. Whether there is enough stock is found out by the commit. */
function findStoreProblem(commit: SaleInCommit): SaleProblem | undefined {
  // An edit is checked only for an empty cart here; the credit terms are looked at for new credit
  // sales.
  if (commit.sale.editingLayaway) return findEmptyEdit(commit);
  return isCredit(commit) ? findCreditProblem(commit) : undefined;
}

const findEmptyEdit = ({ sale }: SaleInCommit): SaleProblem | undefined =>
  sale.cart.length > 0 ? undefined : { message: "El pedido debe conservar al menos un producto." };

function reportFailure(failed: Pick<SaleInCommit, "sale" | "shell">, error: unknown): void {
  const { showNotification } = failed.shell.actions;
  // Its message already names the article, so it is shown as it is. Like the two cases below it
  // isn't logged or recorded as a failure.
  if (error instanceof StockShortage) {
    showNotification(error.message, "error");
    return;
  }
  if (isNetworkError(error)) {
    // The code of the way through the cloud didn't load, and nothing was sent. The device needs no network.
    showNotification(UNANSWERED_SALE_MESSAGE, "error");
    return;
  }
  if (error instanceof PageLeft) {
    showNotification("No alcanzó a guardarse. Tu carrito sigue ahí.", "error");
    return;
  }
  const [what, action] = isCredit(failed) ? ["fiado", "guardar el fiado"] : ["venta", "guardar"];
  console.error(`No se pudo guardar ${what} offline:`, error);
  recordPosSaleFailure(failed, error);
  // A passed time limit is known only by its message text, so LIMIT_MESSAGE has to be the very
  // text that was thrown.
  const isLate = error instanceof Error && error.message === LIMIT_MESSAGE;
  showNotification(
    isLate
      ? RESTART_MESSAGE
      : `No se pudo ${action} localmente. Revisa el almacenamiento del dispositivo e intenta de nuevo.`,
    "error",
  );
}
