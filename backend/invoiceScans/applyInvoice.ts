/*
 * Applies a confirmed invoice as a purchase, as goods going out, as a prepared cart or as a match
 * with an existing record. The request decides which rights are asked for; then a single step
 * looks for earlier uses of the scan and the invoice, carries out the chosen mode and saves the
 * answer on the scan. That saved answer is what later requests are compared with, so the work and
 * its record must stay in the same step.
 */
import { hasSameContent } from "../../src/core/rules/fingerprint";
import { isVoid } from "../../src/core/rules/orderState";
import { getInvoiceReference, isInvoiceKnown } from "../../src/suppliers/invoiceReader/fingerprint";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, SteppedFunction } from "../functionCall";
import { readText } from "../plainData";
import { accountant, inventoryEditor, invoiceScannerUser, orderManager, type Right } from "../rights/profileRights";
import type { Wanted } from "../rowFields";
import { keepProductKeys } from "../stock/productKeys";
import { dispatchGoods, findReconciledRecord, prepareCart } from "./outgoingInvoice";
import { learnProductMatch } from "./productMatches";
import { recordPurchasedInvoice } from "./purchasedInvoice";
import { type ApplicationLine, type InvoiceApplication, readApplication } from "./readApplication";
import {
  findLikelyScans,
  openScannerStore,
  requireScan,
  type ScanApplication,
  type ScannedInvoice,
  type ScannerStore,
  saveScan,
} from "./scannedInvoices";

/**
 * Carries out what somebody has confirmed for a reviewed invoice. It happens once for each scan, and once for each
 * invoice.
 */
export const applyInvoice: SteppedFunction = {
  async inSteps(request, step) {
    const application = readApplication(request);
    const open = (call: FunctionCall) => openScannerStore(request, call, listNeededRights(application));
    // Product keys are prepared in steps of their own, before the one that applies the invoice.
    // The store is opened first for its owner and again afterwards, so the last step works on
    // current data.
    if (application.mode === "inbound") await keepProductKeys(step, (await step(open)).ownerUid);
    return step((call) => applyOnce(open(call), application));
  },
};

function applyOnce(store: ScannerStore, application: InvoiceApplication): PlainRecord {
  const scan = requireScan(store, application.scanId);
  const earlier = findApplication(store, scan);
  // A request repeated with the same content, say after a lost connection, gets the saved answer
  // and moves nothing again.
  if (earlier && hasSameContent(earlier.invoice, application)) return earlier.answer;
  // Preparing a cart moves nothing, so the invoice can still be used for something else.
  if (earlier && earlier.invoice.mode !== "prepare_pos") {
    throw refuseRepeated("Esta factura ya se aplicó de otra manera. Revisa qué quedó registrado.");
  }
  // A cart may be prepared even for an invoice that is already recorded, since it moves no goods.
  if (application.mode !== "prepare_pos" && isRecorded(store, application, scan)) {
    throw refuseRepeated("Esta factura ya está registrada en la tienda. No se aplicó de nuevo.");
  }
  const { answer, lines, givenCodes } = carryOut(store, application, scan);
  // Matches are learned the first time. If a cart was prepared and the goods are then dispatched,
  // the second pass skips this, so the same confirmation isn't counted twice.
  if (!earlier) for (const line of lines) learnProductMatch(store, line, givenCodes?.get(line) ?? []);
  const applied = { ok: true, sourceId: scan.id, ...answer };
  // Replaces an earlier cart's application, so from now on the scan is held to this one.
  saveScan(store, { ...scan, application: { invoice: { ...application }, appliedAt: store.now, answer: applied } });
  return applied;
}

/**
 * A purchase that also touches the accounts asks for the accountant's right, and a match with an
 * order for the order manager's.
 */
