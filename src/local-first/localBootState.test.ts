import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { StoreRecord, UserRecord } from "../core/rules/accountRecords";
import type { TeamProfile } from "../core/rules/profiles";
import { type BootStateInput, buildLocalBootState, type LocalBootState } from "./bootStateRules";
import {
  clearLocalBootState,
  getLocalBootStateFreshness,
  readFastBootRecord,
  readLastFastBootRecord,
  readLocalBootState,
  saveLocalBootState,
} from "./localBootState";

const user: UserRecord = { id: "marta", uid: "marta", role: "master", storeId: "centro", name: "Marta" };
const stores: StoreRecord[] = [{ id: "centro", name: "La Esquina" }, { id: "norte" }];
const profile = (id: string, storeId = "centro"): TeamProfile => ({ id, storeId, name: id, role: "sales" });
const account: BootStateInput = {
  authUser: { uid: "marta", email: "marta@example.com" },
  currentUserData: user,
  stores,
  profiles: [profile("ana"), profile("luis"), profile("eva", "norte")],
};

const build = (changes: Partial<BootStateInput> = {}) =>
  buildLocalBootState({ ...account, ...changes }) as LocalBootState;

const FAST_KEY = "quorvi:local-boot-fast:v1:marta";
const LAST_UID_KEY = "quorvi:local-boot-last-uid:v1";

beforeEach(async () => {
  vi.restoreAllMocks();
  localStorage.clear();
  await clearLocalBootState("marta");
});

test("a state holds the active store with its own profiles", () => {
  expect(build()).toMatchObject({
    activeStoreId: "centro",
    activeStore: { id: "centro", storeId: "centro", name: "La Esquina" },
    profiles: [{ id: "ana" }, { id: "luis" }],
    activeProfile: null,
    lastKnownUser: { email: "marta@example.com", displayName: "Marta" },
  });
  expect(build({ selectedProfile: profile("rosa") })).toMatchObject({
    activeProfileId: "rosa",
    profiles: [{ id: "ana" }, { id: "luis" }, { id: "rosa" }],
  });
  const elsewhere = { selectedProfile: profile("eva", "norte"), trustedProfileId: "luis" };
  expect(build(elsewhere).activeProfile?.id).toBe("luis");
});

test("a later state keeps the first start and the cloud's last answer", () => {
  const previous = { ...build(), lastBootAt: "2026-01-01T08:00:00.000Z", lastRemoteSyncAt: "2026-03-05T10:00:00.000Z" };
  const { lastBootAt, lastRemoteSyncAt } = previous;
  expect(build({ previous })).toMatchObject({ lastBootAt, lastRemoteSyncAt });
});

const employee: UserRecord = { ...user, role: "sales" };

test.each([
  { who: "the owner, in another own store", changes: { activeStoreId: "norte" }, allowed: true },
  { who: "an employee, in their store", changes: { currentUserData: employee }, allowed: true },
  { who: "an employee, elsewhere", changes: { currentUserData: employee, activeStoreId: "norte" }, allowed: false },
  { who: "the owner, in a store that isn't listed", changes: { activeStoreId: "sur" }, allowed: false },
  { who: "somebody else's record", changes: { currentUserData: { ...user, uid: "luis" } }, allowed: false },
  { who: "nobody", changes: { currentUserData: null }, allowed: false },
])("$who can start: $allowed", ({ changes, allowed }) => {
  expect(buildLocalBootState({ ...account, ...changes }) !== null).toBe(allowed);
});

test("a saved state is there at the next start, for its own user", async () => {
  expect(await saveLocalBootState({ ...build(), activeStoreId: "sur" })).toBeNull();
  expect(readLastFastBootRecord()).toBeNull();
  await saveLocalBootState(build());
  expect(readLastFastBootRecord()?.activeStore.name).toBe("La Esquina");
  localStorage.clear();
  expect((await readLocalBootState("marta"))?.activeStoreId).toBe("centro");
  expect(await readLocalBootState("luis")).toBeNull();
  await clearLocalBootState("marta");
  expect(await readLocalBootState("marta")).toBeNull();
});

test("a window that is reloaded finds its own store, and nothing once the account has left the device", async () => {
  await saveLocalBootState(build());
  localStorage.setItem(FAST_KEY, JSON.stringify(build({ activeStoreId: "norte" })));
  expect(readFastBootRecord("marta")?.activeStoreId).toBe("centro");
  sessionStorage.clear();
  expect(readFastBootRecord("marta")?.activeStoreId).toBe("norte");
  await saveLocalBootState(build());
  localStorage.removeItem(FAST_KEY);
  expect(readFastBootRecord("marta")).toBeNull();
});

test("a damaged or foreign fast copy is dropped, and one of an older version read", () => {
  for (const text of ["{", "[]", JSON.stringify({ ...build(), authUid: "luis" })]) {
    localStorage.setItem(FAST_KEY, text);
    expect(readFastBootRecord("marta")).toBeNull();
    expect(localStorage.getItem(FAST_KEY)).toBeNull();
  }
  const numbered = {
    ...build(),
    activeStoreId: 7,
    activeStore: { id: 7 },
    stores: [{ id: 7 }, null],
    profiles: [{ id: 3 }],
  };
  localStorage.setItem(FAST_KEY, JSON.stringify({ ...numbered, currentUserData: { uid: "marta" } }));
  const state = readFastBootRecord("marta");
  expect(state).toMatchObject({
    activeStoreId: "7",
    stores: [{ storeId: "7" }],
    profiles: [{ id: "3", storeId: "7" }],
  });
  expect(localStorage.getItem(FAST_KEY)).toBe(JSON.stringify(state));
});

test("where the fast storage is full, its older copy doesn't hide the newer state", async () => {
  await saveLocalBootState(build());
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("No room", "QuotaExceededError");
  });
  await saveLocalBootState(build({ activeStoreId: "norte" }));
  expect((await readLocalBootState("marta"))?.activeStoreId).toBe("norte");
});

test("clearing one account leaves the other as the last", async () => {
  await saveLocalBootState(build());
  await clearLocalBootState("luis");
  expect(localStorage.getItem(LAST_UID_KEY)).toBe("marta");
});

test("a state is old after an hour", () => {
  const savedAgo = (minutes: number) => {
    const time = new Date(Date.now() - minutes * 60_000).toISOString();
    return getLocalBootStateFreshness({ ...build(), cachedAtLocal: time, updatedAtLocal: time });
  };
  expect([savedAgo(59).isFresh, savedAgo(61).isStale]).toEqual([true, true]);
  expect(getLocalBootStateFreshness(null)).toMatchObject({ isFresh: false, isStale: false });
});
