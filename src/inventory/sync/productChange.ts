import { hasSameContent } from "../../core/rules/fingerprint";
import type { InventoryProduct, ProductPatch, StockLot } from "../../goods/model/productRecord";
import { isEditWithStockReceipt, rebaseEditWithStockReceipt } from "./editWithStockReceipt";
import { isPlainStockIncreasePatch, rebasePlainStockIncrease } from "./plainStockIncrease";
import { rebaseInventoryProductPatch } from "./productRebase";
import {
  isStockLotDeletionPatch,
  isStockLotEditPatch,
  rebaseStockLotDeletion,
  rebaseStockLotEdit,
} from "./stockLotReplay";
import { applyStockReceipt, findAppendedStockLot } from "./stockReceipt";

interface ChangeOrigin {
  /** The product after the change, with the lots that the change adds. */
  product: InventoryProduct;
  /** When the change was made. */
  createdAt: string;
  /** The beginning of the ids of new lots. It ensures that a lot exists once, even if the change is applied twice. */
  lotIdPrefix: string;
}

export interface ProductCreation extends ChangeOrigin {
  mode: "create";
  /**
   * True for a product that was restored on this device. If another device has sent it before, the cloud's version
   * stays.
   */
  isRestored?: boolean;
}

export interface ProductEdit extends ChangeOrigin {
  mode: "edit";
  /** The product as somebody saw it when the edit began. */
  baseline: InventoryProduct;
  patch: ProductPatch;
}

/** A change that the device keeps until the cloud has it. */
export type ProductChange = ProductCreation | ProductEdit;

/** Builds an edit that sets a few fields, and adds no units. */
export function buildFieldEdit(product: InventoryProduct, patch: ProductPatch & { updatedAt: string }): ProductEdit {
  const edited = { ...product, ...patch };
  return { mode: "edit", product: edited, baseline: product, patch, createdAt: patch.updatedAt, lotIdPrefix: "" };
}

/**
 * Returns what an edit sets on a product that others may have sold or changed since. Units that came in or went out are
 * added or subtracted, and other fields are set. Throws if the product has changed too much for the edit.
 */
export function rebaseProductEdit(current: InventoryProduct, edit: ProductEdit): ProductPatch {
  return rebaseStockCommand(current, edit) ?? rebaseFieldEdit(current, edit);
}

/** Returns whether stock was received, corrected or deleted by itself, outside of the product's editor. */
export function isStockCommand({ patch, lotIdPrefix }: ProductEdit): boolean {
  return Boolean(patch.stockAuditRevision) && lotIdPrefix === `stock-${patch.stockAuditRevision}`;
}

/** Returns undefined for an edit that sets fields. */
export function rebaseStockCommand(current: InventoryProduct, edit: ProductEdit): ProductPatch | undefined {
  const { baseline, patch } = edit;
  if (!isStockCommand(edit)) return undefined;
  if (findAppendedStockLot(baseline, patch)) return applyStockReceipt(current, baseline, patch);
  if (isStockLotDeletionPatch(baseline, patch)) return rebaseStockLotDeletion(current, baseline, patch);
  if (isStockLotEditPatch(baseline, patch)) return rebaseStockLotEdit(current, baseline, patch);
  if (isPlainStockIncreasePatch(baseline, patch)) return rebasePlainStockIncrease(current, baseline, patch);
  return undefined;
}

export function rebaseFieldEdit(current: InventoryProduct, edit: ProductEdit): ProductPatch {
  const { baseline, patch, product } = edit;
  return isEditWithStockReceipt(baseline, patch, product)
    ? rebaseEditWithStockReceipt(current, baseline, patch, product)
    : rebaseInventoryProductPatch(current, baseline, patch, edit);
}

/** Returns whether the units of an edit are already there. Then the whole edit has been applied. */
export function hasReceivedStockLot({ stockLots = [] }: InventoryProduct, edit: ProductEdit): boolean {
  const { baseline, patch, product } = edit;
  const bringsUnits = isStockCommand(edit) || isEditWithStockReceipt(baseline, patch, product);
  const received = bringsUnits ? findAppendedStockLot(baseline, isStockCommand(edit) ? patch : product) : undefined;
  const describe = ({ id, quantity, createdAt }: StockLot) => [id, quantity, createdAt];
  return received !== undefined && stockLots.some((lot) => hasSameContent(describe(lot), describe(received)));
}
