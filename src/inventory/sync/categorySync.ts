/*
 * Sends a category made on a device to the store's list in the cloud. One transaction reads the
 * list and whether the change was taken before, then appends the category or, if the name exists
 * already, records which category stands for it. Sending the operation again leaves the list as it
 * is.
 */
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { asArray, toLowerText, toText } from "../../core/rules/text";
import { isChangeTaken, noteTakenChange, toNotedChange } from "../../local-first/sync/changeNotes";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { noteSameCategory } from "./sameCategory";

const readName = (name: unknown) => toLowerText(name).trim();

/** Adds the category to the store's list in the cloud, to which other devices may have added theirs. */
export const syncNewCategory: OutboxHandler = async (operation, session) => {
  const { entityId, storeId, payload } = operation;
  const category = toFields(payload.category);
  if (!isValidDocumentId(entityId) || category.id !== entityId) return refuse("category-payload-invalid");
  const change = toNotedChange(session, operation, entityId);
  const storeDoc = ownerDoc(session.ownerUid, "stores", storeId);
  await awaitCloudWrite(() =>
    runCloudTransaction(storeDoc.firestore, async (transaction) => {
      // Both reads come first, since a Firestore transaction allows no reads after its writes.
      const [store, isTaken] = await Promise.all([transaction.get(storeDoc), isChangeTaken(transaction, change)]);
      const catalogCategories = asArray(store.get("catalogCategories"));
      const known = catalogCategories.map(toFields);
      if (isTaken || known.some(({ id }) => id === entityId)) return;
      const same = known.find(({ id, name }) => id && readName(name) === readName(category.name));
      // If this fails, the transaction fails with it and the change isn't noted as taken, so a
      // later attempt can look for the name again.
      if (same) await noteSameCategory(storeId, entityId, toText(same.id));
      // Noted for a duplicate name too, so a retry won't add the category after its namesake is
      // gone.
      noteTakenChange(transaction, change);
      if (same) return;
      transaction.update(storeDoc, {
        catalogCategories: [...catalogCategories, category],
        updatedAt: new Date().toISOString(),
      });
    }),
  );
  session.noteCloudChange(["settings"], "outbox-category-create");
  return { summary: { categoryId: entityId } };
};
