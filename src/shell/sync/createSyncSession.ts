import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { compareCloudTime } from "../../core/backend/cloudTime";
import type { StoreCollection } from "../../core/rules/storeCollections";
import type { LocalSyncModule } from "../../local-first/sync/moduleMarkers";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { noteUntoldChanges } from "../../local-first/sync/untoldChanges";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { dropRows, showDeviceRows, useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getStoreRecords } from "../state/storeRecords";
import { getActiveStoreId } from "../state/storeViews";

interface Pass {
  session: SyncSession;
  /**
   * Ends it: shows what became of its changes, and tells the store's other devices, at once, what is new in the cloud.
   * Gives that, too.
   */
  announceChanges(): Promise<LocalSyncModule[]>;
}

export function createSyncSession(storeId = getActiveStoreId(useSession.getState())): Pass {
  const shell = useSession.getState();
  compareCloudTime(shell.authUser);
  // Nobody has chosen a profile of a store that isn't open.
  const profileId = storeId === getActiveStoreId(shell) ? shell.selectedProfile?.id || shell.trustedProfileId : "";
  const epoch = getAccountEpoch();
  const changes = new Map<string, Set<LocalSyncModule>>();
  // Each new list makes the pages read tens of thousands of sales again, so a pass shows its records together.
  let waitingRecords: Map<StoreCollection, object[]> | undefined = new Map();
  const show = (name: StoreCollection, records: readonly object[]) => {
    // Saved all the same when the account changed meanwhile, but nothing for the next one to see.
    if (epoch === getAccountEpoch()) showDeviceRows(name, records);
  };
  return {
    session: {
      ownerUid: getAccountDataOwner(),
      storeId,
      profileId,
      isInvitedDevice: Boolean(useInvite.getState().session?.ownerUid),
      listRecords: (name) =>
        getStoreRecords(useCollections.getState()[name] as { storeId?: string }[], storeId) as never,
      showRecords(name, records) {
        if (waitingRecords) waitingRecords.set(name, [...(waitingRecords.get(name) ?? []), ...records]);
        else show(name, records);
      },
      dropRecords(name, ids) {
        const isLeft = (record: { id?: string }) => !ids.includes(record.id ?? "");
        waitingRecords?.set(name, (waitingRecords.get(name) ?? []).filter(isLeft));
        if (epoch === getAccountEpoch()) dropRows(name, storeId, ids);
      },
      noteCloudChange(modules, reason) {
        noteUntoldChanges(storeId, modules);
        changes.set(reason, new Set([...(changes.get(reason) ?? []), ...modules]));
      },
    },
    async announceChanges() {
      for (const [name, records] of waitingRecords ?? []) show(name, records);
      waitingRecords = undefined;
      for (const [reason, modules] of changes) await touchLocalSyncMarkers([...modules], { storeId, reason });
      return [...changes.values()].flatMap((modules) => [...modules]);
    },
  };
}
