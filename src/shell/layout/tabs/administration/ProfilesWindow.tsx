import type { AdminWindowProps } from "../../../../admin/adminSections";
import { ProfilesSection } from "../../../../admin/team/ProfilesSection";
import { profileInviteClient } from "../../../access/profileInviteClient";
import { setConfirmDialog, showNotification } from "../../../services/notices";
import { useOpenStore } from "../../../state/openStore";

export default function ProfilesWindow(props: AdminWindowProps) {
  const { store, profile } = useOpenStore();
  if (!store || !profile) return null;
  return (
    <ProfilesSection
      {...props}
      store={store}
      adminProfileId={profile.id}
      client={profileInviteClient}
      showNotification={showNotification}
      setConfirmDialog={setConfirmDialog}
    />
  );
}
