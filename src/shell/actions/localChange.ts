import type { StoreCollection } from "../../core/rules/storeCollections";
import type { SendRestored } from "../../local-first/restoredRecords";
import { showDeviceRows } from "../state/collections";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { returnWithCompany } from "./returnWithCompany";

/** Notes who makes a change on this device, and in which store. */
export function beginLocalChange() {
  const session = useSession.getState();
  const epoch = getAccountEpoch();
  const storeId = getActiveStoreId(session);
  const author = { profileId: session.selectedProfile?.id, userId: session.authUser?.uid };

  /** Saved all the same when the account changed meanwhile, but nothing for the next one to see. */
  function show(collection: StoreCollection, ...records: (object | null)[]): void {
    if (epoch !== getAccountEpoch()) return;
    showDeviceRows(
      collection,
      records.filter((record) => record !== null),
    );
  }

  const sendRestored: SendRestored = async (collection, record) => {
    const returning = await returnWithCompany({ collection, record }, storeId, author);
    for (const returned of returning) show(returned.collection, returned.record);
    return returning.length > 0;
  };

  return { storeId, author, show, sendRestored };
}
