/*
 * Checks who hears of an authorization request or of its answer. Each case fills the shared
 * session and collections, sends one notice and reads the profile ids that reached the mocked
 * dispatch client. The ids are joined into one string, so their order counts as well as their
 * presence.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import { mergeRowsIntoState } from "../state/collections";
import { useSession } from "../state/session";
import { notifyAuthorizationEvent } from "./authorizationNotices";

const dispatchAuthorization = vi.hoisted(() => vi.fn());
vi.mock("../../core/backend/notificationDispatch", () => ({ notificationDispatchClient: { dispatchAuthorization } }));

/**
 * Sam holds the discount permission but is a seller, and Mia is a master of another store: no case
 * expects either of them. Luz can't answer anything, which makes her the one who asks.
 */
const TEAM: TeamProfile[] = [
  { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true },
  { id: "leo", storeId: "s1", name: "Leo", role: "sales", permissions: ["discounts_approve"] },
  { id: "eva", storeId: "s1", name: "Eva", role: "sales", permissions: ["settings_manage"] },
  { id: "sam", storeId: "s1", name: "Sam", role: "seller", permissions: ["discounts_approve"] },
  { id: "luz", storeId: "s1", name: "Luz", role: "sales", permissions: ["orders"] },
  { id: "mia", storeId: "s2", name: "Mia", role: "master" },
];

// The mock is shared by the cases, so calls left from one would be counted in the next.
beforeEach(() => dispatchAuthorization.mockClear());

const request = { authorizationId: "a1", sourceModule: "pos", dedupeKey: "key" } as const;
const answer = { authorizationId: "a1", requesterProfileId: "luz" };

test.each<{ by: string; setting?: boolean; notice: Parameters<typeof notifyAuthorizationEvent>[0]; hears: string }>([
  {
    by: "luz",
    setting: true,
    notice: { ...request, eventType: "admin_authorization_requested" },
    hears: "ana leo eva",
  },
  { by: "luz", setting: true, notice: { ...request, eventType: "discount_authorization_requested" }, hears: "ana leo" },
  { by: "leo", setting: true, notice: { ...request, eventType: "admin_authorization_requested" }, hears: "ana eva" },
  { by: "luz", notice: { ...request, eventType: "admin_authorization_requested" }, hears: "" },
  { by: "ana", notice: { ...answer, eventType: "authorization_approved" }, hears: "luz" },
  { by: "ana", setting: false, notice: { ...answer, eventType: "authorization_rejected" }, hears: "" },
  { by: "luz", notice: { ...answer, eventType: "authorization_approved" }, hears: "" },
])("$notice.eventType by $by, with notices set to $setting, is for: $hears", ({ by, setting, notice, hears }) => {
  setAccountDataOwner("owner");
  // Where a case leaves `setting` out, the store holds undefined: that is the store that never
  // chose.
  mergeRowsIntoState("stores", [{ id: "s1", notificationAuthorizationsEnabled: setting }]);
  mergeRowsIntoState("profiles", TEAM);
  useSession.setState({
    activeStoreId: "s1",
    selectedProfile: TEAM.find(({ id }) => id === by),
    authUser: { uid: "owner", email: null, displayName: null, isAnonymous: false },
  });
  notifyAuthorizationEvent(notice);
  const targets = dispatchAuthorization.mock.calls.map(([payload]) => payload.targetProfileIds.join(" "));
  // An empty `hears` demands that nothing was dispatched at all, not a dispatch with an empty
  // list.
  expect(targets).toEqual(hears ? [hears] : []);
});
