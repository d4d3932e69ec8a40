import { findProductById } from "../../../goods/stock/findProduct";
import { assertInvoiceLineLimit } from "../../invoiceReader/draftLine";
import { assertNewInvoice } from "../../invoiceReader/fingerprint";
import type { InvoiceDraft } from "../../invoiceReader/invoiceDraft";
import { matchInvoiceLinesToInventory } from "../matchProducts";
import { cleanUpPrivateOriginal, keepPrivateOriginal } from "../originals/keepOriginal";
import type { InvoiceScan } from "../originals/privateOriginals";
import { runScannerStep } from "../runScannerStep";
import type { AppliedInvoice, InvoiceLineMapping } from "../scannerPanel";
import { getScannerRights } from "../scannerRights";
import { getCurrentSourceId, type InvoiceApplication, type InvoiceScanner } from "../scannerState";
import { getScanScope } from "../scanRequests";
import {
  buildInvoiceApplyRequest,
  canApplyInvoice,
  chooseFirstApplication,
  defaultInvoiceApplication,
  type InvoiceToApply,
} from "./applyInvoice";
import { listInvoiceProducts } from "./invoiceProducts";
import { notePackageUnits, recallPackages } from "./packagedLines";

/** Saves the file of a reviewed invoice and proposes a product for each of its lines. */
export async function confirmInvoiceReview(scanner: InvoiceScanner, confirmed: InvoiceDraft): Promise<void> {
  const { store, getShell } = scanner;
  const { draft, scan } = store.getState();
  if (!draft || !scan || !getShell().isOnline) return;
  await runScannerStep(scanner, "finalize", "No fue posible finalizar el escaneo", async () => {
    try {
      await finalizeInvoiceReview(scanner, confirmed, draft, scan);
    } catch (failure) {
      await cleanUpPrivateOriginal(scanner);
      throw failure;
    }
  });
}

async function finalizeInvoiceReview(
  scanner: InvoiceScanner,
  confirmed: InvoiceDraft,
  draft: InvoiceDraft,
  scan: InvoiceScan,
): Promise<void> {
  assertInvoiceLineLimit(confirmed.lines);
  if (confirmed.documentType === "credit-note" && confirmed.direction === "inbound") {
    throw new Error("Una nota crédito devuelve productos al proveedor. Cambia el movimiento a salida para continuar.");
  }
  // This is checked again, because the invoice's number may have been misread and corrected since.
  assertNewInvoice(confirmed, scanner.getShell().existingFingerprints);
  const { sourceId } = await keepPrivateOriginal(scanner, draft, scan);
  const reviewed = { ...confirmed, sourceId };
  const associations = await scanner.learned.load();
  const { actorProfile, restaurantMode, inventory } = scanner.getShell();
  const rights = getScannerRights(actorProfile, restaurantMode);
  const products = listInvoiceProducts(inventory, reviewed.direction);
  const matched = matchInvoiceLinesToInventory(reviewed, products, associations);
  const mappings = recallPackages(reviewed, matched, associations);
  const booked = reviewed.isOnCredit ? "credit" : "paid";
  scanner.store.setState({ reviewed, mappings });
  changeApplication(scanner, {
    mode: chooseFirstApplication(reviewed, rights),
    accounting: rights.bookFinances ? booked : "none",
    dueDate: reviewed.dueDate,
  });
}

export function changeApplication({ store }: InvoiceScanner, change: Partial<InvoiceApplication>): void {
  store.setState(({ application }) => ({ application: { ...application, ...change } }));
}

export function changeMapping({ store }: InvoiceScanner, index: number, change: Partial<InvoiceLineMapping>): void {
  store.setState(({ mappings }) => ({
    mappings: mappings.map((mapping, place) => (place === index ? { ...mapping, ...change } : mapping)),
  }));
}

export function answerPackageQuestion({ store }: InvoiceScanner, index: number, unitsPerPackage: string): void {
  store.setState(({ reviewed, mappings }) => ({
    mappings: notePackageUnits(reviewed?.lines ?? [], mappings, { index, unitsPerPackage }),
  }));
}

