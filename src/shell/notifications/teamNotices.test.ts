/*
 * Checks who is told of an event, by putting a store, its team and the acting profile into the
 * state and reading the target ids that reach the dispatch client. The client's methods for
 * authorizations, inventory, orders and shipping share one mock, so any notice sent through them
 * shows up in the same list. An empty list means that nothing was sent, while an empty string in
 * it means a notice sent without named targets. Session state outlives a test, so whatever
 * openStore doesn't set has to be put back by hand.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { notifyAuthorizationEvent, notifyOrderEvent, notifyShippingEvent, notifyStockThresholds } from "./teamNotices";

const dispatch = vi.hoisted(() => vi.fn());
vi.mock("../../core/backend/notificationDispatch", () => ({
  notificationDispatchClient: {
    dispatchAuthorization: dispatch,
    dispatchInventory: dispatch,
    dispatchOrders: dispatch,
    dispatchShipping: dispatch,
  },
}));

/**
 * Sam has Leo's permission but another role, and is expected in none of the lists below. Mia is a
 * master, but of another store.
 */
const TEAM: TeamProfile[] = [
  { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true },
  { id: "leo", storeId: "s1", name: "Leo", role: "sales", permissions: ["discounts_approve"] },
  { id: "eva", storeId: "s1", name: "Eva", role: "sales", permissions: ["settings_manage"] },
  { id: "sam", storeId: "s1", name: "Sam", role: "seller", permissions: ["discounts_approve"] },
  { id: "luz", storeId: "s1", name: "Luz", role: "sales", permissions: ["orders"] },
  { id: "mia", storeId: "s2", name: "Mia", role: "master" },
];

beforeEach(() => dispatch.mockClear());

/**
 * An empty name opens no profile and locks the till. Calling this again also puts the whole team
 * back, so a test that needs other profiles must set them afterwards.
 */
function openStore(by: string, settings: object): void {
  setAccountDataOwner("owner");
  useCollections.setState({ stores: [{ id: "s1", ...settings }], profiles: TEAM });
  useSession.setState({
    activeStoreId: "s1",
    selectedProfile: TEAM.find(({ id }) => id === by) ?? null,
    profileLockActive: by === "",
    authUser: { uid: "owner", email: null, displayName: null, isAnonymous: false },
  });
}

/**
 * One string for each dispatch, with the ids in the order of the payload.
 */
const listTargets = () => dispatch.mock.calls.map(([payload]) => payload.targetProfileIds.join(" "));

const request = { authorizationId: "a1", sourceModule: "pos", dedupeKey: "key" } as const;
const answer = { authorizationId: "a1", requesterProfileId: "luz" };

// A request goes to those who may decide it, except whoever asks: by Leo, "ana leo eva" becomes
// "ana eva". Eva's settings_manage is enough for an administrator's authorization, but not for a
// discount. An answer goes to its requester alone, and to nobody if the requester gave it or isn't
// named. A setting that is undefined counts as on; only false silences the notice.
test.each<{ by: string; setting?: boolean; notice: Parameters<typeof notifyAuthorizationEvent>[0]; hears: string }>([
  {
    by: "luz",
    setting: true,
    notice: { ...request, eventType: "admin_authorization_requested" },
    hears: "ana leo eva",
  },
  { by: "luz", setting: true, notice: { ...request, eventType: "discount_authorization_requested" }, hears: "ana leo" },
  { by: "leo", setting: true, notice: { ...request, eventType: "admin_authorization_requested" }, hears: "ana eva" },
  { by: "luz", notice: { ...request, eventType: "admin_authorization_requested" }, hears: "ana leo eva" },
  { by: "luz", setting: false, notice: { ...request, eventType: "admin_authorization_requested" }, hears: "" },
  { by: "ana", notice: { ...answer, eventType: "authorization_approved" }, hears: "luz" },
  { by: "ana", setting: false, notice: { ...answer, eventType: "authorization_rejected" }, hears: "" },
  { by: "luz", notice: { ...answer, eventType: "authorization_approved" }, hears: "" },
  { by: "ana", notice: { authorizationId: "a1", eventType: "authorization_approved" } as never, hears: "" },
])("$notice.eventType by $by, with notices set to $setting, is for: $hears", ({ by, setting, notice, hears }) => {
  openStore(by, { notificationAuthorizationsEnabled: setting });
  notifyAuthorizationEvent(notice);
  // No listener means no dispatch at all, hence an empty list and not one with an empty string.
  expect(listTargets()).toEqual(hears ? [hears] : []);
});

