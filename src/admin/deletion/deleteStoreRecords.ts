import type { CollectionRef } from "../../core/rules/storeCollections";
import { forgetDeletedRecords } from "../../local-first/forgetRecords";
import { deleteCollectionRefs } from "./accountRemoval";
import type { DeletionServices } from "./deletionServices";

/** Records go from the cloud, and then from this device: after a failure those that went, or it would go on selling them. */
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
