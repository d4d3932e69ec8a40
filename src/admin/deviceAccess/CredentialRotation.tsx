import { updateDoc } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { Fields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import type { AdminWindowProps } from "../adminSections";
import { credentialRotationPolicyOptions, normalizeCredentialRotationPolicy } from "../team/teamProfile";
import { AccessBlock } from "./AccessBlock";

export interface CredentialRotationProps extends Pick<AdminWindowProps, "settings"> {
  storeId: string;
  /** Gets the record's new fields, for whoever shows the store. */
  onStoreSaved: (storeId: string, changes: Fields) => void;
  showNotification: (message: string, type?: "success" | "error") => void;
}

/** How often the staff's devices ask for a new PIN. It holds at once, whatever else waits in the settings to be saved. */
export function CredentialRotation({ storeId, settings, onStoreSaved, showNotification }: CredentialRotationProps) {
  const save = async (chosen: string) => {
    const profileCredentialRotationPolicy = normalizeCredentialRotationPolicy(chosen);
    settings.change({ profileCredentialRotationPolicy });
    const changes = { profileCredentialRotationPolicy, updatedAt: new Date().toISOString() };
    try {
      await awaitCloudWrite(() => updateDoc(accountDoc("stores", storeId), changes));
      onStoreSaved(storeId, changes);
      showNotification("Rotacion de clave actualizada");
    } catch {
      showNotification("No se pudo guardar la rotacion de clave", "error");
    }
  };
  return (
    <AccessBlock
      title={isRestaurantModeEnabled(settings.form) ? "Rotación de claves del equipo" : "Rotación de clave de perfiles"}
      text="Puedes obligar a cambiar PIN o contraseña cada cierto tiempo. Nunca es el valor predeterminado."
    >
      <QuorviSelect
        ariaLabel="Rotación de clave"
        modalTitle="Rotación de clave"
        value={settings.form.profileCredentialRotationPolicy}
        options={credentialRotationPolicyOptions}
        onChange={save}
      />
    </AccessBlock>
  );
}
