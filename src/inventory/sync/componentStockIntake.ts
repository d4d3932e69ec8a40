import { getDocFromServer } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getBackendErrorReason } from "../../core/backend/cloudErrors";
import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ComponentStockIntakeUpdate } from "../../goods/stock/componentStockIntake";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { beginOperationTransaction } from "../stock/operationTransaction";
import { markProductRefused, takeOverCloudProduct } from "./cloudProduct";
import { OUTDATED_EDIT } from "./outdatedEdit";

/** Units of a product that came in as the components that it is made of. */
export interface ComponentStockIntake {
  productId: string;
  /** The id of the variant. Empty for a product without variants. */
  variantId: string;
  quantity: number;
  updates: Omit<ComponentStockIntakeUpdate, "group">[];
}

/** Adds the components to the current stock of their groups in the cloud, once however often it is sent. */
export const syncComponentStockIntake: OutboxHandler = async (operation, session) => {
  const { productId, updates } = operation.payload as unknown as ComponentStockIntake;
  if (!asArray(updates).length || !updates.every(isComplete)) return refuse("component-stock-intake-payload-invalid");
  await requireEarlierChanges(operation);
  const transaction = beginOperationTransaction(operation, session, "inventory-stock-intake");
  transaction.setInventoryDeltas(
    updates.map(({ groupId, stockDelta, componentItemDeltas }) => {
      return { productId: groupId, stockDelta, componentItemDeltas };
    }),
  );
  const isTaken = await awaitCloudWrite(() => transaction.commit()).then(() => true, explainRefusal);
  for (const { groupId } of updates) await takeOverGroup(session, operation, groupId);
  // The person who received the components looks at the groups as they are now, and enters again what still applies.
  if (!isTaken) return refuse(OUTDATED_EDIT, { productId });
  session.noteCloudChange(["inventory"], "outbox-component-stock-intake");
  return { summary: { productId, componentGroupCount: updates.length } };
};

/** Returns false when a group or one of its components was deleted, since another attempt wouldn't bring it back. */
function explainRefusal(error: unknown): false {
  if (!["missing-product", "product-changed"].includes(getBackendErrorReason(error))) throw error;
  return false;
}

function isComplete(update: unknown): boolean {
  const { groupId, stockDelta, componentItemDeltas } = toFields(update);
  return isValidDocumentId(groupId) && Number(stockDelta) > 0 && asArray(componentItemDeltas).length > 0;
}

async function takeOverGroup(session: SyncSession, operation: OutboxOperation, id: string): Promise<void> {
  const { ownerUid, storeId } = session;
  const group = (await awaitCloudWrite(() => getDocFromServer(ownerDoc(ownerUid, "inventory", id)))).data();
  if (group?.storeId !== storeId) return markProductRefused(session, operation, id);
  return takeOverCloudProduct(session, operation, { ...group, id } as InventoryProduct);
}
