import { getDocFromServer } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import type { ComponentStockIntakeUpdate } from "../../pos/stock/componentStockIntake";
import type { InventoryProduct } from "../model/productRecord";
import { beginOperationTransaction } from "../stock/operationTransaction";
import { takeOverCloudProduct } from "./cloudProduct";

/** Units of a product that came in as the components which it is made of. */
export interface ComponentStockIntake {
  productId: string;
  /** Empty for a product without variants. */
  variantId: string;
  quantity: number;
  updates: Omit<ComponentStockIntakeUpdate, "group">[];
}

/** The cloud adds them to what the groups hold by then, and once however often it is asked. */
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
  await awaitCloudWrite(() => transaction.commit());
  const groups = await Promise.all(updates.map(({ groupId }) => readGroup(session, groupId)));
  for (const group of groups) await takeOverCloudProduct(session, operation, group);
  session.noteCloudChange(["inventory"], "outbox-component-stock-intake");
  return { summary: { productId, componentGroupCount: groups.length } };
};

function isComplete(update: unknown): boolean {
  const { groupId, stockDelta, componentItemDeltas } = toFields(update);
  return isValidDocumentId(groupId) && Number(stockDelta) > 0 && asArray(componentItemDeltas).length > 0;
}

async function readGroup({ ownerUid, storeId }: SyncSession, id: string): Promise<InventoryProduct> {
  const group = (await awaitCloudWrite(() => getDocFromServer(ownerDoc(ownerUid, "inventory", id)))).data();
  if (group?.storeId !== storeId) throw new Error("component-stock-intake-group-missing-after-commit");
  return { ...group, id } as InventoryProduct;
}
