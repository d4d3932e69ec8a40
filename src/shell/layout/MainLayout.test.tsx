/*
 * Draws the whole layout in a test page and checks how it answers when the stores behind it
 * change. Before each test one owner and one shop are put into the stores and the layout is drawn;
 * the test then writes to the stores inside `act`, so that React has finished drawing, and reads
 * the page or the navigation state. The stores live outside React and outlast a test, which is why
 * some tests put back what they changed.
 */
import { act, Profiler } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { handleAppTabSelect } from "../actions/selectTab";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { setActiveTab, setIsMobileMenuOpen, useNavigation } from "../state/navigation";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";

// The test page's browser knows no widths.
vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: true }));
// Vitest moves these mocks above the imports, so the layout gets an empty object instead of the
// real sign-in service.
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
// What an idle page loads would still be on its way when the tests are over.
vi.mock("../../core/runtime/idlePage", async (load) => ({
  ...(await load<object>()),
  // A promise that never settles: whatever waits for the idle page never goes on. The module's
  // other exports stay the real ones.
  waitForIdlePage: () => new Promise(() => {}),
}));
/**
 * A static import would run before the body of this module, and so before `matchMedia` is stubbed
 * above.
 */
const { default: MainLayout } = await import("./MainLayout");

const show = prepareTestPage();

/**
 * The tests spread this profile and override single fields, so whatever a case doesn't name stays
 * the owner's.
 */
const OWNER = { id: "ana", name: "Ana", role: "master", storeId: "shop", isOwner: true } as const;

/**
 * The Profiler calls this after each commit in which something inside it was drawn, even if that
 * was only a nested component.
 */
const drawn = vi.fn();

beforeEach(() => {
  // The rows and the session come before `show`, so that the first draw already finds a store and
  // a profile.
  mergeRowsIntoState("stores", [{ id: "shop", name: "La Esquina" }]);
  mergeRowsIntoState("profiles", [OWNER]);
  useSession.setState({ activeStoreId: "shop", selectedProfile: OWNER });
  show(
    <QuorviLanguageProvider>
      <Profiler id="layout" onRender={drawn}>
        <MainLayout />
      </Profiler>
    </QuorviLanguageProvider>,
  );
});

test("whoever signs out or locks the store from the side menu doesn't find it open again", () => {
  act(() => setIsMobileMenuOpen(true));
  // Drawing null unmounts the layout. The open menu is held in a store outside it and would still
  // be open at the next sign-in unless the unmount closes it.
  show(null);
  expect(useNavigation.getState().isMobileMenuOpen).toBe(false);
});

test("a page begins at its top, however far the one before was scrolled", () => {
  find("main").scrollTop = 500;
  act(() => setActiveTab("support"));
  expect(find("main").scrollTop).toBe(0);
  // The setup before each test doesn't touch the tab, so it is set to the till here for the tests
  // that follow.
  act(() => setActiveTab("pos"));
});

test("a record draws nothing again that doesn't show it", () => {
  // Forgets the draws made by the setup.
  drawn.mockClear();

  // One row with the store's id serves all three lists. Each merge has its own `act`, so a draw
  // caused by one of them can't be hidden among the others.
  const sale = { id: "sale", storeId: "shop", total: 5_000 };
  for (const name of ["sales", "inventory", "orders"] as const) act(() => mergeRowsIntoState(name, [sale]));
  expect(drawn).not.toHaveBeenCalled();

  // The counterpart: a pending request does reach the layout, which proves that the Profiler would
  // have noticed a draw above.
  act(() => mergeRowsIntoState("discount_requests", [{ id: "discount", storeId: "shop", status: "pending" }]));
  expect(drawn).toHaveBeenCalled();
});

// The second case keeps the role "master" from `OWNER` and still reads "Cajero": the label follows
// what the profile may do, not its role field.
test.each([
  { who: "the owner", profile: {}, role: "Administrador" },
  { who: "an administrator with limited rights", profile: { isOwner: false, permissions: ["orders"] }, role: "Cajero" },
  { who: "a seller", profile: { isOwner: false, role: "seller" as const }, role: "Vendedor" },
])("the side menu calls $who $role", ({ profile, role }) => {
  act(() => useSession.setState({ selectedProfile: { ...OWNER, ...profile } }));
  expect(find('[title="Cambiar perfil operativo"]').textContent).toContain(role);
});

