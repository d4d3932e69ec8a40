import { act } from "react";
import { expect, test, vi } from "vitest";
import type { LocalRecoveryEntry } from "../../local-first/recoveryHistory";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { RecoveryBackupSection } from "./RecoveryBackupSection";

const listHistory = vi.hoisted(() => vi.fn());
vi.mock("../../local-first/recoveryHistory", () => ({ listLocalRecoveryHistory: listHistory }));

const show = prepareTestPage();

test("a slow answer about the store before doesn't take the place of this one's list", async () => {
  const answers = new Map<string, () => void>();
  listHistory.mockImplementation(
    (storeId: string) =>
      new Promise((resolve) => {
        const entry = { id: storeId, recordId: `venta-${storeId}` } as LocalRecoveryEntry;
        answers.set(storeId, () => resolve([{ ...entry, record: {}, deletedAtLocal: "" }]));
      }),
  );
  const showStore = (storeId: string) =>
    show(
      <RecoveryBackupSection
        storeId={storeId}
        settings={{} as never}
        restaurantMode={false}
        nativeBackupPicker={false}
        localBackupStatus={null}
        localBackupBusy={false}
        restorePreviewState={{ loading: false, preview: null, restoring: false }}
        onClose={vi.fn()}
        showNotification={vi.fn()}
        onExportBackup={vi.fn()}
        onExportScopedBackup={vi.fn()}
        onPreviewBackup={vi.fn()}
        onRestoreBackup={vi.fn()}
      />,
    );
  showStore("centro");
  showStore("norte");
  await act(async () => answers.get("norte")?.());
  await act(async () => answers.get("centro")?.());
  expect(document.body.textContent).toContain("venta-norte");
  expect(document.body.textContent).not.toContain("venta-centro");
});
