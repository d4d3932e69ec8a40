import { findDrawerFor, offerDrawers, type ReachableDrawer } from "../../../finance/drawer/reachableDrawers";
import { cashWallet } from "../../../finance/wallets/paymentWallets";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findProductById } from "../../../goods/stock/findProduct";
import type { InvoiceDraftLine } from "../../invoiceReader/draftLine";
import type { SupplierRecord } from "../../supplierRecord";
import type { InvoiceScan } from "../originals/privateOriginals";
import type { InvoiceLineMapping, InvoiceScannerPanelProps } from "../scannerPanel";
import { getScannerRights, type ScannerRights } from "../scannerRights";
import type { InvoiceApplication, ReviewedInvoice } from "../scannerState";
import { type ApplicationMode, getScanScope, type InvoiceApplyLine, type InvoiceApplyRequest } from "../scanRequests";
import { listUnitCosts } from "../unitCosts";
import { findOpenQuestion, hasCode, type OpenQuestion } from "./lineAssociation";
import { mayNamePackages, readPackageUnits, unpackLine } from "./packagedLines";

/** A reviewed invoice, and what should be done with it. */
export interface InvoiceToApply {
  reviewed: ReviewedInvoice;
  /** The product of each line, in the order of the lines. */
  mappings: readonly InvoiceLineMapping[];
  application: InvoiceApplication;
}

type Movement = Pick<ReviewedInvoice, "direction" | "lowersPrice">;

/** Lists what can be done with an invoice, whoever does it. Restaurants have no cart to prepare. */
export function listApplications({ direction, lowersPrice }: Movement, restaurantMode: boolean): ApplicationMode[] {
  if (direction === "inbound") return ["inbound"];
  if (lowersPrice) return ["reconcile"];
  return restaurantMode ? ["inventory_only", "reconcile"] : ["inventory_only", "prepare_pos", "reconcile"];
}

/** Returns the use of an invoice when the chosen one isn't available. */
export function defaultInvoiceApplication(
  { direction, lowersPrice }: Movement,
  mayMoveStock: boolean,
): ApplicationMode {
  if (direction === "inbound") return "inbound";
  return mayMoveStock && !lowersPrice ? "inventory_only" : "reconcile";
}

/** Returns the use that is preselected for an invoice that was just confirmed. */
export function chooseFirstApplication(invoice: Movement, rights: ScannerRights): ApplicationMode {
  const mode = defaultInvoiceApplication(invoice, rights.moveStock);
  return mode === "reconcile" && rights.prepareCart && !invoice.lowersPrice ? "prepare_pos" : mode;
}

export function mayUseApplication(
  { mode, reconcileTargetType }: Pick<InvoiceApplication, "mode" | "reconcileTargetType">,
  rights: ScannerRights,
): boolean {
  if (mode === "prepare_pos") return rights.prepareCart;
  if (mode !== "reconcile") return rights.moveStock;
  return reconcileTargetType === "order" ? rights.reconcileOrder : rights.reconcileSale;
}

export function canApplyInvoice(
  invoice: InvoiceToApply,
  { inventory, suppliers, actorProfile, restaurantMode, isOnline }: InvoiceScannerPanelProps,
): boolean {
  const rights = getScannerRights(actorProfile, restaurantMode);
  return (
    isOnline &&
    mayUseApplication(invoice.application, rights) &&
    mayBookInvoice(invoice, rights) &&
    invoice.reviewed.lines.length > 0 &&
    !findOpenPoint(invoice, inventory) &&
    !isSupplierOnItsWay(invoice, suppliers)
  );
}

/**
 * Returns true while the supplier hasn't reached the cloud yet. The cloud records the purchase, and can't do so for a
 * supplier that it doesn't know.
 */
export function isSupplierOnItsWay(
  { reviewed, application }: InvoiceToApply,
  suppliers: readonly SupplierRecord[],
): boolean {
  const supplier = suppliers.find(({ id }) => id === application.supplierId);
  return reviewed.direction === "inbound" && supplier?.localFirst?.status === "pending";
}

/**
 * Returns true when the profile may record the invoice's payment or debt. Only pesos can be recorded, and only by
 * people who see the store's finances.
 */
function mayBookInvoice({ reviewed, application }: InvoiceToApply, rights: ScannerRights): boolean {
  const { direction, currency } = reviewed;
  return direction === "outbound" || (currency === "COP" && (application.accounting === "none" || rights.bookFinances));
}

export type ApplicationField = "supplierId" | "dueDate" | "reconcileTargetId";

function findMissingField({ reviewed, application }: InvoiceToApply): ApplicationField | undefined {
  const { mode, supplierId, accounting, dueDate, reconcileTargetId } = application;
  if (mode === "reconcile") return reconcileTargetId.trim() ? undefined : "reconcileTargetId";
  if (reviewed.direction === "outbound") return undefined;
  if (!supplierId) return "supplierId";
  return accounting === "credit" && !dueDate ? "dueDate" : undefined;
}

