import { useState } from "react";
import { normalizeCredentialMode } from "../../core/rules/credentials";
import type { TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { FormDialog } from "../../ui/modal/FormDialog";
import { ProfileForm, readProfileDraft } from "./ProfileForm";
import { hasCredentialOfMode } from "./profileCredential";
import { isIndispensable, layPermissions } from "./profilePermissions";
import { createTeamActions, type ProfileDraft, type TeamServices } from "./teamActions";

interface ProfileEditorProps extends TeamServices {
  profile: TeamProfile;
  onClose: () => void;
}

/**
 * Edits a profile. Untouched fields show the profile's current values, even if another device changes them meanwhile.
 */
export function ProfileEditor({ profile, onClose, ...services }: ProfileEditorProps) {
  const { store, profiles, editor, showNotification } = services;
  const held = readProfileDraft(profile);
  const [{ permissions: ticked, ...changes }, setChanges] = useState<Partial<ProfileDraft>>({});
  const [permissionsBefore, setPermissionsBefore] = useState(held.permissions);
  const permissions = ticked ? layPermissions(ticked, permissionsBefore, held.permissions) : held.permissions;
  const draft = { ...held, ...changes, permissions };
  const [credential, setCredential] = useState("");
  const [isSaving, setIsSaving] = useState(false);
  const keepsCredential = hasCredentialOfMode(profile, normalizeCredentialMode(store.profileSecurityMode));

  const change = (patch: Partial<ProfileDraft>) => {
    if (patch.permissions) setPermissionsBefore(held.permissions);
    setChanges((current) => ({ ...current, ...patch }));
  };
  const save = async () => {
    if (isSaving) return;
    setIsSaving(true);
    if (await createTeamActions(services).updateTeamProfile(profile, draft, credential)) onClose();
    else setIsSaving(false);
  };

  return (
    <FormDialog
      tellsFaults
      title={isRestaurantModeEnabled(store) ? "Editar acceso del equipo" : "Editar perfil"}
      onClose={() => isSaving || onClose()}
      onSubmit={save}
      submitLabel={isSaving ? "Guardando..." : "Guardar cambios"}
      isSaving={isSaving}
      maxWidth="sm:max-w-2xl"
      mobileFull
      backLayerId="admin:profiles:edit"
      backLayerPriority={930}
    >
      <ProfileForm
        store={store}
        editor={editor}
        draft={draft}
        onChange={change}
        credential={credential}
        onCredentialChange={setCredential}
        keepsCredential={keepsCredential}
        isAccessFixed={isIndispensable(profile, profiles)}
        showNotification={showNotification}
      />
    </FormDialog>
  );
}