// The rows without `permissions` get `stores_manage_all` as the default below; only the last has
// rights of its own.
test.each([
  { who: "a cashier of all stores", where: "their own store", storeId: "home", finds: true },
  { who: "a cashier of all stores", where: "another store", storeId: "shop", finds: true },
  { who: "a cashier of one store", where: "it", storeId: "home", permissions: ["pos"], finds: false },
])("$who finds in $where the way to the others: $finds", ({ storeId, permissions = ["stores_manage_all"], finds }) => {
  const member = { id: "luis", storeId, name: "Luis", role: "sales" as const, permissions };
  // The invitation always has "home" as its home store, while `storeId` says where the cashier is
  // now, so the second row stands in a store that isn't theirs.
  const place = {
    inviteId: "i1",
    ownerUid: "ana",
    storeId,
    homeStoreId: "home",
    profileId: "luis",
    anonymousUid: "u1",
  };
  act(() => {
    mergeRowsIntoState("stores", [{ id: "home", name: "La Loma" }]);
    useInvite.setState({ session: place });
    useSession.setState({
      authUser: { uid: "u1", email: null, displayName: null, isAnonymous: true },
      activeStoreId: storeId,
      selectedProfile: { ...member, profileInviteApproved: true },
    });
  });
  // The expected name depends on the row: "La Loma" for "home", "La Esquina" for "shop".
  const { name } = getActiveStore(useSession.getState(), useCollections.getState()) ?? {};
  expect(find("aside").textContent.includes(`${name}`)).toBe(finds);
  // The setup resets neither the invitation nor the signed-in user, so the next test would
  // otherwise run as this cashier's device.
  act(() => {
    useInvite.setState({ session: null });
    useSession.setState({ authUser: null });
  });
});

test.each([
  { who: "the owner", profile: {}, isTold: true },
  { who: "a cashier", profile: { isOwner: false, role: "sales" as const, permissions: ["orders"] }, isTold: false },
])("why a catalog was refused, $who reads: $isTold", ({ profile, isTold }) => {
  const refusal = { catalogVerificationStatus: "rejected", catalogVerificationDecisionMessage: "No es la misma cara" };
  act(() => useSession.setState({ selectedProfile: { ...OWNER, ...profile } }));
  act(() => mergeRowsIntoState("stores", [{ id: "shop", name: "La Esquina", ...refusal }]));
  // The whole body is searched, so the message counts wherever on the page it is drawn.
  expect(document.body.textContent?.includes("No es la misma cara")).toBe(isTold);
});

test("whoever takes a restaurant's device over begins with their own work, and stays where they went from there", () => {
  const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };
  // Changes the profile in use and returns the tab the layout has moved to by the time `act` is
  // over.
  const enter = (id: string, role: "master" | "seller" | "sales", permissions: string[], store = "shop") => {
    act(() => useSession.setState({ selectedProfile: { id, name: id, role, permissions, storeId: store } }));
    return useNavigation.getState().activeTab;
  };
  // An ordinary page is open when the shop turns into a restaurant, and the layout leaves it for
  // the restaurant's start.
  act(() => setActiveTab("support"));
  act(() => mergeRowsIntoState("stores", [{ id: "shop", name: "La Esquina", ...restaurant }]));
  expect(useNavigation.getState().activeTab).toBe("restaurantHome");

  // Each takeover must lead away from the page of the one before: preparing orders leads to the
  // orders, creating them to the till, and viewing together with creating to the restaurant's
  // home.
  act(() => handleAppTabSelect("finances"));
  expect(enter("cook", "sales", ["restaurant_orders_prepare"])).toBe("orders");
  expect(find('[title="Cambiar perfil operativo"]').textContent).toContain("Cocina");
  expect(enter("waiter", "seller", ["restaurant_orders_create"])).toBe("pos");
  expect(enter("till", "sales", ["restaurant_orders_view", "restaurant_orders_create"])).toBe("restaurantHome");

  act(() => handleAppTabSelect("orders"));
  // The store's row changes but the profile doesn't, so this is no new start and the chosen tab
  // stays.
  act(() => mergeRowsIntoState("stores", [{ id: "shop", name: "El Fogón", ...restaurant }]));
  expect(useNavigation.getState().activeTab).toBe("orders");
});
