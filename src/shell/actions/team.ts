import type { ProfileNews } from "../../admin/team/teamActions";
import { isOpenedByItsPin, noteOpenedPin } from "../account/openedPin";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { leaveProfile } from "./device";
import { removeRecordFromState } from "./record";

/** Shows a profile as the cloud has it now. The store's other devices ask for it within seconds. */
export function onProfileSaved(profile: ProfileNews): void {
  const held = useCollections.getState().profiles.find(({ id }) => id === profile.id);
  // Somebody who changes the PIN of the profile that is open on this device knows the new one.
  if (held && isOpenedByItsPin(held)) noteOpenedPin({ ...held, ...profile });
  mergeRowsIntoState("profiles", [profile]);
  tellTeamChange(profile.storeId);
}

export function onProfileRemoved(profileId: string): void {
  const { selectedProfile } = useSession.getState();
  const removed = useCollections.getState().profiles.find(({ id }) => id === profileId);
  if (selectedProfile?.id === profileId) leaveProfile();
  removeRecordFromState("profiles", profileId);
  tellTeamChange(removed?.storeId);
}

/**
 * Tells the store's other devices that its team has changed, which counts among the settings. A device whose profile is
 * gone locks because of this.
 */
const tellTeamChange = (storeId?: string) => void touchLocalSyncMarkers(["settings"], { storeId, reason: "team" });
