import { nameOrDefault, toText } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findComponentItem } from "../../../goods/stock/componentStock";
import type { ComponentStockIntakeUpdate } from "../../../goods/stock/componentStockIntake";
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
  /** The cloud tells of the same change. */
  changeId: string | undefined;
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

/** What is made of components has no units of its own: theirs have come in. */
export function noteReceivedComponents(
  { storeId, profileId, profileName }: IntakeAuthor,
  updates: readonly ComponentStockIntakeUpdate[],
  kind: Omit<IntakeKind, "type">,
): void {
  const createdAt = new Date().toISOString();
  const entries = updates.flatMap(({ groupId, group, componentItemDeltas }) =>
    componentItemDeltas.map(({ componentId, delta }) => ({
      ...{ ...kind, type: "manual_stock_entry", productId: groupId, componentId, difference: delta },
      productNameSnapshot: findComponentItem(group, componentId)?.name ?? componentId,
      ...{ profileId, profileName, createdAt },
    })),
  );
  appendInventoryMovementLog(storeId, ...entries);
}
