/*
 * Checks what useAccountPresence writes to the directory for a signed-in owner, before and after
 * the stores are known. setDoc is a mock, and the entry is read from its last call.
 */
import { setDoc } from "firebase/firestore";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { useAccountPresence } from "./accountPresence";

vi.mock("firebase/firestore", async (load) => ({ ...(await load<object>()), setDoc: vi.fn(async () => {}) }));
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: { currentUser: null } }));

const show = prepareTestPage();

function Presence() {
  useAccountPresence();
  return null;
}

test("the makers hear from the owner's device of photos that wait for them, whoever has sent them", () => {
  vi.useFakeTimers();
  // The flag for waiting photos needs the data's owner and the signed-in account to be the same,
  // so both are "ana".
  setAccountDataOwner("ana");
  useSession.setState({ authUser: { uid: "ana", email: "ana@quorvi.test" } as never });
  show(<Presence />);
  const readLastEntry = () => {
    // Pending timers run first, so a write that one of them holds back has happened before the
    // call is read.
    act(() => vi.runAllTimers());
    return vi.mocked(setDoc).mock.lastCall?.[1];
  };
  expect(readLastEntry()).toMatchObject({ email: "ana@quorvi.test" });
  // Until the stores are read, nothing is known: what the directory says stays.
  expect(readLastEntry()).not.toHaveProperty("awaitsReview");
  const store = { id: "faro", name: "El Faro", catalogVerificationStatus: "pending_review" };
  // The flag is part of the signature, so the entry is written again without waiting for the six
  // hours to pass.
  act(() => useCollections.setState({ stores: [store as never] }));
  expect(readLastEntry()).toMatchObject({ awaitsReview: true });
});
