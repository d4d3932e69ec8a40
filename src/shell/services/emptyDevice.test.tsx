import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { initialBootStatus, useSession } from "../state/session";
import { useEmptyDeviceRecovery } from "./emptyDevice";

const device = vi.hoisted(() => ({ readLists: [] as string[], recoverFromCloud: vi.fn() }));
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../../local-first/collectionSyncState", () => ({
  readCollectionSyncState: async (_storeId: string, name: string) => ({
    baselineComplete: device.readLists.includes(name),
  }),
}));
vi.mock("../loading/manualRefresh", () => ({
  getRecoveryKey: (uid: string, storeId: string) => `${uid}:${storeId}`,
  recoverFromCloud: device.recoverFromCloud,
}));

const show = prepareTestPage();

function Recovery() {
  useEmptyDeviceRecovery();
  return null;
}

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
  vi.clearAllMocks();
});

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

function openStore(id: string, boot = {}): void {
  useCollections.setState({ stores: [{ id }] });
  useSession.setState({
    ...useSession.getInitialState(),
    authUser: { uid: "ana", email: null, displayName: null, isAnonymous: false },
    isOnline: true,
    activeStoreId: id,
    localBootStatus: { ...initialBootStatus, source: "remote", ...boot },
  });
}

async function wait(): Promise<void> {
  await act(() => vi.advanceTimersByTimeAsync(2_000));
  await vi.dynamicImportSettled();
}

test.each([
  { name: "new to the store", recoveries: 1 },
  { name: "filled five minutes ago", lastAt: 5, recoveries: 0 },
  { name: "filled an hour ago, and emptied since", lastAt: 60, recoveries: 1 },
  { name: "that holds one of the store's lists", readLists: ["customers"], recoveries: 0 },
  { name: "that opened the store from its own copy", boot: { source: "local", cacheAgeMs: 0 } as const, recoveries: 0 },
])("a device $name is filled $recoveries time(s)", async ({ name, lastAt, readLists = [], boot, recoveries }) => {
  device.readLists = readLists;
  if (lastAt) localStorage.setItem(`ana:${name}`, minutesAgo(lastAt));
  openStore(name, boot);
  show(<Recovery />);
  await wait();
  expect(device.recoverFromCloud).toHaveBeenCalledTimes(recoveries);
});

test("what a lost line kept from coming is brought when it is back, and then no more", async () => {
  device.readLists = [];
  openStore("cut off");
  device.recoverFromCloud.mockImplementationOnce(async () => {
    localStorage.setItem("ana:cut off", minutesAgo(0));
    device.readLists = ["inventory"];
    await act(async () => useSession.setState({ isOnline: false }));
    return { lastResult: "partial" };
  });
  device.recoverFromCloud.mockResolvedValue({ lastResult: "success" });
  show(<Recovery />);
  await wait();
  for (const isOnline of [true, false, true]) {
    act(() => useSession.setState({ isOnline }));
    await wait();
  }
  expect(device.recoverFromCloud).toHaveBeenCalledTimes(2);
});
