import { beforeEach, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import { isProfileSelectorLocked } from "../account/profileLock";
import { useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getEffectiveProfile } from "../state/storeViews";
import { switchActiveStore } from "./switchStore";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("firebase/firestore", async (load) => ({ ...(await load<object>()), getDocs: () => new Promise(() => {}) }));

const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true };
const luis: TeamProfile = { id: "luis", storeId: "s1", name: "Luis", role: "sales", permissions: ["profiles_manage"] };

/** The owner's own device, which others use too. */
beforeEach(() => {
  localStorage.clear();
  setAccountDataOwner("owner");
  useCollections.setState({ stores: [{ id: "s1" }, { id: "s2" }], profiles: [ana, luis] });
  useSession.setState({
    ...useSession.getInitialState(),
    authUser: { uid: "owner", email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: "owner", uid: "owner", role: "master", storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
  });
});

const roleNow = () => getEffectiveProfile(useSession.getState(), useCollections.getState())?.role;

test.each([
  { who: "an administrator works on as one", profile: ana, role: "master" },
  { who: "a cashier has to say who is there", profile: luis, role: undefined },
])("in the account's next store $who", ({ profile, role }) => {
  useSession.setState({ selectedProfile: profile });
  expect(switchActiveStore({ id: "s2" })).toBe(true);
  expect([useSession.getState().activeStoreId, roleNow()]).toEqual(["s2", role]);
  expect(isProfileSelectorLocked("owner", "s2")).toBe(role === undefined);
});

test("on a device that the store let in, who may not change the store reads whom to ask", () => {
  useSession.setState({ authUser: { uid: "guest", email: null, displayName: null, isAnonymous: true } });
  expect(switchActiveStore({ id: "s2" })).toBe(false);
  expect(useSession.getState().activeStoreId).toBe("s1");
  expect(useNotices.getState().notification?.msg).toMatch(/todas las tiendas\. Pídeselo a un administrador\.$/);
});
