/*
 * Runs useProfileLock inside a bare component and looks at the request it holds after a profile is
 * chosen. The sign-in token is a mock, so a test decides whether it arrives and which time of
 * sign-in it carries. The wish for a new PIN goes through localStorage, which is emptied after
 * each test.
 */
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { requestOwnerPinReset } from "./ownerPinReset";
import { useProfileLock } from "./useProfileLock";

/**
 * Vitest moves vi.mock above the imports, so the function its factory uses has to be hoisted as
 * well.
 */
const readToken = vi.hoisted(() => vi.fn());
vi.mock("../../core/backend/backendAuth", () => ({
  backendAuth: { currentUser: { uid: "ana", getIdTokenResult: readToken } },
}));

const show = prepareTestPage();
afterEach(() => localStorage.clear());

const owner: TeamProfile = { id: "p1", storeId: "faro", name: "Ana", role: "master", isOwner: true, pinHash: "hash" };
let lock: ReturnType<typeof useProfileLock>;

function Lock() {
  lock = useProfileLock("pin4");
  return null;
}

test("an owner's PIN is asked for at once, however long the line takes to renew the sign-in", async () => {
  // This promise never settles: had choose waited for the token, the request would still be null
  // below.
  readToken.mockReturnValue(new Promise(() => {}));
  show(<Lock />);
  await act(async () => void lock.choose(owner));
  expect(lock.request).toEqual({ profile: owner, isOwnerReset: false });
});

test.each([
  { who: "the owner", profile: owner, mayReset: true },
  { who: "a branch's only administrator", profile: { ...owner, isOwner: undefined }, mayReset: true },
  { who: "a cashier", profile: { ...owner, isOwner: undefined, role: "sales" as const }, mayReset: false },
])("$who chooses a new PIN after a later sign-in with Google: $mayReset", async ({ profile, mayReset }) => {
  requestOwnerPinReset("faro", { profileId: "p1", ownerUid: "ana" });
  show(<Lock />);
  // The wish is noted at the present time, so a sign-in of 2020 came before it and can't count,
  // while one of 2100 can. Choosing doesn't clear the wish, so the second round still finds it.
  for (const [authTime, isOwnerReset] of [
    ["2020-01-01T00:00:00Z", false],
    ["2100-01-01T00:00:00Z", mayReset],
  ]) {
    readToken.mockResolvedValue({ signInProvider: "google.com", authTime });
    await act(() => lock.choose(profile));
    expect(lock.request).toEqual({ profile, isOwnerReset });
  }
});
