import { Pencil } from "lucide-react";
import { type ChangeEvent, useState } from "react";
import { ProfileAvatar } from "../../admin/team/ProfileAvatar";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import type { TeamProfile } from "../../core/rules/profiles";
import { LogoEditorModal, type LogoEditorSource } from "../../ui/images/LogoEditorModal";
import { readLogoFile } from "../../ui/images/readLogoFile";
import { openProfile } from "../actions/openProfile";
import { showNotification } from "../services/notices";
import { saveProfilePhoto } from "./profileRecords";

/** The photo that colleagues choose the profile by. A press takes another, which is adjusted first. */
export function ProfilePhotoPicker({ profile }: { profile: TeamProfile }) {
  const { translate } = useQuorviLanguage();
  const [editor, setEditor] = useState<LogoEditorSource | null>(null);

  const read = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    if (!file) return;
    try {
      setEditor(await readLogoFile(file));
    } catch {
      showNotification(
        translate("No se pudo leer la imagen del perfil", "The profile image could not be read"),
        "error",
      );
    }
    // So that the same file can be chosen again.
    target.value = "";
  };

  const save = async (photo: string) => {
    if (!photo) return setEditor(null);
    try {
      const updated = await saveProfilePhoto(profile, photo);
      showNotification("Foto de perfil actualizada");
      openProfile(updated);
    } catch {
      showNotification("No se pudo actualizar la foto del perfil", "error");
    }
  };

  return (
    <>
      <label className="relative cursor-pointer rounded-full focus-within:outline-2 focus-within:outline-ink focus-within:outline-offset-2">
        <ProfileAvatar profile={profile} className="size-11" />
        <span className="absolute -right-1 -bottom-1 grid size-5 place-items-center rounded-full border border-line bg-surface">
          <Pencil size={11} aria-hidden />
        </span>
        <input
          type="file"
          accept="image/*"
          aria-label={translate("Cambiar foto de perfil", "Change profile photo")}
          onChange={read}
          className="sr-only"
        />
      </label>
      <LogoEditorModal
        editor={editor}
        onCancel={() => setEditor(null)}
        onSave={({ dataUrl }) => save(dataUrl)}
        title={translate("Ajustar foto de perfil", "Adjust profile photo")}
        saveLabel={translate("Usar foto", "Use photo")}
        allowBackgroundControls={false}
      />
    </>
  );
}