function listNeededRights({ mode, accountingAction, reconcileTargetType }: InvoiceApplication): Right[] {
  switch (mode) {
    case "inbound":
      return accountingAction === "none" ? [inventoryEditor] : [inventoryEditor, accountant];
    case "inventory_only":
      return [inventoryEditor];
    case "prepare_pos":
      return [invoiceScannerUser];
    case "reconcile":
      return reconcileTargetType === "order" ? [invoiceScannerUser, orderManager] : [invoiceScannerUser];
  }
}

interface Outcome {
  answer: PlainRecord;
  /** The invoice's lines, with the products that were created for them. */
  lines: readonly ApplicationLine[];
  /**
   * Keyed by the line objects themselves, so `lines` must hold the same objects; a copied line
   * would find no codes.
   */
  givenCodes?: ReadonlyMap<ApplicationLine, string[]>;
}

function carryOut(store: ScannerStore, application: InvoiceApplication, scan: ScannedInvoice): Outcome {
  const { mode, lines } = application;
  if (mode === "inbound") return recordPurchasedInvoice(store, application, scan);
  // Checked before any goods move, so a refused invoice leaves the stock untouched.
  if (lines.some(({ createNewExplicit }) => createNewExplicit)) {
    const message = "Solo una factura de entrada crea productos. Elige los que salen.";
    throw new ServiceError("FAILED_PRECONDITION", message, { reason: "product-missing" });
  }
  switch (mode) {
    case "inventory_only":
      return { lines, answer: { dispatched: dispatchGoods(store, application) } };
    case "prepare_pos":
      return { lines, answer: { posDraft: prepareCart(store, application) } };
    case "reconcile":
      // Here the record is just looked up; the link to it is kept in the answer saved on the scan.
      return { lines, answer: { reconciledId: findReconciledRecord(store, application).id } };
  }
}

/**
 * Returns what was done with a scanned invoice. Once its purchase was taken back, that is nothing: to correct a purchase,
 * people record its invoice anew.
 */
function findApplication({ account }: ScannerStore, { application }: ScannedInvoice): ScanApplication | undefined {
  const purchaseId = readText(application?.answer ?? {}, "purchaseId");
  const purchase = purchaseId ? account.get("supplier_purchases", purchaseId) : undefined;
  // A purchase that can't be found doesn't count as taken back, so the application still stands.
  return purchase && isVoid(purchase) ? undefined : application;
}

/** Returns true when the store already has the invoice, even if it was read from its XML then and from a photo now. */
function isRecorded(
  store: ScannerStore,
  { invoice }: InvoiceApplication,
  { id, fingerprint }: ScannedInvoice,
): boolean {
  // Looks at purchases first, by reference and then by fingerprint, and after that at other scans,
  // because goods sent out or matched leave no purchase behind.
  const { account, storeId } = store;
  const isPurchased = (wanted: Wanted) =>
    account.find("supplier_purchases", { storeId, ...wanted }).some(([, purchase]) => !isVoid(purchase));
  const reference = getInvoiceReference(invoice);
  if (reference && isPurchased({ invoiceReference: reference })) return true;
  // Some purchases hold the fingerprint in capital letters.
  const fingerprints = [fingerprint, fingerprint.toUpperCase()];
  if (fingerprints.some((invoiceFingerprint) => isPurchased({ invoiceFingerprint }))) return true;
  const applied = findLikelyScans(store, { fingerprint, issueDate: invoice.issueDate }).flatMap((scan) => {
    const earlier = findApplication(store, scan)?.invoice;
    // Skips this scan, which `applyOnce` has already judged, and scans that were unused, undone or
    // only put in a cart.
    if (scan.id === id || !earlier || earlier.mode === "prepare_pos") return [];
    return [scan.fingerprint, getInvoiceReference(earlier.invoice)];
  });
  return isInvoiceKnown({ ...invoice, fingerprint }, applied);
}

/**
 * Both refusals share one reason, so a caller can recognize a repeated invoice without reading the
 * message.
 */
const refuseRepeated = (message: string) =>
  new ServiceError("ALREADY_EXISTS", message, { reason: "invoice-already-applied" });
