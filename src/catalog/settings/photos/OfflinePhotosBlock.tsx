/*
 * Lets the owner limit the storage that an installed catalog uses for offline photos, or lift the
 * limit. The flag and the number are separate values, and each control changes just its own. So a
 * limit of 8 GB stays in the form while the catalog is unlimited, and shows again when the switch
 * is turned back on.
 */
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../../store-settings/settingsSection";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { TypedNumberField } from "../../../ui/controls/TypedNumberField";
import { clampOfflineLimitGb } from "../../offlineStorageLimit";
import type { CatalogPhotoValues } from "./catalogPhotoSettings";

/** The space that the installed catalog may take on a buyer's device. */
export function OfflinePhotosBlock({ values, change, restaurantMode }: SettingsSectionProps<CatalogPhotoValues>) {
  // The stored flag means "no limit", whereas the switch means "limit". It is therefore negated
  // twice, once for display and once on change: turning the switch on stores false. Dropping only
  // one of the two would make the switch work backwards.
  const { catalogOfflineStorageUnlimited: isUnlimited, catalogOfflineStorageLimitGb: limitGb } = values;
  const catalog = restaurantMode ? "menú" : "catálogo";
  return (
    <SettingsBlock
      title={`Fotos offline del ${catalog}`}
      text={`Cuando alguien instala el ${catalog} en su dispositivo, Quorvi intenta guardar todas las fotos publicadas para que abra sin internet.`}
    >
      <QuorviSwitch
        id="catalog-offline-storage-limited"
        label="Limitar almacenamiento offline"
        description="Por defecto el catálogo usa hasta 5 GB antes de priorizar solo fotos principales."
        checked={!isUnlimited}
        onChange={({ target }) => change({ catalogOfflineStorageUnlimited: !target.checked })}
      />
      {isUnlimited ? (
        <p className="text-muted text-small">
          Sin límite: el catálogo instalado puede guardar todas las fotos disponibles según el espacio que permita el
          dispositivo.
        </p>
      ) : (
        <TypedNumberField
          label="Límite máximo en GB"
          hint="Si el catálogo supera este límite, Quorvi conserva primero la foto principal de cada producto y recorta fotos extra."
          allowDecimal
          value={limitGb}
          read={clampOfflineLimitGb}
          onChange={(limit) => change({ catalogOfflineStorageLimitGb: limit })}
        />
      )}
    </SettingsBlock>
  );
}
