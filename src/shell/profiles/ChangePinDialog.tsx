/*
 * Lets a person choose a new PIN for the given profile. Submitting checks the typed value against
 * the profile's credential mode, hashes it and saves the hash together with the mode and the time
 * of the change. The dialog closes itself once that has succeeded; after a failure it stays open
 * with the typed value, ready for another try.
 */
import { useState } from "react";
import { CredentialField } from "../../admin/team/CredentialField";
import { tellPinReach } from "../../admin/team/pinReach";
import { hashCredential } from "../../admin/team/profileCredential";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { describeCredentialRule, isValidCredential, normalizeCredentialMode } from "../../core/rules/credentials";
import type { TeamProfile } from "../../core/rules/profiles";
import { FormDialog } from "../../ui/modal/FormDialog";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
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
  const [isSaving, setIsSaving] = useState(false);
  // The profile's own mode goes before the store's, which counts only where the profile has none.
  // The same result steers the field, the check and the saved record, so the three can't disagree.
  const mode = normalizeCredentialMode(profile.securityMode || storeMode);

  const save = async () => {
    if (isSaving) return;
    if (!isValidCredential(credential, mode)) {
      return showNotification(describeCredentialRule(mode), "error");
    }
    setIsSaving(true);
    // One reading of the clock for both fields, so that credentialUpdatedAt and updatedAt are
    // equal after this change.
    const now = new Date().toISOString();
    const change = { securityMode: mode, credentialUpdatedAt: now, updatedAt: now };
    try {
      // The hash is ready before saving starts, and only the hash is handed over, not the typed
      // PIN.
      await saveCredentialHash(profile, await hashCredential(credential), change);
      // It returns whether it has already shown a notice of its own, so that the person doesn't
      // get two. The stores are read now rather than at rendering, since they may have changed
      // during the wait.
      const isReachTold = tellPinReach(profile, useCollections.getState().stores, showNotification);
      if (!isReachTold) showNotification("PIN actualizado");
      onClose();
    } catch {
      // Only a failure lowers the flag. After a success it stays up while the dialog closes, so no
      // further submit gets through.
      setIsSaving(false);
      showNotification("No se pudo actualizar el PIN", "error");
    }
  };

  return (
    <FormDialog
      tellsFaults
      onClose={onClose}
      onSubmit={save}
      submitLabel={translate("Guardar PIN", "Save PIN")}
      cancelLabel={translate("Cancelar", "Cancel")}
      isSaving={isSaving}
      title={translate("Cambiar PIN", "Change PIN")}
      maxWidth="sm:max-w-sm"
    >
      <p className="text-muted">
        {translate(
          `Actualiza la clave del perfil ${profile.name || "actual"}.`,
          `Update the credential for ${profile.name || "the current profile"}.`,
        )}
      </p>
      <CredentialField autoFocus required mode={mode} value={credential} onChange={setCredential} />
    </FormDialog>
  );
}
