import { isNamelessOwner, type StorePlace } from "../accessRules";
import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";

/**
 * A store's invitation: the link over which devices find it and ask for access. Nobody gets in by it alone. Devices that
 * were accepted stay when it is turned off or replaced.
 */
export interface StoreInvite extends StorePlace {
  inviteId: string;
  isEnabled: boolean;
}

export const INVITE_TABLE = "profile-invites";

/** The same setting as the site's. */
const APPLICATION_ADDRESS = `https://${process.env.VITE_PRODUCT_DOMAIN || "quorvi.localhost"}`;

export function findInvite(reader: RowReader, inviteId: string): StoreInvite | undefined {
  return reader.get<StoreInvite>(INVITE_TABLE, inviteId);
}

export function getOrCreateInvite(call: FunctionCall, place: StorePlace): StoreInvite {
  return findInviteOf(call.draft, place) ?? createInvite(call, place);
}

export function replaceInvite(call: FunctionCall, place: StorePlace): StoreInvite {
  const present = findInviteOf(call.draft, place);
  if (present) call.draft.delete(INVITE_TABLE, present.inviteId);
  return createInvite(call, place);
}

export function disableInvite(call: FunctionCall, place: StorePlace): void {
  keepInvite(call, { ...getOrCreateInvite(call, place), isEnabled: false });
}

/** As the store's administrator sees it. The id is also the last part of the link. */
export function describeInvite({ inviteId, isEnabled }: StoreInvite): PlainRecord {
  return {
    inviteId,
    slug: inviteId,
    link: `${APPLICATION_ADDRESS}/perfiles/${inviteId}`,
    inviteIdMasked: `${inviteId.slice(0, 4)}...${inviteId.slice(-4)}`,
    enabled: isEnabled,
  };
}

function findInviteOf(draft: Draft, { ownerUid, storeId }: StorePlace): StoreInvite | undefined {
  const [found] = draft.find<StoreInvite>(INVITE_TABLE, { ownerUid, storeId });
  return found?.[1];
}

function createInvite(call: FunctionCall, { ownerUid, storeId }: StorePlace): StoreInvite {
  if (isNamelessOwner(call.caller, ownerUid)) {
    throw new ServiceError("FAILED_PRECONDITION", "Para invitar a tu equipo, entra con tu cuenta de Google.");
  }
  return keepInvite(call, { ownerUid, storeId, inviteId: call.draw(12).toString("hex"), isEnabled: true });
}

/** The store's record says it too, for the screens that show the link. */
function keepInvite(call: FunctionCall, invite: StoreInvite): StoreInvite {
  call.draft.set(INVITE_TABLE, invite.inviteId, invite);
  call.accountDocuments(invite.ownerUid).update("stores", invite.storeId, {
    profileInviteId: invite.inviteId,
    profileInviteSlug: invite.inviteId,
    profileInviteEnabled: invite.isEnabled,
    updatedAt: call.now,
  });
  return invite;
}
