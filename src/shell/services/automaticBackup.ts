import { useEffect } from "react";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { withoutOtherWindows } from "../../core/runtime/otherWindows";
import { createBackupInBackground } from "../../local-first/backup/backgroundBackup";
import { getLocalBackupStatus, shouldCreateAutoBackup } from "../../local-first/backup/backupFile";
import { LOCAL_BACKUP_STORES } from "../../local-first/backup/backupSources";
import { LOCAL_FIRST_STORE_ID_INDEXES } from "../../local-first/localDatabaseSchema";
import { LOCAL_FIRST_UPDATED_EVENT } from "../../local-first/outbox";
import { listCachedKeys } from "../../local-first/recordCache";
import { buildBackupContext, countBackup } from "../actions/backupContext";
import { useBackups } from "../state/backups";
import { type Collections, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

const QUIET_MS = 25_000;

const watched: readonly (keyof Collections)[] = [
  ...(["inventory", "customers", "sales", "finances", "orders", "saved_carts"] as const),
];

/** Keeps copies of the open store on the device: once nobody has changed anything for a while, and at most every half hour. */
export function useAutomaticBackup(): void {
  const storeId = useSession(getActiveStoreId);
  const isOpen = useSession(({ authLoading, needsBusinessSetup }) => !authLoading && !needsBusinessSetup);
  const isStoreKnown = useCollections(({ stores }) => stores.some(({ id }) => id === storeId));
  useEffect(() => {
    if (!isOpen || !isStoreKnown) return;
    let timer: ReturnType<typeof setTimeout>;
    const waitForQuiet = () => {
      clearTimeout(timer);
      timer = setTimeout(() => void backUpStore(storeId), QUIET_MS);
    };
    waitForQuiet();
    window.addEventListener(LOCAL_FIRST_UPDATED_EVENT, waitForQuiet);
    const stopCollections = useCollections.subscribe((now, before) => {
      if (watched.some((name) => now[name] !== before[name])) waitForQuiet();
    });
    return () => {
      clearTimeout(timer);
      window.removeEventListener(LOCAL_FIRST_UPDATED_EVENT, waitForQuiet);
      stopCollections();
    };
  }, [storeId, isOpen, isStoreKnown]);
}

const IDLE_PAGE = { limitMs: 60_000, fallbackMs: 2_000 };

/** Makes a backup that nobody asked for: a failure isn't reported, and the next change tries again. */
async function backUpStore(storeId: string): Promise<void> {
  await waitForIdlePage(IDLE_PAGE);
  await withoutOtherWindows(`quorvi-automatic-backup-${storeId}`, async () => {
    if (getActiveStoreId(useSession.getState()) !== storeId || !(await shouldCreateAutoBackup(storeId))) return;
    const summary = await createBackupInBackground({
      ...buildBackupContext(),
      type: "auto",
      includeImages: false,
      notes: ["Backup automatico local generado con debounce."],
      stores: await listShortSources(storeId),
    });
    countBackup({ storeId, type: "auto", ...summary });
    // Updates the list for somebody who has it open.
    const localBackupStatus = await getLocalBackupStatus(storeId);
    if (getActiveStoreId(useSession.getState()) === storeId) useBackups.setState({ localBackupStatus });
  }).catch((error) => console.warn("The device kept no copy of the store:", error));
}

const MAX_RECORDS = 2_000;

/**
 * Seven copies of 50,000 sales would fill a phone. The cloud has what a long list holds; what it doesn't have yet lies in the
 * short ones too.
 */
async function listShortSources(storeId: string): Promise<string[]> {
  const short: string[] = [];
  for (const source of LOCAL_BACKUP_STORES) {
    const isListed = source !== "finance_debts" && LOCAL_FIRST_STORE_ID_INDEXES.includes(source);
    if (!isListed || (await listCachedKeys(source, storeId)).length <= MAX_RECORDS) short.push(source);
  }
  return short;
}
