/*
 * Drives the sign-in listener with a fake clock and hand-made answers from Firebase. `open` mounts
 * the hook and lets time pass, `answer` calls the function that the hook registered, and the
 * expectations read the shared session store. The cases are silence followed by a definite no,
 * silence on an invited device, and an anonymous user who isn't expected.
 */
import { onAuthStateChanged, signOut, type User } from "firebase/auth";
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { buildLocalBootState } from "../../local-first/bootStateRules";
import { readLastFastBootRecord, writeFastBootRecord } from "../../local-first/localBootState";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { type InviteSession, useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { useSignInListener } from "./signInListener";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("firebase/auth", async (load) => ({
  ...(await load<object>()),
  onAuthStateChanged: vi.fn(() => () => {}),
  signOut: vi.fn(async () => {}),
}));

const show = prepareTestPage();
const ana = { uid: "ana", email: "ana@quorvi.test", displayName: "Ana" };

function Listener() {
  useSignInListener();
  return null;
}

/**
 * Plays Firebase's part by calling the function registered last. The hook registers it only after
 * a promise resolves, so `open` has to be awaited first; without a registration, nothing happens.
 */
const answer = (user: Partial<User> | null) =>
  act(() => {
    const [, receive] = vi.mocked(onAuthStateChanged).mock.lastCall ?? [];
    if (typeof receive === "function") receive(user as User | null);
  });

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  useSession.setState(useSession.getInitialState());
  useInvite.setState({ inviteId: "", session: null });
});
afterEach(() => vi.useRealTimers());

async function open(seconds: number): Promise<void> {
  // Drawing nothing first unmounts the listener of an earlier call, whose cleanup clears its
  // timer, so the seconds count from zero.
  show(null);
  show(<Listener />);
  await act(() => vi.advanceTimersByTimeAsync(seconds * 1_000));
}

test("a store opens after three seconds without an answer, and closes once it is known that nobody is signed in", async () => {
  const currentUserData = { ...ana, id: "ana", role: "master", storeId: "faro", name: "Ana" };
  const state = buildLocalBootState({ authUser: ana, currentUserData, stores: [{ id: "faro" }], profiles: [] });
  if (state) writeFastBootRecord(state);
  await open(2);
  expect(useSession.getState().authUser).toBeNull();
  await open(3);
  // `authLoading` stays true, because the three-second limit only shows the last session and
  // doesn't count as an answer.
  expect(useSession.getState()).toMatchObject({ authUser: ana, activeStoreId: "faro", authLoading: true });

  answer(null);
  expect(useSession.getState()).toMatchObject({ authUser: null, authLoading: false });
  expect(readLastFastBootRecord()).toBeNull();
});

test("a device of the staff doesn't wait for an answer either", async () => {
  useInvite.setState({ inviteId: "i1", session: { anonymousUid: "phone" } as InviteSession });
  await open(3);
  expect(useSession.getState().authUser).toMatchObject({ uid: "phone", isAnonymous: true, quorviLocalBoot: true });
});

test("a request for access that was cut off by closing the page leaves nobody signed in", async () => {
  // The hook forgets a running flow as it mounts, so this leftover mark no longer makes the
  // anonymous user expected.
  localStorage.setItem("quorvi-profile-invite-access-code-flow", "1");
  await open(0);
  answer({ uid: "nameless", isAnonymous: true });
  expect(signOut).toHaveBeenCalledOnce();
  expect(useSession.getState().authUser).toBeNull();
});
