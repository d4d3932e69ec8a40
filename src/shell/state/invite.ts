import { create } from "zustand";
import type { ChatMember } from "../../chat/hosts/internalChat";
import type { TeamProfile } from "../../core/rules/profiles";
import { getCurrentInviteId, getInviteIdFromUrl } from "../access/inviteLinks";
import {
  buildProfileInviteShellState,
  emptyInviteAccess,
  type InviteAccessState,
  type ProfileInviteShellState,
  readProfileInviteSession,
} from "../access/profileInviteSession";

/** The invited device's session in this run. */
export type InviteSession = ProfileInviteShellState["session"] & {
  /** The nameless account for which the cloud has confirmed the session since the start. Until then nothing is sent. */
  cloudValidatedUid?: string;
  membershipRevision?: number;
  /** Who works in another store than the device's own. */
  visitedTeam?: { storeId: string; people: ChatMember[] };
};

/** The profile whose PIN or password is being typed. */
export interface CredentialStep {
  profile: TeamProfile | null;
  credential: string;
  newCredential: string;
  newCredentialConfirm: string;
  isExpired: boolean;
  error: string;
}

export const emptyCredentialStep: CredentialStep = {
  profile: null,
  credential: "",
  newCredential: "",
  newCredentialConfirm: "",
  isExpired: false,
  error: "",
};

interface Invite {
  /** The invitation's id. Not empty on a device that works without an account of its own. */
  inviteId: string;
  session: InviteSession | null;
  access: InviteAccessState;
  credentialStep: CredentialStep;
}

export const useInvite = create<Invite>(() => {
  const stored = readAuthorisedInvite();
  return {
    inviteId: stored?.inviteId ?? getCurrentInviteId(),
    session: stored?.session ?? null,
    access: stored?.inviteState ?? emptyInviteAccess,
    credentialStep: emptyCredentialStep,
  };
});

/** The session that the device may open by itself; null if the address names another invitation. */
export function readAuthorisedInvite(): ProfileInviteShellState | null {
  const session = readProfileInviteSession();
  const wantedId = getInviteIdFromUrl();
  return session && (!wantedId || wantedId === session.inviteId) ? buildProfileInviteShellState(session) : null;
}

export const isInviteMode = () => useInvite.getState().inviteId !== "";
