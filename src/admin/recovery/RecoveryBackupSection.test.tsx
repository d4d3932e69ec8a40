/*
 * Renders the recovery screen with a replaced history module and checks which records its list
 * shows. The tests decide what the history answers and when, then look at the page's text or click
 * the restore button. They cover a store change during loading, a restored record, a reload after
 * a merge, and the limit set by closed finances.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { LocalRecoveryEntry } from "../../local-first/recoveryHistory";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { RecoveryBackupSection } from "./RecoveryBackupSection";

/**
 * Calls of vi.mock are moved above the imports, so the functions they use have to be created by
 * vi.hoisted to exist in time.
 */
const history = vi.hoisted(() => ({ listLocalRecoveryHistory: vi.fn(), restoreLocalRecoveryHistoryEntry: vi.fn() }));
vi.mock("../../local-first/recoveryHistory", () => history);

const show = prepareTestPage();

/**
 * Calling it again renders the screen with other props. An empty lastMerge stands for no merge so
 * far.
 */
function showStore(storeId: string, { lastMerge = "", onRecordsReturned = vi.fn() } = {}): void {
  const lastRestore = lastMerge ? { id: lastMerge } : null;
  show(
    <RecoveryBackupSection
      storeId={storeId}
      settings={{} as never}
      restaurantMode={false}
      nativeBackupPicker={false}
      localBackupStatus={null}
      localBackupBusy={false}
      restorePreviewState={{ loading: false, preview: null, restoring: false, lastRestore }}
      onClose={vi.fn()}
      showNotification={vi.fn()}
      onRecordsReturned={onRecordsReturned}
      financesClosedAt="2026-01-05T08:00:00.000Z"
      onExportBackup={vi.fn()}
      onExportScopedBackup={vi.fn()}
      onPreviewBackup={vi.fn()}
      onRestoreBackup={vi.fn()}
    />,
  );
}

/**
 * The default date is after the closing time that showStore passes, so these sales are listed.
 */
const createEntry = (id: string, date = "2026-03-05T08:00:00.000Z"): LocalRecoveryEntry => ({
  id,
  storeId: "centro",
  collectionName: "sales",
  localStoreName: "sales",
  label: "ventas",
  recordId: `venta-${id}`,
  record: { date },
  source: "",
  deletedAtLocal: "",
  restoredAtLocal: "",
});

test("a slow answer about the store before doesn't take the place of this one's list", async () => {
  // Keeps each store's answer open until the test gives it, so the order can be chosen.
  const answers = new Map<string, () => void>();
  history.listLocalRecoveryHistory.mockImplementation(
    (storeId: string) => new Promise((resolve) => answers.set(storeId, () => resolve([createEntry(storeId)]))),
  );
  showStore("centro");
  showStore("norte");
  // The current store answers first and the earlier one last. The late answer must not replace the
  // list.
  await act(async () => answers.get("norte")?.());
  await act(async () => answers.get("centro")?.());
  expect(document.body.textContent).toContain("venta-norte");
  expect(document.body.textContent).not.toContain("venta-centro");
});

test("a record that somebody takes back is handed to the lists, and a merge brings more of the history", async () => {
  history.listLocalRecoveryHistory.mockResolvedValue([createEntry("v1")]);
  const record = { id: "v1", storeId: "centro" };
  history.restoreLocalRecoveryHistoryEntry.mockResolvedValue({ entry: createEntry("v1"), record });
  const onRecordsReturned = vi.fn();
  await act(async () => showStore("centro", { onRecordsReturned }));
  await act(async () => click(findButton("Recuperar local")));
  expect(onRecordsReturned).toHaveBeenCalledWith("sales", [record]);

  // The store is the same, and only the id of the merge is new. That alone must load the list
  // again.
  history.listLocalRecoveryHistory.mockResolvedValue([createEntry("v2")]);
  await act(async () => showStore("centro", { lastMerge: "restore-1" }));
  expect(document.body.textContent).toContain("venta-v2");
});

test("a sale that went with its closed year can't be had back, and one of the new year can", async () => {
  // The first sale is from before the closing time, and the second is from one hour after it.
  const entries = [createEntry("old", "2025-12-31T20:00:00.000Z"), createEntry("new", "2026-01-05T09:00:00.000Z")];
  history.listLocalRecoveryHistory.mockResolvedValue(entries);
  await act(async () => showStore("centro"));
  expect(document.body.textContent).toContain("venta-new");
  expect(document.body.textContent).not.toContain("venta-old");
});
