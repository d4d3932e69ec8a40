import { type FormEvent, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { generateShortId } from "../../core/rules/codes";
import {
  credentialModes,
  getCredentialModeLabel,
  isValidCredential,
  normalizeCredentialMode,
  sanitizeCredentialInput,
} from "../../core/rules/credentials";
import { permissionCatalog } from "../../core/rules/permissions";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { showNotification } from "../services/notices";
import { hashCredential } from "./profileCredential";
import { createProfile } from "./profileRecords";
import { buildNewTeamProfile } from "./teamProfile";
import { openProfile } from "./useProfileLock";

interface FirstProfileFormProps {
  storeId: string;
  storeMode: unknown;
  isRestaurant: boolean;
}

/** For a store without any profile: its first one is an administrator, who can make the others. */
export function FirstProfileForm({ storeId, storeMode, isRestaurant }: FirstProfileFormProps) {
  const { translate } = useQuorviLanguage();
  const [name, setName] = useState("");
  const [credential, setCredential] = useState("");
  const mode = normalizeCredentialMode(storeMode);

  const create = async (event: FormEvent) => {
    event.preventDefault();
    if (!name.trim()) return showNotification("Escribe un nombre de perfil", "error");
    if (!isValidCredential(credential, mode)) {
      return showNotification(`La clave debe cumplir: ${getCredentialModeLabel(mode)}`, "error");
    }
    const profile = {
      id: generateShortId(),
      ...buildNewTeamProfile({
        storeId,
        name: name.trim(),
        role: "master",
        pinHash: await hashCredential(credential),
        securityMode: mode,
        permissions: permissionCatalog.map(({ id }) => id),
        createdAt: new Date().toISOString(),
      }),
    };
    try {
      await createProfile(profile);
      showNotification(isRestaurant ? "Integrante del equipo creado" : "Perfil creado exitosamente");
      openProfile(profile);
    } catch {
      showNotification("No se pudo crear el perfil", "error");
    }
  };

  return (
    <form onSubmit={create} className="flex flex-col gap-4 border-line border-t pt-4">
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
      <QuorviTextField
        label={translate(getCredentialModeLabel(mode), mode === "password" ? "Password" : "PIN")}
        required
        type="password"
        autoComplete="off"
        inputMode={credentialModes[mode].inputMode}
        maxLength={credentialModes[mode].maxLength}
        value={credential}
        onChange={({ target }) => setCredential(sanitizeCredentialInput(target.value, mode))}
      />
      <QuorviPrimaryButton type="submit">
        {isRestaurant ? translate("Añadir al equipo", "Add team member") : translate("Guardar perfil", "Save profile")}
      </QuorviPrimaryButton>
    </form>
  );
}
