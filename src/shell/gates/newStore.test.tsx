/*
 * Checks that a store which still lacks its business type doesn't trap people: both tests start in
 * "new" and press the button that opens "centro". The first goes through GateChain as an invited
 * profile, with the gate fixed by a mock. The second renders BusinessTypeStep directly as the
 * owner. Both read the result from the session's activeStoreId.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import BusinessTypeStep from "./BusinessTypeStep";
import { GateChain } from "./GateChain";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
// The authorization of a store switch resolves at once with an empty object, so no backend is
// needed.
vi.mock("../../core/backend/backendClients", () => ({
  accountDataClient: { accountStoreAuthorizeSwitch: async () => ({}) },
}));
vi.mock("../loading/teamProfiles", () => ({ loadProfiles: async () => true }));
vi.mock("./SignInScreen", () => ({ SignInScreen: () => null }));
// The gate stays at this value even after the switch, so the test judges the session and not the
// next screen.
vi.mock("./useGate", () => ({ useGate: () => "business-type-missing" }));

const show = prepareTestPage();

/** Somebody has opened a store that its owner hasn't prepared yet. */
beforeEach(() => {
  // jsdom has no scrollTo on elements. The assignment fills the gap and leaves an existing method
  // alone.
  Element.prototype.scrollTo ??= () => {};
  const stores = [
    { id: "new", name: "Nueva" },
    { id: "centro", name: "Centro" },
  ];
  useCollections.setState({ stores, profiles: [] });
  useSession.setState({ activeStoreId: "new", isOnline: false, profileLockActive: false, selectedProfile: null });
});

test("who works in all stores gets back to their own from one that isn't prepared yet", async () => {
  setAccountDataOwner("ana");
  // The invite points to "new" while homeStoreId names "centro", the store that the button must
  // lead back to.
  const session = { inviteId: "i1", ownerUid: "ana", storeId: "new", homeStoreId: "centro", profileId: "laura" };
  const anonymousUid = "phone";
  useInvite.setState({ inviteId: "i1", session: { ...session, anonymousUid } });
  const laura = {
    id: "laura",
    storeId: "new",
    name: "Laura",
    role: "sales",
    permissions: ["stores_manage_all"],
  } as const;
  useSession.setState({
    authUser: { uid: "phone", email: null, displayName: null, isAnonymous: true },
    selectedProfile: { ...laura, permissions: [...laura.permissions], profileInviteApproved: true },
  });
  show(
    <QuorviLanguageProvider>
      <GateChain>Tienda</GateChain>
    </QuorviLanguageProvider>,
  );
  // The empty act lets pending promises and effects settle before the button is looked for;
  // vi.waitFor repeats this while it throws.
  const findWayBack = async () => {
    await act(async () => {});
    return findButton("Abrir Centro");
  };
  click(await vi.waitFor(findWayBack));
  expect(useSession.getState().activeStoreId).toBe("centro");
});

test("an owner without a network goes on selling in the other store, though the new one can't be prepared", () => {
  setAccountDataOwner("ana");
  // The stores outlive a test, so the invite that the first one set has to be cleared here.
  useInvite.setState({ inviteId: "", session: null });
  useSession.setState({
    authUser: { uid: "ana", email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: "ana", uid: "ana", name: "Ana", role: "master", storeId: "new" },
  });
  show(
    <QuorviLanguageProvider>
      <BusinessTypeStep />
    </QuorviLanguageProvider>,
  );
  click(findButton("Abrir Centro"));
  expect(useSession.getState().activeStoreId).toBe("centro");
});
