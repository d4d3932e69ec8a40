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
  // Whoever changes the PIN of a profile on the device that it is open on knows it.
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

/** Who works in a store, and under which PIN, belongs to its settings. A device whose profile is gone locks by this. */
const tellTeamChange = (storeId?: string) => void touchLocalSyncMarkers(["settings"], { storeId, reason: "team" });
