/*
 * Follows the automatic backup of one store through a burst of changes, the quiet after it and a
 * refusal to make another copy. The hook runs in an empty component on fake timers, while the
 * modules that write backups are replaced by one mocked object. What counts is how often a copy is
 * requested and which sources it names.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { announceOutboxChange } from "../../local-first/outbox";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useBackups } from "../state/backups";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { useAutomaticBackup } from "./automaticBackup";

const device = vi.hoisted(() => ({
  createBackupInBackground: vi.fn(async (_request: { stores: string[] }) => ({ sizeBytes: 1, counts: {} })),
  shouldCreateAutoBackup: vi.fn(async () => true),
  getLocalBackupStatus: async () => ({ backupCount: 1 }),
}));
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../../local-first/backup/backupFile", () => device);
vi.mock("../../local-first/backup/backgroundBackup", () => device);
vi.mock("../../local-first/recordCache", async (load) => ({
  ...(await load<object>()),
  // Only the lengths matter: 50,000 sales lie above the limit of 2,000 records, 3 of anything else
  // below it.
  listCachedKeys: async (source: string) => Array.from({ length: source === "sales" ? 50_000 : 3 }),
}));

const show = prepareTestPage();

function Backups() {
  useAutomaticBackup();
  return null;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  useCollections.setState({ ...useCollections.getInitialState(), stores: [{ id: "s1" }] });
  useSession.setState({ ...useSession.getInitialState(), authLoading: false, activeStoreId: "s1" });
});

const wait = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1_000));

test("many changes in a row give one copy, once they rest, and without what would fill the device", async () => {
  show(<Backups />);
  for (let edit = 0; edit < 20; edit++) {
    // Edits 20 seconds apart never leave the 25 quiet seconds that a copy needs, so 400 seconds
    // pass without one.
    await wait(20);
    // A new empty array is another reference, which is enough to count as a change.
    useCollections.setState({ inventory: [] });
    announceOutboxChange();
  }
  expect(device.createBackupInBackground).not.toHaveBeenCalled();
  // Covers the 25 quiet seconds and leaves 5 for the wait for an idle page.
  await wait(30);
  expect(device.createBackupInBackground).toHaveBeenCalledOnce();
  const [request] = device.createBackupInBackground.mock.calls[0] ?? [];
  expect(request).toMatchObject({ storeId: "s1", type: "auto", includeImages: false });
  expect(request?.stores).toEqual(expect.arrayContaining(["inventory", "salesPending", "outbox", "finance_debts"]));
  expect(request?.stores).not.toContain("sales");
  expect(useBackups.getState().localBackupStatus).toEqual({ backupCount: 1 });

  device.shouldCreateAutoBackup.mockResolvedValue(false);
  announceOutboxChange();
  await wait(30);
  expect(device.createBackupInBackground).toHaveBeenCalledOnce();
});
