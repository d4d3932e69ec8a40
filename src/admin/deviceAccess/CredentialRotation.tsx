/*
 * Offers the rotation rhythm as a select and writes a new choice to the store's record
 * immediately. The chosen value is held locally while the write runs, and the parent receives the
 * changed fields once it succeeds. From then on the `store` prop is the source again.
 */
import { useState } from "react";
import { accountDoc } from "../../core/backend/accountPaths";
import { updateNow } from "../../core/backend/writeNow";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { Fields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import type { ShowNotification } from "../../ui/feedback/notification";
import {
  type CredentialRotationPolicy,
  credentialRotationPolicyOptions,
  normalizeCredentialRotationPolicy,
} from "../team/teamProfile";
import { AccessBlock } from "./AccessBlock";

export interface CredentialRotationProps {
  /**
   * Must reflect the changes passed to `onStoreSaved`, or the select falls back to the old rhythm
   * after a save.
   */
  store: StoreRecord;
  /** Receives the changed fields of the store's record. */
  onStoreSaved: (storeId: string, changes: Fields) => void;
  showNotification: ShowNotification;
}

/** Chooses how often the staff's devices ask for a new PIN. It is saved at once, independent of the other settings. */
export function CredentialRotation({ store, onStoreSaved, showNotification }: CredentialRotationProps) {
  /** The choice until it is saved in the store. */
  const [choice, setChoice] = useState<CredentialRotationPolicy>();

  const saveCredentialRotationPolicy = async (chosen: string) => {
    // The select hands over a plain string, and this narrows it to a known policy before it is
    // shown or written.
    const profileCredentialRotationPolicy = normalizeCredentialRotationPolicy(chosen);
    // Set before the write, so that the select shows the new rhythm without waiting for the cloud.
    setChoice(profileCredentialRotationPolicy);
    const changes = { profileCredentialRotationPolicy, updatedAt: new Date().toISOString() };
    try {
      await updateNow(accountDoc("stores", store.id), changes);
      // Comes before the local choice is dropped, so the parent already has the new value when the
      // select goes back to reading the store.
      onStoreSaved(store.id, changes);
      setChoice(undefined);
      showNotification("Rotacion de clave actualizada");
    } catch {
      // The choice is kept on purpose: the select still shows what was picked, although the store
      // holds the old value.
      showNotification("No se pudo guardar la rotacion de clave", "error");
    }
  };

  return (
    <AccessBlock
      title={isRestaurantModeEnabled(store) ? "Rotación de claves del equipo" : "Rotación de clave de perfiles"}
      text="Puedes obligar a cambiar PIN o contraseña cada cierto tiempo. Nunca es el valor predeterminado."
    >
      <QuorviSelect
        ariaLabel="Rotación de clave"
        modalTitle="Rotación de clave"
        value={choice ?? normalizeCredentialRotationPolicy(store.profileCredentialRotationPolicy)}
        options={credentialRotationPolicyOptions}
        onChange={saveCredentialRotationPolicy}
      />
    </AccessBlock>
  );
}
