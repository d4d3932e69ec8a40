import { vi } from "vitest";
import type { ImportRecord } from "../imports/importRecord";
import { toLocalImportRecord } from "../imports/importStore";
import type { ImportsShell } from "../imports/importsShell";

/** Returns a shell with these imports. Its actions only record that they were called. */
export function createTestImportsShell(imports: ImportRecord[] = [], activeStoreId = "store") {
  // Checking with satisfies keeps the mock types, so a test can still read calls or change an
  // answer.
  return {
    activeStoreId,
    activeInventory: [],
    canUseImports: true,
    canEditInventory: true as boolean,
    canReachCloud: vi.fn(() => true),
    onLocked: vi.fn(),
    saveImport: vi.fn<ImportsShell["saveImport"]>(async (given) => toLocalImportRecord(given, activeStoreId)),
    deleteImport: vi.fn<ImportsShell["deleteImport"]>(async () => {}),
    refreshImports: vi.fn<ImportsShell["refreshImports"]>(async () => ({ imports, source: "cloud" })),
    followImports: vi.fn<ImportsShell["followImports"]>((show) => {
      // The list is handed over at once, before the caller has received the function that stops
      // following.
      show(imports);
      return () => {};
    }),
    enterReceipt: vi.fn<ImportsShell["enterReceipt"]>(),
    reverseReceipt: vi.fn<ImportsShell["reverseReceipt"]>(),
    queueReceipt: vi.fn<ImportsShell["queueReceipt"]>(),
    onConfigureInventoryProducts: vi.fn<ImportsShell["onConfigureInventoryProducts"]>(),
    showNotification: vi.fn<ImportsShell["showNotification"]>(),
    setConfirmDialog: vi.fn<ImportsShell["setConfirmDialog"]>(),
  } satisfies ImportsShell;
}
