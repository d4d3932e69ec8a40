/*
 * Turns an authorization event into a single dispatch to the profiles it concerns. The session and
 * collections are read at the moment of the call, and the notice is dropped without a word if the
 * context is incomplete or the store's setting excludes it. A request goes to those of the store's
 * team who can answer it, a decision to the profile that asked. Callers get no result and can't
 * wait for the dispatch.
 */
import type { AuthorizationDecision, AuthorizationEvent } from "../../admin/authorizations/authorizationLog";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { notificationDispatchClient } from "../../core/backend/notificationDispatch";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { mayAsStaff, type PermissionId } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore, getEffectiveProfile } from "../state/storeViews";

type AuthorizationNotice = AuthorizationEvent | AuthorizationDecision;

/** Notifies whoever can answer a request; or who asked, of the answer. What was asked or decided stands without it. */
export function notifyAuthorizationEvent(notice: AuthorizationNotice): void {
  const session = useSession.getState();
  const collections = useCollections.getState();
  const store = getActiveStore(session, collections);
  const profile = getEffectiveProfile(session, collections);
  const ownerUid = getAccountDataOwner();
  if (!store || !profile || !ownerUid || !session.authUser || !isWanted(notice, store)) return;

  // The collection can hold profiles of several stores, and a master of another one would pass the
  // role check further down.
  const team = collections.profiles.filter(({ storeId }) => storeId === store.id);
  // Whoever acts needs no notice of it: if Luz approves her own request, the list ends up empty
  // and nothing is sent.
  const targetProfileIds = findAuthorizationTargets(notice, team).filter((id) => id && id !== profile.id);
  if (targetProfileIds.length === 0) return;
  // The notice is spread last, so its own fields win. A request with dedupeKey "key" keeps it,
  // while a decision that has none gets "authorization_approved:s1:a1".
  void notificationDispatchClient.dispatchAuthorization({
    storeId: store.id,
    ownerUid,
    actorUserId: session.authUser.uid,
    actorProfileId: profile.id,
    targetUserIds: [ownerUid],
    targetProfileIds,
    route: "/?open=admin",
    sourceModule: "authorizations",
    dedupeKey: [notice.eventType, store.id, notice.authorizationId].join(":"),
    ...notice,
  });
}

/** A store that never chose gets no notices of requests; those who ask hear of the answer unless it was turned off. */
function isWanted(notice: AuthorizationNotice, { notificationAuthorizationsEnabled }: StoreRecord): boolean {
  // An unset value passes `!== false` but not `=== true`, which is the whole difference between
  // the two kinds.
  return isDecision(notice) ? notificationAuthorizationsEnabled !== false : notificationAuthorizationsEnabled === true;
}

function findAuthorizationTargets(notice: AuthorizationNotice, team: readonly TeamProfile[]): string[] {
  if (isDecision(notice)) return [notice.requesterProfileId];
  const permissions = ANSWERING_PERMISSIONS[notice.eventType];
  const answering = team.filter((profile) => profile.role === "master" || mayAsStaff(profile, ...permissions));
  return answering.map(({ id }) => id);
}

/**
 * One permission of a list is enough: Leo, with discounts_approve alone, also hears of admin
 * requests.
 */
const ANSWERING_PERMISSIONS: Record<AuthorizationEvent["eventType"], PermissionId[]> = {
  discount_authorization_requested: ["discounts_approve"],
  admin_authorization_requested: ["settings_manage", "profiles_manage", "discounts_approve"],
};

/**
 * A new kind of decision has to be added here, or it would be looked up among the requests.
 */
const isDecision = (notice: AuthorizationNotice): notice is AuthorizationDecision =>
  notice.eventType === "authorization_approved" || notice.eventType === "authorization_rejected";
