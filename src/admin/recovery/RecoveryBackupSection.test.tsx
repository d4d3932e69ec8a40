import { act } from "react";
import { expect, test, vi } from "vitest";
import type { LocalRecoveryEntry } from "../../local-first/recoveryHistory";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { RecoveryBackupSection } from "./RecoveryBackupSection";

const history = vi.hoisted(() => ({ listLocalRecoveryHistory: vi.fn(), restoreLocalRecoveryHistoryEntry: vi.fn() }));
vi.mock("../../local-first/recoveryHistory", () => history);

const show = prepareTestPage();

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
      onExportBackup={vi.fn()}
      onExportScopedBackup={vi.fn()}
      onPreviewBackup={vi.fn()}
      onRestoreBackup={vi.fn()}
    />,
  );
}

const createEntry = (id: string) =>
  ({ id, recordId: `venta-${id}`, localStoreName: "sales", record: {}, deletedAtLocal: "" }) as LocalRecoveryEntry;

test("a slow answer about the store before doesn't take the place of this one's list", async () => {
  const answers = new Map<string, () => void>();
  history.listLocalRecoveryHistory.mockImplementation(
    (storeId: string) => new Promise((resolve) => answers.set(storeId, () => resolve([createEntry(storeId)]))),
  );
  showStore("centro");
  showStore("norte");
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

  history.listLocalRecoveryHistory.mockResolvedValue([createEntry("v2")]);
  await act(async () => showStore("centro", { lastMerge: "restore-1" }));
  expect(document.body.textContent).toContain("venta-v2");
});
