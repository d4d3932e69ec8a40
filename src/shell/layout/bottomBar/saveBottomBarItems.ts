import { updateDoc } from "firebase/firestore";
import { accountDoc } from "../../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../../core/backend/awaitedWrites";
import type { TabId } from "../../settings/tabIds";
import { mergeRowsIntoState } from "../../state/collections";

/** Saves the bar for all devices of the store, which needs the cloud. */
export async function saveBottomBarItems(storeId: string, mobileNavItems: readonly TabId[]): Promise<void> {
  const patch = { mobileNavItems, updatedAt: new Date().toISOString() };
  await awaitCloudWrite(() => updateDoc(accountDoc("stores", storeId), patch));
  mergeRowsIntoState("stores", [{ ...patch, id: storeId }]);
}
