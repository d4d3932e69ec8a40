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
  /** With the lots that the change brings. */
  product: InventoryProduct;
  /** When it was made. */
  createdAt: string;
  /** Begins the ids of the lots that it brings: worked in twice, they are there once. */
  lotIdPrefix: string;
}

export interface ProductCreation extends ChangeOrigin {
  mode: "create";
  /** It came back to this device. Where another one has sent it before, what the cloud has stays. */
  isRestored?: boolean;
}

export interface ProductEdit extends ChangeOrigin {
  mode: "edit";
  /** The product as somebody saw it when the edit began. */
  baseline: InventoryProduct;
  patch: ProductPatch;
}

/** What the device keeps of it until the cloud has it. */
export type ProductChange = ProductCreation | ProductEdit;

/** An edit that sets a few fields, and brings no units. */
export function buildFieldEdit(product: InventoryProduct, patch: ProductPatch & { updatedAt: string }): ProductEdit {
  const edited = { ...product, ...patch };
  return { mode: "edit", product: edited, baseline: product, patch, createdAt: patch.updatedAt, lotIdPrefix: "" };
}

/**
 * What an edit sets on a product that others may have sold from or changed since. Units that come in or go are added or
 * taken away; fields are set. Throws when the product has become another than the edit was made for.
 */
export function rebaseProductEdit(current: InventoryProduct, edit: ProductEdit): ProductPatch {
  return rebaseStockCommand(current, edit) ?? rebaseFieldEdit(current, edit);
}

/** Stock that was received, corrected or deleted by itself, outside of the product's editor. */
export function isStockCommand({ patch, lotIdPrefix }: ProductEdit): boolean {
  return Boolean(patch.stockAuditRevision) && lotIdPrefix === `stock-${patch.stockAuditRevision}`;
}

/** Nothing for an edit that sets fields. */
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

/** Whether the units that an edit brings are there already: then all of it is. */
export function hasReceivedStockLot({ stockLots = [] }: InventoryProduct, edit: ProductEdit): boolean {
  const { baseline, patch, product } = edit;
  const bringsUnits = isStockCommand(edit) || isEditWithStockReceipt(baseline, patch, product);
  const received = bringsUnits ? findAppendedStockLot(baseline, isStockCommand(edit) ? patch : product) : undefined;
  const describe = ({ id, quantity, createdAt }: StockLot) => [id, quantity, createdAt];
  return received !== undefined && stockLots.some((lot) => hasSameContent(describe(lot), describe(received)));
}