test("who has forgotten their PIN asks at a locked till, and the administrators hear of it", () => {
  openStore("", { notificationAuthorizationsEnabled: true });
  // No profile is open, so the requester counts as the one who acts: Eva is left out of the
  // targets and named as the actor.
  notifyAuthorizationEvent({ ...request, eventType: "admin_authorization_requested", requesterProfileId: "eva" });
  expect(listTargets()).toEqual(["ana leo"]);
  expect(dispatch.mock.calls[0]?.[0]).toMatchObject({ actorProfileId: "eva" });
});

test("who comes from another store, and knows nobody here, leaves it to the cloud whom it concerns", () => {
  openStore("luz", {});
  // Her homeStoreId differs from the store that is open, and the profiles hold only herself.
  const nancy: TeamProfile = { id: "nancy", storeId: "s1", homeStoreId: "s2", name: "Nancy", role: "sales" };
  useCollections.setState({ profiles: [nancy] });
  useSession.setState({ selectedProfile: nancy });
  notifyAuthorizationEvent({ ...request, eventType: "discount_authorization_requested" });
  notifyOrderEvent({ eventType: "order_created", orderId: "o1" });
  // Both notices are sent although no target is known here. Ana, who is also alone further below
  // but at home in the store, sends none.
  expect(listTargets()).toEqual(["", ""]);
});

test.each([
  { settings: {}, hears: ["ana luz"] },
  { settings: { notificationOrdersEnabled: false }, hears: [] },
])("a new order, with the store's settings $settings, is for: $hears", ({ settings, hears }) => {
  // Leo acts, so he isn't a target; Ana hears as master and Luz through her orders permission.
  openStore("leo", settings);
  notifyOrderEvent({ eventType: "order_created", orderId: "o1", status: "pending" });
  expect(listTargets()).toEqual(hears);
  // The key joins event, store, order and status, so the same order in another status gets another
  // key.
  const notice = { threadId: "o1", route: "/?open=orders", dedupeKey: "order_created:s1:o1:pending" };
  // With orders switched off there are no calls, and this loop checks nothing; the list above
  // covers that case.
  for (const [payload] of dispatch.mock.calls) expect(payload).toMatchObject(notice);
});

test("nobody is told of what they did themselves, nor where there is no network", () => {
  openStore("ana", {});
  // Only Ana is left, and she is the one who acts.
  useCollections.setState({ profiles: TEAM.filter(({ id }) => id === "ana") });
  notifyShippingEvent({ eventType: "shipping_preguide_created", orderId: "o1" });
  openStore("ana", {});
  useSession.setState({ isOnline: false });
  notifyShippingEvent({ eventType: "shipping_preguide_created", orderId: "o1" });
  // openStore doesn't touch isOnline, so without this the tests that follow would run offline.
  useSession.setState({ isOnline: true });
  expect(dispatch).not.toHaveBeenCalled();
});

// Falling from 25 to 15 is worth a notice when the store sets no threshold, but not with a
// threshold of 5, which 15 is still above. The last row shows that the inventory setting, when on,
// outweighs a stock setting that is off.
test.each([
  { settings: {}, hears: ["ana mia"] },
  { settings: { stockAlertThreshold: 5 }, hears: [] },
  { settings: { notificationStockEnabled: false }, hears: [] },
  { settings: { notificationStockEnabled: false, notificationInventoryEnabled: true }, hears: ["ana mia"] },
])("of the last 15 breads, with the settings $settings, hear: $hears", ({ settings, hears }) => {
  openStore("luz", settings);
  const stockKeeper: TeamProfile = { id: "mia", storeId: "s1", name: "Mia", role: "sales", permissions: ["inventory"] };
  // The slice drops the Mia of the other store, so that the id stands once, for a member of this
  // store who has the inventory permission.
  useCollections.setState({ profiles: [...TEAM.slice(0, 5), stockKeeper] });
  notifyStockThresholds([{ productId: "bread", before: { stock: 25 }, after: { stock: 15 } }]);
  expect(listTargets()).toEqual(hears);
});
