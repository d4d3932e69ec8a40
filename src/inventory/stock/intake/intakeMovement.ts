import { nameOrDefault, toText } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { appendInventoryMovementLog } from "../../movements/movementLog";
import type { AddedStock } from "./addedStock";
import { findChosenVariant } from "./addStockForm";

/** Who takes goods in, and where. */
export interface IntakeAuthor {
  storeId: string;
  profileId: string;
  profileName: string;
}

interface IntakeKind {
  type: "manual_stock_entry" | "manual_stock_entry_reversal";
  reference: string;
}

/** For the report of movements. What was taken back counts below zero. */
export function noteIntake(
  { storeId, profileId, profileName }: IntakeAuthor,
  product: InventoryProduct,
  { variantId, quantity }: Pick<AddedStock, "variantId" | "quantity">,
  kind: IntakeKind,
): void {
  appendInventoryMovementLog(storeId, {
    ...kind,
    productId: product.id,
    productNameSnapshot: nameOrDefault(product.name, "Producto"),
    variantId,
    variantNameSnapshot: toText(findChosenVariant(product, variantId)?.name).trim(),
    difference: quantity,
    profileId,
    profileName,
    createdAt: new Date().toISOString(),
  });
}
