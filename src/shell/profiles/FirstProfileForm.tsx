/*
 * Creates a store's first profile and opens it on this device straight away. The person chooses
 * only a name and a credential; role and permissions are fixed and shown in a disabled field.
 * Submitting checks both entries, hashes the credential, saves the profile and only then opens it.
 * A failure on the way keeps the form filled in, so that the same profile can be tried again.
 */
import { useState } from "react";
import { CredentialField } from "../../admin/team/CredentialField";
import { hashCredential } from "../../admin/team/profileCredential";
import type { RoleAccess } from "../../admin/team/profilePermissions";
import { RoleField } from "../../admin/team/RoleField";
import { buildNewTeamProfile } from "../../admin/team/teamProfile";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { generateShortId } from "../../core/rules/codes";
import { describeCredentialRule, isValidCredential, normalizeCredentialMode } from "../../core/rules/credentials";
import { permissionCatalog } from "../../core/rules/permissions";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { openProfile } from "../actions/openProfile";
import { showNotification } from "../services/notices";
import { createProfile } from "./profileRecords";

/**
 * Whether it is a restaurant changes the wording and how the role field is shown, not the role or
 * the permissions that are saved.
 */
interface FirstProfileFormProps {
  storeId: string;
  storeMode: unknown;
  isRestaurant: boolean;
}

/**
 * Takes every permission from the catalog, so one added there later is included without a change
 * here. The form shows and saves this same object, so what people see is what the profile gets.
 */
const administrator: RoleAccess = { role: "master", permissions: permissionCatalog.map(({ id }) => id) };

/** For a store without any profile: its first one is an administrator, who can make the others. */
export function FirstProfileForm({ storeId, storeMode, isRestaurant }: FirstProfileFormProps) {
  const { translate } = useQuorviLanguage();
  // One id for all attempts, so that a lost answer doesn't lead to a second profile.
  const [id] = useState(generateShortId);
  const [name, setName] = useState("");
  const [credential, setCredential] = useState("");
  const [isSaving, setIsSaving] = useState(false);
  // A new profile has no mode of its own yet, so the store's applies and is then saved with the
  // profile.
  const mode = normalizeCredentialMode(storeMode);

  const create = async () => {
    if (isSaving) return;
    // A required field still accepts spaces alone. "   " is trimmed to nothing and refused here,
    // while " Ana " passes and is saved as "Ana".
    if (!name.trim()) return showNotification("Escribe un nombre de perfil", "error");
    if (!isValidCredential(credential, mode)) {
      return showNotification(describeCredentialRule(mode), "error");
    }
    // Raised before the first wait, so that a second submit during hashing or saving returns at
    // the top.
    setIsSaving(true);
    try {
      // The id is the same on each attempt, while the hash and createdAt are made anew. It stands
      // before the spread, so it holds only as long as buildNewTeamProfile returns no id itself.
      const profile = {
        id,
        ...buildNewTeamProfile({
          storeId,
          name: name.trim(),
          ...administrator,
          pinHash: await hashCredential(credential),
          securityMode: mode,
          createdAt: new Date().toISOString(),
        }),
      };
      // Must finish before the profile is opened; if it fails, the person stays on the form and no
      // profile is opened.
      await createProfile(profile);
      showNotification(isRestaurant ? "Integrante del equipo creado" : "Perfil creado exitosamente");
      openProfile(profile);
    } catch {
      // Only a failure allows another submit. After a success the flag stays up, since one more
      // tap would create the profile again.
      setIsSaving(false);
      showNotification("No se pudo crear el perfil", "error");
    }
  };

  // The role field gets the administrator's own permissions as the selectable ones, so that none
  // of those shown falls outside the choice.
  return (
    <CheckedForm tellsFaults onSubmit={create} className="flex flex-col gap-4 border-line border-t pt-4">
      {isRestaurant && (
        <header>
          <h2 className="font-semibold">{translate("Nuevo integrante del equipo", "New team member")}</h2>
          <p className="text-muted">
            {translate(
              "Asigna el rol que mejor representa su responsabilidad durante el servicio.",
              "Choose the role that best matches this person’s responsibilities during service.",
            )}
          </p>
        </header>
      )}
      <QuorviTextField
        label={
          isRestaurant
            ? translate("Nombre del integrante", "Team member name")
            : translate("Nombre del perfil", "Profile name")
        }
        required
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      <RoleField
        disabled
        access={administrator}
        selectableProfilePermissions={administrator.permissions}
        restaurantMode={isRestaurant}
        presetTitle={translate("Configuración", "Preset")}
      />
      <CredentialField required mode={mode} value={credential} onChange={setCredential} />
      <QuorviPrimaryButton type="submit" loading={isSaving}>
        {isRestaurant ? translate("Añadir al equipo", "Add team member") : translate("Guardar perfil", "Save profile")}
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}
