import { Pencil } from "lucide-react";
import { ProfileAvatar } from "../../admin/team/ProfileAvatar";
import { ProfilePhotoInput } from "../../admin/team/ProfilePhotoInput";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import type { TeamProfile } from "../../core/rules/profiles";
import { openProfile } from "../actions/openProfile";
import { showNotification } from "../services/notices";
import { saveProfilePhoto } from "./profileRecords";

/** The photo that colleagues choose the profile by. A press takes another. */
export function ProfilePhotoPicker({ profile }: { profile: TeamProfile }) {
  const { translate } = useQuorviLanguage();

  const save = async (photo: string) => {
    try {
      const updated = await saveProfilePhoto(profile, photo);
      showNotification("Foto de perfil actualizada");
      openProfile(updated);
      return true;
    } catch {
      showNotification("No se pudo actualizar la foto del perfil", "error");
      return false;
    }
  };

  return (
    <ProfilePhotoInput
      label={translate("Cambiar foto de perfil", "Change profile photo")}
      className="relative rounded-full"
      onChoose={save}
      showNotification={showNotification}
    >
      <ProfileAvatar profile={profile} className="size-11" />
      <span className="absolute -right-1 -bottom-1 grid size-5 place-items-center rounded-full border border-line bg-surface">
        <Pencil size={11} aria-hidden />
      </span>
    </ProfilePhotoInput>
  );
}
