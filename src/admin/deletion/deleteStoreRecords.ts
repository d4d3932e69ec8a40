import type { CollectionRef } from "../../core/rules/storeCollections";
import { forgetDeletedRecords } from "../../local-first/forgetRecords";
import { deleteCollectionRefs } from "./accountRemoval";
import type { DeletionServices } from "./deletionServices";

/**
 * Deletes records from the cloud and then from this device. After a failure it removes those that were deleted, because
 * the device would otherwise go on selling them.
 */
export async function deleteStoreRecords(
  services: Pick<DeletionServices, "onRecordsDeleted">,
  storeId: string,
  refs: CollectionRef[],
): Promise<void> {
  const gone: CollectionRef[] = [];
  try {
    await deleteCollectionRefs(refs, (group) => gone.push(...group));
  } finally {
    await forgetDeletedRecords(storeId, gone);
    services.onRecordsDeleted(storeId, gone);
  }
}
