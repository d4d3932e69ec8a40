import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { isNamelessOwner } from "../rights/storeAccess";
import type { StorePlace } from "../storePlace";

/**
 * A store's invitation: the link by which devices find the store and ask for access. The link alone lets nobody in.
 * Devices that were accepted keep their access when it is turned off or replaced.
 */
export interface StoreInvite extends StorePlace {
  inviteId: string;
  isEnabled: boolean;
}

export const INVITE_TABLE = "profile-invites";

/** Comes from the same setting as the site's address. */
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

/** Describes an invitation for the store's administrator. The id is also the last part of the link. */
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

/** Saves an invitation. The store's record repeats it for the screens that show the link. */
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