/** Finds the first question that is still open, about a line or about the whole invoice. */
export function findOpenPoint(
  invoice: InvoiceToApply,
  inventory: readonly InventoryProduct[],
): { index: number; question: OpenQuestion } | { field: ApplicationField } | undefined {
  const { reviewed, mappings } = invoice;
  const { lines, direction } = reviewed;
  for (const [index, line] of lines.entries()) {
    const mapping = mappings[index];
    const product = findProductById(inventory, mapping?.productId);
    const question = mapping ? findOpenQuestion(line, mapping, product, direction) : "product";
    if (question) return { index, question };
  }
  const field = findMissingField(invoice);
  return field && { field };
}

/** The drawers that can have paid it. */
export const listPayingDrawers = ({ totals }: ReviewedInvoice, drawers: readonly ReachableDrawer[]) =>
  offerDrawers(drawers, { money: "leaves", amount: totals.total ?? 0 });

/** The turn whose drawer pays the invoice; empty for none. */
export const findPayingDrawer = (
  { reviewed, application }: Pick<InvoiceToApply, "reviewed" | "application">,
  drawers: readonly ReachableDrawer[],
): string =>
  application.accounting === "paid" && application.walletId === cashWallet.id
    ? findDrawerFor(listPayingDrawers(reviewed, drawers), {
        amount: reviewed.totals.total ?? 0,
        chosen: application.shiftId,
      })
    : "";

export function buildInvoiceApplyRequest(
  { reviewed, mappings, application }: InvoiceToApply,
  { scanId }: InvoiceScan,
  shell: InvoiceScannerPanelProps,
): InvoiceApplyRequest {
  const { direction, documentType, documentNumber, issueDate, currency, cufe, issuer } = reviewed;
  const { mode, supplierId, accounting, dueDate, walletId, reconcileTargetType, reconcileTargetId } = application;
  const unpack = (line: InvoiceApplyLine, index: number) => {
    const mapping = mappings[index];
    return mapping && mayNamePackages(reviewed) ? unpackLine(line, readPackageUnits(mapping)) : line;
  };
  const lines = listApplyLines(reviewed, mappings).map(unpack);
  return {
    ...getScanScope(shell),
    confirmed: true,
    scanId,
    direction,
    mode,
    lines,
    totals: completeTotals(reviewed.totals, lines),
    invoice: { documentType, documentNumber, issueDate, currency, cufe, issuer },
    supplierId,
    supplierNameSnapshot: shell.suppliers.find(({ id }) => id === supplierId)?.name ?? "",
    accountingAction: direction === "inbound" ? ACCOUNTING_ACTIONS[accounting] : "none",
    purchaseDate: issueDate,
    dueDate: accounting === "credit" ? dueDate : "",
    walletId,
    shiftId: direction === "inbound" ? findPayingDrawer({ reviewed, application }, shell.drawers) : "",
    reconcileTargetType,
    reconcileTargetId,
  };
}

const ACCOUNTING_ACTIONS = { paid: "finance", credit: "payable", none: "none" } as const;

/** Calculates what one of the invoice's units costs in each line, whatever it brings. */
export function listLineCosts({ reviewed, mappings }: Omit<InvoiceToApply, "application">): number[] {
  const lines = listApplyLines(reviewed, mappings);
  return listUnitCosts({ lines, totals: completeTotals(reviewed.totals, lines) });
}

/** Returns the lines as the invoice counts them. */
const listApplyLines = ({ lines }: ReviewedInvoice, mappings: readonly InvoiceLineMapping[]): InvoiceApplyLine[] =>
  lines.flatMap((line, index) => {
    const mapping = mappings[index];
    return mapping ? [buildApplyLine(line, mapping)] : [];
  });

function buildApplyLine(line: InvoiceDraftLine, mapping: InvoiceLineMapping): InvoiceApplyLine {
  const { lineId, productId, variantId, componentId, createNewExplicit, matchType } = mapping;
  const { associationConfirmed, codesConfirmed } = mapping;
  const { description, sku, barcode, discount, tax } = line;
  const quantity = line.quantity ?? 0;
  const unitCost = line.unitPrice ?? 0;
  return {
    lineId,
    productId,
    variantId,
    componentId,
    createNewExplicit,
    matchType,
    associationConfirmed,
    variantConfirmed: associationConfirmed && (variantId !== "" || componentId !== ""),
    applyCodesExplicit: codesConfirmed && hasCode(line),
    codesConfirmed,
    productName: description,
    sku,
    barcode,
    quantity,
    unitCost,
    unitPrice: unitCost,
    discount,
    taxAmount: tax,
    lineTotal: line.lineTotal ?? quantity * unitCost - discount,
  };
}

/** Computes the totals that the invoice doesn't name from its lines. */
function completeTotals(totals: ReviewedInvoice["totals"], lines: readonly InvoiceApplyLine[]) {
  const { discount, tax, charges } = totals;
  const sum = lines.reduce((total, { lineTotal }) => total + lineTotal, 0);
  return { subtotal: totals.subtotal ?? sum, discount, tax, total: totals.total ?? sum - discount + tax + charges };
}
