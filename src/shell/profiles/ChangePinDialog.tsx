import { type FormEvent, useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import {
  credentialModes,
  getCredentialModeLabel,
  isValidCredential,
  normalizeCredentialMode,
  sanitizeCredentialInput,
} from "../../core/rules/credentials";
import type { TeamProfile } from "../../core/rules/profiles";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { showNotification } from "../services/notices";
import { hashCredential } from "./profileCredential";
import { saveCredentialHash } from "./profileRecords";

interface ChangePinDialogProps {
  profile: TeamProfile;
  storeMode: unknown;
  onClose: () => void;
}

/** The old one isn't asked for: this device already trusts the profile. */
export function ChangePinDialog({ profile, storeMode, onClose }: ChangePinDialogProps) {
  const { translate } = useQuorviLanguage();
  const [credential, setCredential] = useState("");
  const mode = normalizeCredentialMode(profile.securityMode || storeMode);
  const label = translate(getCredentialModeLabel(mode), mode === "password" ? "Password" : "PIN");

  const save = async (event: FormEvent) => {
    event.preventDefault();
    if (!isValidCredential(credential, mode)) {
      return showNotification(`La clave debe cumplir: ${getCredentialModeLabel(mode)}`, "error");
    }
    const now = new Date().toISOString();
    const change = { securityMode: mode, credentialUpdatedAt: now, updatedAt: now };
    try {
      await saveCredentialHash(profile, await hashCredential(credential), change);
      showNotification("PIN actualizado");
      onClose();
    } catch {
      showNotification("No se pudo actualizar el PIN", "error");
    }
  };

  return (
    <QuorviModal isOpen onClose={onClose} title={translate("Cambiar PIN", "Change PIN")} maxWidth="sm:max-w-sm">
      <form onSubmit={save} className="flex flex-col gap-4">
        <p className="text-muted">
          {translate(
            `Actualiza la clave del perfil ${profile.name || "actual"}.`,
            `Update the credential for ${profile.name || "the current profile"}.`,
          )}
        </p>
        <QuorviTextField
          autoFocus
          aria-label={label}
          placeholder={label}
          type="password"
          autoComplete="off"
          inputMode={credentialModes[mode].inputMode}
          maxLength={credentialModes[mode].maxLength}
          value={credential}
          onChange={({ target }) => setCredential(sanitizeCredentialInput(target.value, mode))}
        />
        <div className="grid grid-cols-2 gap-2">
          <QuorviSecondaryButton onClick={onClose}>{translate("Cancelar", "Cancel")}</QuorviSecondaryButton>
          <QuorviPrimaryButton type="submit">{translate("Guardar PIN", "Save PIN")}</QuorviPrimaryButton>
        </div>
      </form>
    </QuorviModal>
  );
}