/**
 * Chooses another use for the invoice when the store has become a restaurant, which has no cart to prepare. Returns
 * true when a cart was to be prepared.
 */
export function leavePosApplication(scanner: InvoiceScanner): boolean {
  const { reviewed, application } = scanner.store.getState();
  const { actorProfile, restaurantMode } = scanner.getShell();
  if (!reviewed || !restaurantMode || application.mode !== "prepare_pos") return false;
  const { moveStock } = getScannerRights(actorProfile, restaurantMode);
  changeApplication(scanner, { mode: defaultInvoiceApplication(reviewed, moveStock) });
  return true;
}

export async function applyReviewedInvoice(scanner: InvoiceScanner): Promise<void> {
  const { store, getShell, learned } = scanner;
  if (leavePosApplication(scanner)) {
    const error =
      "Esta aplicación no está disponible en restaurante. Elige un movimiento de insumos o una conciliación operativa.";
    store.setState({ error });
    return;
  }
  const { reviewed, mappings, application, scan } = store.getState();
  const shell = getShell();
  if (!reviewed || !scan || !canApplyInvoice({ reviewed, mappings, application }, shell)) return;
  const invoice = { reviewed, mappings, application };
  const fallback = "No se aplico ningun cambio. Revisa las asociaciones e intenta de nuevo.";
  await runScannerStep(scanner, "apply", fallback, async () => {
    assertInvoiceLineLimit(reviewed.lines);
    const productIds = [...new Set(mappings.map(({ productId }) => productId))];
    const products = productIds.flatMap((id) => findProductById(shell.inventory, id) ?? []);
    await Promise.all(products.map(shell.onProductNeededInCloud));
    const request = buildInvoiceApplyRequest(invoice, scan, shell);
    const result = (await shell.backendClient.applyConfirmed<AppliedInvoice | null>(request)) ?? { ok: true };
    learned.expire();
    if (application.mode === "prepare_pos" && scanner.isOpen()) {
      await shell.onPreparePosDraft(buildPosDraft(invoice, result));
    }
    store.setState({ result });
    shell.onApplied(application.mode === "inbound" ? { ...result, received: [...mappings] } : result);
  });
}

/** Builds the cart. The cloud may have joined several lines of the invoice into one item. */
export function buildPosDraft({ reviewed, mappings }: InvoiceToApply, result: AppliedInvoice) {
  const cart = result.posDraft?.cart ?? [];
  if (cart.length === 0) return { draft: reviewed, mappings, result };
  const prepared = cart.map((item) => {
    const { sourceLineIds = [], productId, variantId = "" } = item;
    return { item, productId, variantId, id: sourceLineIds[0] ?? `${productId}-${variantId || "base"}` };
  });
  return {
    draft: {
      ...reviewed,
      lines: prepared.map(({ id, item: { name, quantity, invoiceUnitPrice, barcode = "" } }) => ({
        id,
        description: name,
        quantity,
        unitPrice: invoiceUnitPrice,
        barcode,
        sku: "",
      })),
    },
    mappings: prepared.map(({ id, productId, variantId }) => ({
      lineId: id,
      productId,
      variantId,
      createNewExplicit: false,
      associationConfirmed: true,
    })),
    result,
  };
}

/** Deletes the original of the invoice that is on the screen. */
export async function deleteCurrentInvoiceOriginal(scanner: InvoiceScanner): Promise<void> {
  const { store, getShell } = scanner;
  const shell = getShell();
  const sourceId = getCurrentSourceId(store.getState());
  const { manageOriginals } = getScannerRights(shell.actorProfile, shell.restaurantMode);
  if (!sourceId || !shell.isOnline || !manageOriginals) return;
  await runScannerStep(scanner, "delete-source", "No se pudo eliminar el original privado.", async () => {
    await shell.backendClient.deleteSource({ ...getScanScope(shell), sourceId });
    store.setState({ isOriginalDeleted: true });
  });
}
