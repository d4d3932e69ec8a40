import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import type { TeamProfile } from "../../core/rules/profiles";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { lockCurrentProfile } from "../actions/device";
import { openProfile } from "../actions/openProfile";
import { switchActiveStore } from "../actions/switchStore";
import { useDeviceMemory } from "../services/deviceMemory";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import ProfileLockScreen from "./ProfileLockScreen";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../loading/useLiveStore", () => ({ useLiveStore() {} }));
vi.mock("../loading/teamProfiles", () => ({ loadProfiles: async () => true }));

const show = prepareTestPage();
const luis: TeamProfile = { id: "luis", storeId: "centro", name: "Luis", role: "sales" };
const rosa: TeamProfile = { id: "rosa", storeId: "norte", name: "Rosa", role: "master" };

function Till() {
  useDeviceMemory();
  return useSession(({ profileLockActive }) => profileLockActive) ? <ProfileLockScreen /> : null;
}

beforeEach(() => {
  localStorage.clear();
  setAccountDataOwner("ana");
  const stores = ["centro", "norte"].map((id) => ({ id, name: id, cashierMode: true }));
  useCollections.setState({ stores, profiles: [luis, rosa] });
  useSession.setState({
    ...useSession.getInitialState(),
    authUser: { uid: "ana", email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: "ana", uid: "ana", role: "master", storeId: "centro", name: "Ana" },
    activeStoreId: "centro",
    profileLockActive: true,
  });
  show(
    <QuorviLanguageProvider>
      <Till />
    </QuorviLanguageProvider>,
  );
});

const canOpen = (store: string) => document.body.textContent?.includes(`Abrir ${store}`);

test("a till that a cashier has locked offers the account's other stores to nobody, and a way back to who has just come", () => {
  expect(canOpen("norte")).toBe(true);
  act(() => openProfile(luis));
  act(lockCurrentProfile);
  expect(canOpen("norte")).toBe(false);

  act(() => openProfile(luis));
  act(() => void switchActiveStore({ id: "norte" }));
  click(findButton("Abrir centro"));
  expect(useSession.getState().activeStoreId).toBe("centro");
  expect(canOpen("norte")).toBe(true);
});

test("where nobody has a profile yet, the other stores stay within reach", () => {
  act(() => openProfile(luis));
  act(lockCurrentProfile);
  act(() => useCollections.setState({ profiles: [rosa] }));
  expect(canOpen("norte")).toBe(true);
});

test("an owner who has no profile in a branch can go back once it asks who is there", () => {
  const ana: TeamProfile = { id: "ana", storeId: "centro", name: "Ana", role: "master", isOwner: true };
  const stores = ["centro", "norte"].map((id) => ({ id, name: id }));
  act(() => useCollections.setState({ stores, profiles: [ana, rosa] }));
  act(() => openProfile(ana));
  act(() => void switchActiveStore({ id: "norte" }));
  expect(document.body.textContent).toBe("");
  act(lockCurrentProfile);
  expect(canOpen("centro")).toBe(true);
});
