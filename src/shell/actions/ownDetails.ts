import type { OwnDetails } from "../../chat/app/chatHost";
import { accountDoc } from "../../core/backend/accountPaths";
import { updateNow } from "../../core/backend/writeNow";
import type { TeamProfile } from "../../core/rules/profiles";
import { mergeRowsIntoState } from "../state/collections";

/** Greeting and phone, as the colleagues see them in the chats. */
export async function saveOwnDetails(profile: TeamProfile | null, { phone, bio }: OwnDetails): Promise<void> {
  if (!profile) return;
  const change = { phone, bio, updatedAt: new Date().toISOString() };
  await updateNow(accountDoc("profiles", profile.id), change);
  mergeRowsIntoState("profiles", [{ id: profile.id, ...change }]);
}
