import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { readLastStoreId } from "../boot/lastStore";
import { useCollections } from "../state/collections";
import { type AuthUser, emptyAccount, useSession } from "../state/session";
import { useDeviceMemory } from "./deviceMemory";

const show = prepareTestPage();
const owner: TeamProfile = { id: "rosa", storeId: "faro", name: "Rosa", role: "master", isOwner: true };
const cashier: TeamProfile = { id: "caja", storeId: "faro", name: "Caja 1", role: "sales" };
const currentUserData = { id: "ana", uid: "ana", role: "master", storeId: "faro", name: "Ana" };

function Memory() {
  useDeviceMemory();
  return null;
}

beforeEach(() => {
  localStorage.clear();
  useCollections.setState({ stores: [{ id: "faro" }, { id: "norte" }], profiles: [owner, cashier] });
  useSession.setState({
    ...emptyAccount,
    authUser: { uid: "ana" } as AuthUser,
    currentUserData,
    activeStoreId: "faro",
  });
});

const readProfile = () => useSession.getState().selectedProfile?.id;

test("who comes back from another store goes on under the same profile as before", () => {
  useSession.setState({ selectedProfile: cashier });
  show(<Memory />);
  act(() => useSession.setState({ activeStoreId: "norte", selectedProfile: null }));
  expect([readLastStoreId("ana"), readProfile()]).toEqual(["norte", undefined]);
  act(() => useSession.setState({ activeStoreId: "faro" }));
  expect([readLastStoreId("ana"), readProfile()]).toEqual(["faro", "caja"]);
});

test.each([
  { name: "is locked", session: { profileLockActive: true } },
  { name: "asks who is there", store: { requireProfileSelection: true } },
  { name: "has lost that profile", profiles: [owner] },
])("nobody is let in unasked where the store $name", ({ session = {}, store = {}, profiles = [owner, cashier] }) => {
  localStorage.setItem("velm-last-profile-ana-faro", "caja");
  useCollections.setState({ stores: [{ id: "faro", ...store }], profiles });
  useSession.setState(session);
  show(<Memory />);
  expect(readProfile()).toBeUndefined();
});
