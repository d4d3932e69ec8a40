import type { OwnDetails } from "../../chat/app/chatHost";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { updateNow } from "../../core/backend/writeNow";
import type { TeamProfile } from "../../core/rules/profiles";
import { profileInviteClient } from "../access/profileInviteClient";
import { mergeRowsIntoState } from "../state/collections";
import { useInvite } from "../state/invite";

/** Greeting and phone, as the colleagues see them in the chats. */
export async function saveOwnDetails(profile: TeamProfile | null, { phone, bio }: OwnDetails): Promise<void> {
  if (!profile) return;
  const change = { phone, bio, updatedAt: new Date().toISOString() };
  const { session } = useInvite.getState();
  // An invited device may not write profiles itself.
  if (session)
    await awaitCloudWrite(() => profileInviteClient.saveOwnDetails({ inviteId: session.inviteId, phone, bio }));
  else await updateNow(accountDoc("profiles", profile.id), change);
  mergeRowsIntoState("profiles", [{ id: profile.id, ...change }]);
}
