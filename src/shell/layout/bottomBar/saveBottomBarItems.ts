import { updateDoc } from "firebase/firestore";
import { accountDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import type { TabId } from "../../settings/tabIds";
import { mergeRowsIntoState } from "../../state/collections";

/** For all devices of the store, so the cloud has to know first. */
export async function saveBottomBarItems(storeId: string, mobileNavItems: readonly TabId[]): Promise<void> {
  const patch = { mobileNavItems, updatedAt: new Date().toISOString() };
  await awaitCloudWrite(() => updateDoc(accountDoc("stores", storeId), patch));
  mergeRowsIntoState("stores", [{ ...patch, id: storeId }]);
}
