import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";

/** Adds the category to the store's list in the cloud, to which other devices may have added theirs. */
export const syncNewCategory: OutboxHandler = async ({ entityId, storeId, payload }, session) => {
  const category = toFields(payload.category);
  if (!isValidDocumentId(entityId) || category.id !== entityId) return refuse("category-payload-invalid");
  const storeDoc = ownerDoc(session.ownerUid, "stores", storeId);
  await awaitCloudWrite(() =>
    runCloudTransaction(storeDoc.firestore, async (transaction) => {
      const store = await transaction.get(storeDoc);
      const catalogCategories = asArray(store.get("catalogCategories"));
      if (catalogCategories.some((known) => toFields(known).id === entityId)) return;
      transaction.update(storeDoc, {
        catalogCategories: [...catalogCategories, category],
        updatedAt: new Date().toISOString(),
      });
    }),
  );
  session.noteCloudChange(["settings"], "outbox-category-create");
  return { summary: { categoryId: entityId } };
};
