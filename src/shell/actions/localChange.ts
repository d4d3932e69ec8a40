import type { StoreCollection } from "../../core/rules/storeCollections";
import { showDeviceRows } from "../state/collections";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** Notes who makes a change on this device, and in which store. */
export function beginLocalChange() {
  const session = useSession.getState();
  const epoch = getAccountEpoch();
  return {
    storeId: getActiveStoreId(session),
    author: { profileId: session.selectedProfile?.id, userId: session.authUser?.uid },
    /** Saved all the same when the account changed meanwhile, but nothing for the next one to see. */
    show(collection: StoreCollection, ...records: (object | null)[]): void {
      if (epoch !== getAccountEpoch()) return;
      showDeviceRows(
        collection,
        records.filter((record) => record !== null),
      );
    },
  };
}
