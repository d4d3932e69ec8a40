import { createTeamActions, type ProfileDraft } from "../../../admin/team/teamActions";
import { listHeldPermissions } from "../../../core/rules/permissions";
import { getProfilePhoto } from "../../../core/rules/profiles";
import { onProfileRemoved, onProfileSaved } from "../../actions/team";
import { setConfirmDialog, showNotification, useNotices } from "../../services/notices";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { getActiveStore } from "../../state/storeViews";
import { staff } from "./counter";

/** Corrects a profile of the store's team in its window, as the device knows it. Gives what the administrator hears. */
export async function correctProfile(id: string, typed: Partial<ProfileDraft>): Promise<string> {
  const { profiles, stores } = useCollections.getState();
  const store = getActiveStore(useSession.getState(), { stores });
  const profile = profiles.find((known) => known.id === id);
  if (!store || !profile) return "it isn't known here";
  const { updateTeamProfile } = createTeamActions({
    store,
    accountStores: [store],
    profiles,
    editor: staff.alma,
    onEditProfile() {},
    onProfileSaved,
    onProfileRemoved,
    showNotification,
    setConfirmDialog,
  });
  const { name, role } = profile;
  const held = { name, role, permissions: listHeldPermissions(profile), photo: getProfilePhoto(profile) };
  await updateTeamProfile(profile, { ...held, ...typed }, "");
  return useNotices.getState().notification?.msg ?? "";
}
